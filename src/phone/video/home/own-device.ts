import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import type { VideoDevice } from '@/common/video/devices/video-device';

/** The names of the maker's own kinds of devices. */
export const LABELS = { camera: 'Camera', nvr: 'NVR', dvr: 'Analog Converter' } as const;

/** Opens the page of a device. Cameras have their own page; recorders and converters share one. */
export function useDevicePages() {
  const states = useStates();
  const [customer_id, control_system_id] = [String(UserService.customer_id), String(UserService.control_system_id)];
  return ({ id, device_type }: VideoDevice): Promise<unknown> =>
    states.go(
      `dealer.customer.controlsystem.programming.video.${device_type === 'camera' ? 'edit-camera' : 'edit-nvr'}`,
      { customer_id, control_system_id, device_id: String(id) },
    );
}
