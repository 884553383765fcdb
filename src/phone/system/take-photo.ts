import { device } from '@/common/device/device';
import { alerts } from '@/common/ui/alerts';
import type { Choice } from '@/common/ui/popups';
import { mdiCameraOutline, mdiImageOutline } from '@quasar/extras/mdi-v7';

type Source = Parameters<typeof device.takePicture>[0];

export const PHOTO_SOURCES: readonly Choice<Source>[] = [
  { label: 'Take a System Photo', icon: mdiCameraOutline, value: 'camera' },
  { label: 'Upload Existing', icon: mdiImageOutline, value: 'library' },
];

/** Nothing when the user backs out. */
export async function takePhoto(from: Source): Promise<Blob | undefined> {
  try {
    return await device.takePicture(from);
  } catch (json) {
    alerts.push({ type: 'error', text: 'No photo could be taken', json });
    return undefined;
  }
}
