/*
 * Builds the route parameters of a video device, all as strings; the ids of the system come from
 * the session unless passed in.
 */
import { UserService } from '@/common/session/user-service';
import type { VideoDevice } from '@/common/video/devices/video-device';

/** The system in context, for its routes. */
export const ofSystem = () => ({
  customer_id: String(UserService.customer_id),
  control_system_id: String(UserService.control_system_id),
});

export const wayTo = ({ id }: Pick<VideoDevice, 'id'>, system = ofSystem()) => ({ ...system, device_id: String(id) });
