import { log } from '@/common/lib/log';
import type { SystemParams } from '@/common/systems/entering';
import { VideoDeviceService } from '@/common/video/devices/video-device-service';
import { systemViewInit } from '../system-resolves';

/** How many more cameras the system takes is read behind the screen. */
export async function videoDeviceEditInit(params: SystemParams): Promise<unknown> {
  const enter = await systemViewInit(params);
  VideoDeviceService.getVideoDevices(params.control_system_id!).catch(log.debug);
  return enter;
}
