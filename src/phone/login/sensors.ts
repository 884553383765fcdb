import type { Biometry } from '@/common/device/device';
import { mdiFaceRecognition, mdiFingerprint } from '@quasar/extras/mdi-v7';

/** The label and icon of each sensor. */
export const SENSORS: Record<Biometry, { label: string; icon: string }> = {
  fingerprint: { label: 'Fingerprint', icon: mdiFingerprint },
  faceID: { label: 'Face ID', icon: mdiFaceRecognition },
};
