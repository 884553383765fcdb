import { log } from '@/common/lib/log';
import type { SystemParams } from '@/common/systems/entering';
import { VideoDeviceService } from '@/common/video/devices/video-device-service';
import { systemViewInit } from '../system-resolves';

/**
 * Also begins to read the system's devices, which tells how many more cameras it can have. The page doesn't wait for
 * that.
 */
export async function videoDeviceEditInit(params: SystemParams): Promise<unknown> {
  const enter = await systemViewInit(params);
  VideoDeviceService.getVideoDevices(params.control_system_id!).catch(log.debug);
  return enter;
}
