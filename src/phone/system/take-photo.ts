/*
 * Offers the two sources of a photo and hands the chosen value to the device unchanged.
 */
import { device } from '@/common/device/device';
import { named } from '@/common/ui/failures';
import type { Choice } from '@/common/ui/popups';
import { mdiCameraOutline, mdiImageOutline } from '@quasar/extras/mdi-v7';

/**
 * Derived from the device's own parameter, so a choice with a source that it doesn't accept fails
 * to compile.
 */
type Source = Parameters<typeof device.takePicture>[0];

export const PHOTO_SOURCES: readonly Choice<Source>[] = [
  { label: 'Take a System Photo', icon: mdiCameraOutline, value: 'camera' },
  { label: 'Upload Existing', icon: mdiImageOutline, value: 'library' },
];

/** Takes or chooses a photo. Undefined if the user cancels. */
export const takePhoto = (from: Source): Promise<Blob | undefined> =>
  named('No photo could be taken', device.takePicture(from));
