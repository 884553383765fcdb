import { defineStates } from '@/common/router/states';

export const videoStates = defineStates({
  'dealer.customer.controlsystem.programming.video': { url: '/video', title: 'Video' },
  // These two addresses continue their parent's without a slash: links kept outside are written so.
  'dealer.customer.controlsystem.programming.video.edit-camera': {
    url: 'camera/:customer_id/control_systems/:control_system_id/camera/:device_id/edit',
    title: 'Edit Camera',
  },
  'dealer.customer.controlsystem.programming.video.edit-nvr': {
    url: 'nvr/:customer_id/control_systems/:control_system_id/nvr/:device_id/edit',
    title: 'Edit NVR',
    params: { force_send_tz: false },
  },
});
