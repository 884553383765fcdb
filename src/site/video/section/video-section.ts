/*
 * Gathers the video devices of a system from several sources, each with its own reading: its own
 * cameras and recorders, the vendors' devices, the doorbells and the DW server. What is enabled is
 * decided once, when the section is set up. If it is shown, all enabled lists are read at once and
 * again through `whenBack`. Actions that change a device then bring the list concerned up to date,
 * by reading it again or, for a deleted doorbell, by taking it out.
 */
import { isVideoOnly } from '@/common/config/panel-models';
import { UserService } from '@/common/session/user-service';
import type { controlSystemModel } from '@/common/systems/control-system-model';
import { alerts } from '@/common/ui/alerts';
import { dialogWithDraft } from '@/common/ui/dialog-with-draft';
import { named } from '@/common/ui/failures';
import { openDialog } from '@/common/ui/popups';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import type { VideoDevice } from '@/common/video/devices/video-device';
import { readSettings, VideoDeviceService } from '@/common/video/devices/video-device-service';
import { removeVendorDevice } from '@/common/video/third-party-video-service';
import { WITHOUT_MESSAGE, useVendorVideo } from '@/common/video/vendors/vendor-video';
import { computed, reactive } from 'vue';
import { type Doorbell, useDoorbells } from '../doorbells/doorbells';
import UpdateDialog from '../doorbells/update-dialog.vue';
import AddDevice from './add-device.vue';

interface Vendor {
  readonly flag: 'standard_hikvision_nvr_enabled' | 'open_eye_enabled' | 'eagle_eye_enabled';
  readonly title: string;
  /**
   * The key of the vendor's reading in what `useVendorVideo` returns.
   */
  readonly list: 'hikVisionDevices' | 'openEyeDevices' | 'eagleEyeDevices';
  /** Its devices belong to the accounts of app users. */
  readonly hasUsers?: boolean;
}
const VENDORS: readonly Vendor[] = [
  { flag: 'standard_hikvision_nvr_enabled', title: 'HikVision', list: 'hikVisionDevices' },
  { flag: 'open_eye_enabled', title: 'OpenEye', list: 'openEyeDevices', hasUsers: true },
  { flag: 'eagle_eye_enabled', title: 'Eagle Eye', list: 'eagleEyeDevices', hasUsers: true },
];

/** Everything about the video of a system. Reads only what is enabled for it. */
export function useVideoSection(system: controlSystemModel) {
  const { id, panel, services_manager: services } = system;
  const video = useVendorVideo(() => system);
  const own = useReading('devices', () => VideoDeviceService.getVideoDevices(id!), WITHOUT_MESSAGE);
  // Joins each enabled vendor with its reading, in the order of `VENDORS`. With only
  // `open_eye_enabled` set, this gives one entry, titled OpenEye.
  const vendors = VENDORS.filter(({ flag }) => services[flag]).map((vendor) => ({
    ...vendor,
    reading: video[vendor.list],
  }));
  // Called whether doorbells are enabled or not. Nothing is requested until the list is read,
  // which happens only if they are.
  const { doorbells, refreshUpdateStatus, startUpdate } = useDoorbells(id!);

  const { premium_video_enabled, hikvision_doorbell_enabled, dw_spectrum_enabled } = services;
  const isEnabled = premium_video_enabled || hikvision_doorbell_enabled || dw_spectrum_enabled || vendors.length > 0;
  const isShown = isEnabled && UserService.canViewVideoDevice();

  async function refreshVideoDevices(): Promise<void> {
    const lists = [
      own,
      ...vendors.map(({ reading }) => reading),
      ...(hikvision_doorbell_enabled ? [doorbells] : []),
      ...(dw_spectrum_enabled ? [video.dwServer] : []),
    ];
    // The lists are read side by side, so a slow vendor does not hold up the others.
    await Promise.all(lists.map((list) => list.read()));
  }
  if (isShown) {
    void refreshVideoDevices();
    whenBack(refreshVideoDevices);
  }

  // `added` is the read of the system's own devices, so that a new camera can appear without
  // reading the vendors' lists again.
  const openCameraModal = dialogWithDraft('new camera', (open) => open(AddDevice, { added: own.read }));
  const openNvrModal = dialogWithDraft('new recorder', (open) =>
    open(AddDevice, { isRecorder: true, added: own.read }),
  );

  // `reactive` unwraps the computed values, so a template reads `isFull` without `.value`. As long
  // as the own devices have not been read, `hasNothing` is false, and the section does not claim
  // to be empty too early.
  return reactive({
    own,
    server: video.dwServer,
    vendors,
    doorbells,
    isShown,
    isFull: computed(() => !VideoDeviceService.canAddChannels),
    hasNothing: computed(
      () =>
        own.value !== undefined &&
        Object.values(own.value).every((devices) => devices.length === 0) &&
        !hikvision_doorbell_enabled &&
        !vendors.length,
    ),
    /** Cameras of converters can't be assigned to zones. */
    hasZones: computed(
      () => Boolean(own.value?.cameras.length || own.value?.nvrs.length) && !isVideoOnly(panel?.hardware_model),
    ),
    refreshVideoDevices,

    openCameraModal,
    openNvrModal,

    async refreshDeviceSettings(recorder: VideoDevice): Promise<void> {
      try {
        await named('Unable to retrieve device settings.', readSettings(recorder));
        alerts.push({ type: 'success', text: 'Device settings retrieved.' });
      } finally {
        // The list is read again even if the settings could not be retrieved. The failure still
        // goes on to the caller afterwards.
        await own.read();
      }
    },
    async reactivateVideoDevice(device: VideoDevice): Promise<void> {
      // If this fails, the error leaves the method here, with neither the message of success nor a
      // new read.
      await named(`Error reactivating the ${device.device_type}`, device.reactivate());
      alerts.push({ type: 'success', text: `Reactivating ${device.device_type}` });
      await own.read();
    },

    refreshUpdateStatus,
    async updateDoorbell(doorbell: Doorbell): Promise<void> {
      // Nothing is sent unless the dialog is confirmed. `startUpdate` returns once the order is
      // answered or has failed, and the progress is followed in the background.
      if (await openDialog(UpdateDialog)) await startUpdate(doorbell);
    },
    async deleteDoorbell({ device }: Doorbell): Promise<void> {
      await named('Doorbell was not deleted', removeVendorDevice(device));
      // Taking the doorbell out also ends its status checks, which go on only while it is in the
      // list. The others remain the same objects, so an update running on one of them is still
      // followed. A new read would replace them all and begin with an empty state.
      doorbells.value = doorbells.value?.filter((one) => one.device.id !== device.id);
      alerts.push({ type: 'success', text: 'Doorbell was deleted' });
    },
  });
}

export type VideoSection = ReturnType<typeof useVideoSection>;
