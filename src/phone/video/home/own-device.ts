import { states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import type { VideoDevice } from '@/common/video/devices/video-device';

/** What the maker's own devices are called. */
export const LABELS = { camera: 'Camera', nvr: 'NVR', dvr: 'Analog Converter' } as const;

/** Its own page: cameras have one, recorders and converters share the other. */
export const openDevice = ({ id, device_type }: VideoDevice): Promise<unknown> =>
  states.go(
    `dealer.customer.controlsystem.programming.video.${device_type === 'camera' ? 'edit-camera' : 'edit-nvr'}`,
    {
      customer_id: String(UserService.customer_id),
      control_system_id: String(UserService.control_system_id),
      device_id: String(id),
    },
  );
