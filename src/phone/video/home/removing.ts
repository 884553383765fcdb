import type { Id } from '@/common/api/odata';
import type { VendorDevice } from '@/common/api/video';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { Popups } from '@/common/ui/popups';
import type { VideoDevice } from '@/common/video/devices/video-device';
import { VideoDeviceService } from '@/common/video/devices/video-device-service';
import type { VendorVideo } from '@/common/video/vendors/vendor-video';
import { LABELS } from './own-device';

const isMeant = ({ name }: Pick<VideoDevice, 'name'>) =>
  Popups.confirm(`Deleting ${name}`, `Are you sure you want to delete ${name}?`, 'Delete', { danger: true });

/**
 * Asks how to delete a second-generation recorder. It keeps its owner's login unless it is reset, and only a recorder
 * that can be reached can be reset.
 */
export const chooseRemoval = <Way>({ name }: Pick<VideoDevice, 'name'>, reset: Way, onlyDelete: Way) =>
  Popups.choose(`Delete ${name}. Do you want to:`, [
    { label: 'Reset the NVR to Factory Settings & Delete it from Tradewell', value: reset, danger: true },
    { label: 'Only Delete the NVR from Tradewell', value: onlyDelete, danger: true },
  ]);

/** Deletes devices of the system. If the user doesn't wait for the end, the list is read again to show the result. */
export function useRemoving(system_id: Id, refresh: () => Promise<void>) {
  async function remove({ device_type }: VideoDevice, work: Promise<unknown>, failed: string): Promise<void> {
    await Popups.busy(named(failed, work), `Deleting ${LABELS[device_type!]}`, refresh);
    void refresh();
  }

  async function removeVideoDevice(device: VideoDevice): Promise<void> {
    if (!(await isMeant(device))) return;
    const failed = `An error occurred while deleting the ${LABELS[device.device_type!]}.`;
    await remove(device, VideoDeviceService.remove(system_id, device), failed);
    alerts.push({ type: 'success', text: 'Removing Camera' });
  }

  async function removeGen2NVR(recorder: VideoDevice): Promise<void> {
    const way = await chooseRemoval(
      recorder,
      () => VideoDeviceService.remove(system_id, recorder),
      () => VideoDeviceService.forceDelete(system_id, recorder.id!),
    );
    if (way) await remove(recorder, way(), 'An error occurred while removing the NVR.');
  }

  return (device: VideoDevice) => (device.isGen2NVR ? removeGen2NVR(device) : removeVideoDevice(device));
}

export async function removeRecorder(video: VendorVideo, device: VendorDevice): Promise<void> {
  if (await isMeant(device)) await Popups.busy(video.deleteHikVisionCamera(device.id), 'Deleting NVR');
}
