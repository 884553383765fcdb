/*
 * Declares the routes for camera mappings, cameras and recorders, all under `app.control_system`
 * and with the customer and system in their addresses. The two edit routes resolve `videoEdited`
 * and carry `force_send_tz`, a parameter that has no place in their `url`; the others resolve
 * `viewed`. A recorder's view also needs a `channel_id`, since one recorder has several channels.
 */
import { defineStates } from '@/common/router/states';
import { videoEdited, viewed } from '../contexts';

export const videoStates = defineStates({
  'app.control_system.edit-camera-mappings': {
    url: '/customers/:customer_id/control_systems/:control_system_id/camera-mappings',
    under: 'app.control_system',
    title: 'Camera Mappings',
    resolve: viewed,
    // Imported inside a function, so the page's code is loaded on demand and not together with
    // this table.
    view: () => import('./mappings/camera-mappings.vue'),
  },
  'app.edit-camera': {
    url: '/customers/:customer_id/control_systems/:control_system_id/camera/:device_id/edit',
    under: 'app.control_system',
    title: 'Edit Camera',
    params: { force_send_tz: false },
    resolve: videoEdited,
    view: () => import('./cameras/camera-edit.vue'),
  },
  'app.view-camera': {
    url: '/customers/:customer_id/control_systems/:control_system_id/camera/:device_id/view',
    under: 'app.control_system',
    title: 'View Camera',
    resolve: viewed,
    view: () => import('./cameras/camera-view.vue'),
  },
  'app.edit-nvr': {
    url: '/customers/:customer_id/control_systems/:control_system_id/nvr/:device_id',
    under: 'app.control_system',
    title: 'Edit NVR',
    params: { force_send_tz: false },
    resolve: videoEdited,
    view: () => import('./recorders/nvr-edit.vue'),
  },
  'app.view-nvr': {
    url: '/customers/:customer_id/control_systems/:control_system_id/nvr/:device_id/channel/:channel_id/view',
    under: 'app.control_system',
    title: 'View NVR',
    resolve: viewed,
    view: () => import('./recorders/nvr-view.vue'),
  },
});
