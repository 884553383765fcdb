import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { VideoDeviceService } from '@/common/video/devices/video-device-service';
import { loadSystem } from '../system-resolves';

/** Reads the devices in the background, to find out how many more cameras the system can have. */
export function readDevices(params: Parameters<typeof loadSystem>[0]): void {
  const { control_system_id: id } = params;
  const isThere = sameId(ControlSystemsService.currentControlSystem.id, id);
  (isThere ? Promise.resolve() : loadSystem(params))
    .then(() => VideoDeviceService.getVideoDevices(id))
    .catch(log.debug);
}
