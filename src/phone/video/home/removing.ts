import type { VendorDevice } from '@/common/api/video';
import { alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';
import type { VideoDevice } from '@/common/video/devices/video-device';
import { VideoDeviceService } from '@/common/video/devices/video-device-service';
import type { VendorVideo } from '@/common/video/vendors/vendor-video';
import { LABELS } from './own-device';

const isMeant = ({ name }: Pick<VideoDevice, 'name'>) =>
  Popups.confirm(`Deleting ${name}`, `Are you sure you want to delete ${name}?`, 'Delete', { danger: true });

/** One that did not let itself be deleted is removed from the system alone. */
const deleteOnce = (id: number) =>
  VideoDeviceService.isDeleting(id) ? VideoDeviceService.forceDelete(id) : VideoDeviceService.delete(id);

/** Takes devices away. Who does not wait for it finds out by the list, read anew, whether one is gone. */
export function useRemoving(refresh: () => Promise<void>) {
  async function remove({ device_type }: VideoDevice, work: Promise<unknown>, failure: string): Promise<boolean> {
    try {
      await Popups.busy(work, `Deleting ${LABELS[device_type!]}`, refresh);
    } catch (json) {
      alerts.push({ type: 'error', text: failure, json });
      return false;
    }
    void refresh();
    return true;
  }

  async function removeVideoDevice(device: VideoDevice): Promise<void> {
    if (!(await isMeant(device))) return;
    const failure = `An error occurred while deleting the ${LABELS[device.device_type!]}.`;
    if (await remove(device, deleteOnce(device.id!), failure))
      alerts.push({ type: 'success', text: 'Removing Camera' });
  }

  async function removeGen2NVR(recorder: VideoDevice): Promise<void> {
    const way = await Popups.choose(`Delete ${recorder.name}. Do you want to:`, [
      { label: 'Reset the NVR to Factory Settings & Delete it from Tradewell', value: deleteOnce, danger: true },
      {
        label: 'Only Delete the NVR from Tradewell',
        value: (id: number) => VideoDeviceService.forceDelete(id),
        danger: true,
      },
    ]);
    if (way) await remove(recorder, way(recorder.id!), 'An error occurred while removing the NVR.');
  }

  return (device: VideoDevice) => (device.isGen2NVR ? removeGen2NVR(device) : removeVideoDevice(device));
}

export async function removeRecorder(video: VendorVideo, device: VendorDevice): Promise<void> {
  if (await isMeant(device)) await Popups.busy(video.deleteHikVisionCamera(device.id), 'Deleting NVR');
}
