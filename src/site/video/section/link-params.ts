/*
 * Builds route parameters as strings, with the system's ids taken from the user's session at each
 * call.
 */
import { UserService } from '@/common/session/user-service';
import type { VideoDevice } from '@/common/video/devices/video-device';

/** The parameters of the current system, for links. */
export const systemParams = () => ({
  customer_id: String(UserService.customer_id),
  control_system_id: String(UserService.control_system_id),
});

/**
 * Pass `system` for a device of a system other than the session's.
 */
export const deviceParams = ({ id }: Pick<VideoDevice, 'id'>, system = systemParams()) => ({
  ...system,
  device_id: String(id),
});
