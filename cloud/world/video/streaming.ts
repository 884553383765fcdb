/*
 * Answers with what a viewer needs to watch and steer one camera. The request passes three checks
 * before a view is opened, and the key of that view becomes part of the addresses for pictures,
 * movement and light. The stream addresses use the camera's id instead.
 */
import type { StreamingDetails } from '@/common/api/video';
import { refuse } from '../../core/errors';
import type { World } from '../../core/world';
import { mayBeSeen } from './channels';
import { mustReach, PAN, TILT, turns } from './hardware';
import { recorderLogin } from './recorder-login';
import { openView, type CameraChannel } from './views';

/**
 * The addresses at which a camera can be seen and moved. They contain no host, because they belong to the main service.
 */
export function streamingDetails(world: World, { channel, device }: CameraChannel): StreamingDetails {
  if (!channel.online) throw refuse(404, 'There is no camera at this place.');
  if (!mayBeSeen(world, device, channel))
    throw refuse(422, 'For customer privacy, video is only viewable for 60 minutes after the camera is added.');
  mustReach(world, device);
  // This comes after the checks, so a refused request opens no view.
  const here = `/cloud/cameras/${openView(world, channel)}`;
  const { username, password } = world.of(recorderLogin);
  const recorder = `rtsp://recorder.example/${channel.id}`;
  // A camera that can't turn gets empty ranges. For other types than 'nvr' the last spread gets
  // false and adds nothing, so the login stays out of their answer.
  return {
    id: channel.id,
    name: channel.name,
    online: true,
    device_type: device.device_type,
    ceiling_mount: channel.ceiling_mount,
    snapshot_url: `${here}/snapshot`,
    mjpeg_url: `${here}/mjpeg`,
    rtsp_url: `${recorder}/live`,
    peripheral_status_url: `${here}/status`,
    movement_url: `${here}/movement`,
    light_url: `${here}/light`,
    pan_range: turns(device) ? [...PAN] : [],
    tilt_range: turns(device) ? [...TILT] : [],
    ...(device.device_type === 'nvr' && {
      playback_url: `${recorder}/recorded/`,
      proxy_url: `${here}/recorder/`,
      admin_username: username,
      admin_password: password,
    }),
  };
}
