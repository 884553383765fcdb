import type { Biometry } from '@/common/device/device';
import { mdiFaceRecognition, mdiFingerprint } from '@quasar/extras/mdi-v7';

/** How the phone's sensors are drawn and called. */
export const SENSORS: Record<Biometry, { label: string; icon: string }> = {
  fingerprint: { label: 'Fingerprint', icon: mdiFingerprint },
  faceID: { label: 'Face ID', icon: mdiFaceRecognition },
};
