import { device } from '@/common/device/device';
import { named } from '@/common/ui/failures';
import type { Choice } from '@/common/ui/popups';
import { mdiCameraOutline, mdiImageOutline } from '@quasar/extras/mdi-v7';

type Source = Parameters<typeof device.takePicture>[0];

export const PHOTO_SOURCES: readonly Choice<Source>[] = [
  { label: 'Take a System Photo', icon: mdiCameraOutline, value: 'camera' },
  { label: 'Upload Existing', icon: mdiImageOutline, value: 'library' },
];

/** Nothing when the user backs out. */
export const takePhoto = (from: Source): Promise<Blob | undefined> =>
  named('No photo could be taken', device.takePicture(from));
