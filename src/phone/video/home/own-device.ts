import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import type { VideoDevice } from '@/common/video/devices/video-device';

/** What the maker's own devices are called. */
export const LABELS = { camera: 'Camera', nvr: 'NVR', dvr: 'Analog Converter' } as const;

/** The way to the page of a device: cameras have one, recorders and converters share the other. */
export function useDevicePages() {
  const states = useStates();
  const [customer_id, control_system_id] = [String(UserService.customer_id), String(UserService.control_system_id)];
  return ({ id, device_type }: VideoDevice): Promise<unknown> =>
    states.go(
      `dealer.customer.controlsystem.programming.video.${device_type === 'camera' ? 'edit-camera' : 'edit-nvr'}`,
      { customer_id, control_system_id, device_id: String(id) },
    );
}
