/*
 * Declares the video page and the edit pages of cameras and recorders. Both edit pages share a
 * resolve that starts reading the devices.
 */
import { defineStates } from '@/common/router/states';
import type { loadSystem } from '../system-resolves';

type SystemParams = Parameters<typeof loadSystem>[0];
/**
 * The resolve waits for the import but not for the devices, as readDevices returns nothing, so a
 * slow or failed reading does not hold up the page. The type-only import above loads no code.
 */
const listed = { devices: async (params: SystemParams) => (await import('./resolves')).readDevices(params) };

export const videoStates = defineStates({
  'dealer.customer.controlsystem.programming.video': {
    url: '/video',
    title: 'Video',
    view: () => import('./home/video-home.vue'),
  },
  // The addresses of these two states follow that of their parent without a slash, because existing links do so.
  'dealer.customer.controlsystem.programming.video.edit-camera': {
    url: 'camera/:customer_id/control_systems/:control_system_id/camera/:device_id/edit',
    title: 'Edit Camera',
    resolve: listed,
    view: () => import('./cameras/camera-edit.vue'),
  },
  'dealer.customer.controlsystem.programming.video.edit-nvr': {
    url: 'nvr/:customer_id/control_systems/:control_system_id/nvr/:device_id/edit',
    title: 'Edit NVR',
    params: { force_send_tz: false },
    resolve: listed,
    view: () => import('./recorders/nvr-edit.vue'),
  },
});
