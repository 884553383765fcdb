/*
 * Gathers the video devices of several services into groups of uniform rows for one page. Each
 * group joins a reading with a function that turns its value into rows, so the page needs no
 * knowledge of the service behind it. What a user may do is expressed by the presence of a row's
 * functions and by the list of additions. Setting up the page starts all readings at once, and the
 * rows appear as the values arrive.
 */
import type { VendorDevice } from '@/common/api/video';
import { titlecase } from '@/common/filters/text';
import { UserService } from '@/common/session/user-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { dialogWithDraft } from '@/common/ui/dialog-with-draft';
import { type Choice, Popups } from '@/common/ui/popups';
import { type Reading, useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import type { VideoDevice } from '@/common/video/devices/video-device';
import { VideoDeviceService } from '@/common/video/devices/video-device-service';
import { WITHOUT_MESSAGE, useVendorVideo, type VendorVideo } from '@/common/video/vendors/vendor-video';
import { computed, reactive } from 'vue';
import AddDevice from './add-device.vue';
import { LABELS, useDevicePages } from './own-device';
import RecorderDialog from './recorder-dialog.vue';
import { removeRecorder, useRemoving } from './removing';
import WatchdogDialog from './watchdog-dialog.vue';

interface Row {
  readonly id: number;
  readonly name: string;
  readonly about?: string;
  /** Why the device does not work. */
  readonly trouble?: string;
  /**
   * Missing when the row cannot be opened; likewise, a missing remove means that this user cannot
   * delete it here.
   */
  readonly open?: () => unknown;
  readonly remove?: () => unknown;
}
export interface Group {
  readonly title: string;
  /** Its service is on: the group is shown even if it is empty. */
  readonly isOn: boolean;
  /**
   * The value is unknown here so that groups with different kinds of values fit in one list;
   * group() ties each reading to its matching row function.
   */
  readonly reading: Reading<unknown>;
  readonly rows: readonly Row[];
}

function group<T>(title: string, isOn: boolean, reading: Reading<T>, rows: (value: T) => readonly Row[]): Group {
  return {
    title,
    isOn,
    reading,
    // Worked out at each access, so a later reading shows up without building the group again.
    // Before the first value there are no rows.
    get rows() {
      return reading.value === undefined ? [] : rows(reading.value);
    },
  };
}

/**
 * Channels named Door and Yard give "Door, Yard". Without channels the join gives an empty text,
 * which the fallback replaces.
 */
const plain = ({ id, name, channels }: VendorDevice): Row => ({
  id,
  name,
  about: channels.map((channel) => channel.name).join(', ') || 'No cameras added',
});
/**
 * Empty parts are dropped before joining, so a doorbell without a model shows its firmware version
 * with no stray dot.
 */
const doorbell = ({ id, name, model, firmware_version }: VendorDevice): Row => ({
  id,
  name,
  about: [model, firmware_version].filter(Boolean).join(' · '),
});

/** All video devices of the current system, also those of a service that was turned off. */
export function useVideoHome() {
  const system = ControlSystemsService.currentControlSystem;
  const { services_manager: services } = system;
  const system_id = system.id!;
  const own = useReading('devices', () => VideoDeviceService.getVideoDevices(system_id), WITHOUT_MESSAGE);
  whenBack(own.read);
  const video = useVendorVideo(() => system);
  // Needs both the service and the user's right, and is fixed when the page is set up.
  const hasOwn = services.premium_video_enabled && UserService.canViewVideoDevice();
  const mayDelete = UserService.canDeleteVideoDevice();
  const openDevice = useDevicePages();
  const removeDevice = useRemoving(system_id, own.read);

  // An active device has no trouble text; another status is shown in title case. Leaving out
  // remove, instead of giving one that refuses, is what lets canDelete below find out whether
  // anything can be deleted.
  const ownRow = (device: VideoDevice): Row => ({
    id: device.id!,
    name: device.name ?? '',
    about: `${LABELS[device.device_type!]} · ${device.model}`,
    trouble: device.status === 'active' ? undefined : titlecase(device.status),
    open: () => openDevice(device),
    remove: mayDelete ? () => removeDevice(device) : undefined,
  });
  // Names each draft after its recorder: the device with id 7 gives "recorder 7", while a call
  // without a device is the new one.
  const editRecorder = dialogWithDraft(
    (device?: VendorDevice) => (device ? `recorder ${device.id}` : 'new recorder of another maker'),
    (open, device) => open(RecorderDialog, { video, device }),
    () => [undefined, ...(video.hikVisionDevices.value ?? [])],
  );
  const editServer = dialogWithDraft(
    'DW Spectrum server',
    (open) => open(WatchdogDialog, { video }),
    () => video.dwServer.value && [undefined],
  );
  // Opening needs the right to edit video, and removing needs the right to delete devices as well.
  const recorder = (device: VendorDevice): Row => ({
    ...plain(device),
    open: video.mayEdit ? () => editRecorder(device) : undefined,
    remove: video.mayEdit && mayDelete ? () => removeRecorder(video, device) : undefined,
  });
  // An object describes a server with an address, shown as host:port; other values stand for the
  // cloud variant. The fixed id 0 cannot clash, since this row is alone in its group.
  const server = (value: VendorVideo['dwServer']['value']): Row => ({
    id: 0,
    ...(typeof value === 'object'
      ? { name: 'Blackjack Enabled', about: `${value.host}:${value.management_port}` }
      : { name: 'DW Cloud Enabled' }),
    open: video.mayEdit ? editServer : undefined,
  });

  const ofVendor = (
    title: string,
    isOn: boolean,
    list: VendorVideo['hikDoorbell'],
    row: (device: VendorDevice) => Row,
  ) => group(title, isOn, list, (devices) => devices.map(row));
  // A condition that fails leaves false in the list, which the filter takes out. Vendor groups are
  // kept even when their service is off, because their devices must be read before the page can
  // tell whether any are left to show.
  const groups: Group[] = [
    UserService.canViewVideoDevice() &&
      group('Cameras & Recorders', hasOwn, own, ({ cameras, nvrs, dvrs }) =>
        [...cameras, ...nvrs, ...dvrs].map(ownRow),
      ),
    ofVendor('Hikvision® NVR', services.standard_hikvision_nvr_enabled, video.hikVisionDevices, recorder),
    ofVendor('OpenEye®', services.open_eye_enabled, video.openEyeDevices, plain),
    ofVendor('Eagle Eye®', services.eagle_eye_enabled, video.eagleEyeDevices, plain),
    ofVendor('Video Doorbell', services.hikvision_doorbell_enabled, video.hikDoorbell, doorbell),
    services.dw_spectrum_enabled &&
      group('Digital Watchdog Spectrum® IPVMS', true, video.dwServer, (value) => [server(value)]),
  ].filter((one) => one !== false);

  // Reads all groups side by side; the promise is fulfilled only when the slowest reading is done.
  async function refresh(): Promise<void> {
    await Promise.all(groups.map(({ reading }) => reading.read()));
  }
  void refresh();

  const addCamera = dialogWithDraft('new camera', (open) => open(AddDevice, { added: own.read }));
  const addRecorder = dialogWithDraft('new recorder', (open) => open(AddDevice, { added: own.read, isRecorder: true }));
  // Without the own service this stays false, even if no channel can be added.
  const isFull = computed(() => hasOwn && !VideoDeviceService.canAddChannels);
  // On a full system with the Hikvision service and the right to edit, only the Hikvision recorder
  // is left to add.
  const additions = computed((): Choice<() => unknown>[] => {
    const mayAdd = hasOwn && UserService.canEditVideoDevice() && !isFull.value;
    return [
      ...(mayAdd
        ? [
            { label: 'Camera', value: addCamera },
            { label: 'NVR / Converter', value: addRecorder },
          ]
        : []),
      ...(services.standard_hikvision_nvr_enabled && video.mayEdit
        ? [{ label: 'Hikvision® NVR', value: () => editRecorder() }]
        : []),
    ];
  });

  return reactive({
    name: system.name,
    groups: computed(() => groups.filter(({ isOn, rows }) => isOn || rows.length > 0)),
    isFull,
    canAdd: computed(() => additions.value.length > 0),
    canDelete: computed(() => groups.some(({ rows }) => rows.some(({ remove }) => remove))),
    refresh,
    async add(): Promise<void> {
      // Two or more choices open a sheet, a single one starts at once, and with none, or with no
      // choice made, nothing happens.
      const choices = additions.value;
      const way = choices.length > 1 ? await Popups.choose('Add Device', choices) : choices[0]?.value;
      await way?.();
    },
  });
}
