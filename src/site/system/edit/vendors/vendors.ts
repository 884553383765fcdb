/**
 * Describes the video integrations as data: VENDORS has one entry for each, with the flag that
 * belongs to it, the texts to show and the key of its device list. Both flag and list are unions
 * of literals, so a misspelt one doesn't compile. Only the Hikvision entry sets isManaged; in the
 * others it is undefined and counts as false, so a new vendor is unmanaged unless it says
 * otherwise.
 */
export interface Vendor {
  readonly flag: 'open_eye_enabled' | 'standard_hikvision_nvr_enabled' | 'eagle_eye_enabled';
  readonly title: string;
  readonly product: string;
  readonly about: string;
  readonly connected: string;
  readonly none: string;
  readonly list: 'openEyeDevices' | 'hikVisionDevices' | 'eagleEyeDevices';
  /** Its recorders are connected on this page. Those of the others are connected in their maker's cloud. */
  readonly isManaged?: boolean;
}

export const VENDORS: readonly Vendor[] = [
  {
    flag: 'open_eye_enabled',
    title: 'OpenEye®',
    product: 'OpenEye® NVR',
    about: 'Enable OpenEye Cloud-to-Cloud integration.',
    connected: 'Connected OpenEye NVRs',
    none: 'No OpenEye devices have been added',
    list: 'openEyeDevices',
  },
  {
    flag: 'standard_hikvision_nvr_enabled',
    title: 'Hikvision® NVR',
    product: 'Hikvision® NVR',
    about: 'Enable Hikvision NVR integration.',
    connected: 'Connected Hikvision NVRs',
    none: 'No Hikvision devices have been added',
    list: 'hikVisionDevices',
    isManaged: true,
  },
  {
    flag: 'eagle_eye_enabled',
    title: 'Eagle Eye®',
    product: 'Eagle Eye® NVR',
    about: 'Enables Eagle Eye Cloud-to-Cloud integration.',
    connected: 'Connected Eagle Eye NVRs',
    none: 'No Eagle Eye devices have been added',
    list: 'eagleEyeDevices',
  },
];
