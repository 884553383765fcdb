import { createOnce } from '@/common/api/create-once';
import { isUnanswered } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { inTurn, saveEdits, showDeletedByOthers } from '@/common/api/save-edits';
import type { VendorDevice, VideoServer } from '@/common/api/video';
import { isEdited, noteRead } from '@/common/lib/record-edits';
import { UserService } from '@/common/session/user-service';
import type { controlSystemModel } from '@/common/systems/control-system-model';
import { alerts } from '@/common/ui/alerts';
import { isSilent, named, refusal, showFailure, withReason } from '@/common/ui/failures';
import { type Reading, useReading } from '@/common/ui/reading';
import { reactive } from 'vue';
import { ThirdPartyVideoService } from '../third-party-video-service';

type Devices = Reading<readonly VendorDevice[]>;
type Server = Pick<VideoServer, 'host' | 'management_port'>;

/** Recorders and doorbells of other makers. Changes are saved at once, and not together with the system. */
export interface VendorVideo {
  readonly hikVisionDevices: Devices;
  readonly openEyeDevices: Devices;
  readonly eagleEyeDevices: Devices;
  readonly hikDoorbell: Devices;
  /** The local Digital Watchdog server. Without one, that maker's cloud is used. */
  readonly dwServer: Reading<Server | 'cloud'>;
  readonly mayEdit: boolean;

  thirdPartyConnect(typed: RecorderForm): Promise<void>;
  refreshThirdPartyChannels(deviceId: Id): Promise<void>;
  /** Sends the fields that differ from `device`. */
  editHikVisionDevice(device: VendorDevice, typed: RecorderForm): Promise<void>;
  deleteHikVisionCamera(deviceId: Id): Promise<void>;
  saveDwInfo(typed: WatchdogForm): Promise<void>;
  deleteDwInfo(): Promise<void>;
}

/** The first values of the form for a recorder. A stored password is not shown. It stays until a new one is typed. */
export const recorderForm = (device?: VendorDevice) => ({
  host: device?.host ?? '',
  management_port: device?.management_port ?? null,
  streaming_port: device?.streaming_port ?? null,
  username: device?.username ?? '',
  password: '',
});
export type RecorderForm = ReturnType<typeof recorderForm>;

type Address = Pick<VendorDevice, 'name' | 'host' | 'management_port' | 'streaming_port'>;
const addressOf = ({ name, host, management_port, streaming_port }: Address) => ({
  name,
  host: host ?? '',
  management_port,
  streaming_port,
});

export interface WatchdogForm {
  type: 'server' | 'cloud';
  host: string;
  management_port: number | null;
}
/** The first values of the form for the Digital Watchdog server. */
export const watchdogForm = (server: Server | 'cloud' = 'cloud'): WatchdogForm =>
  server === 'cloud'
    ? { type: server, host: '', management_port: null }
    : { type: 'server', host: server.host, management_port: server.management_port };

/** The error messages of the recorder or the service. */
export function reasonsOf(failure: unknown): string[] {
  const { errors } = ((failure as { data?: unknown })?.data ?? {}) as { errors?: unknown };
  if (!Array.isArray(errors)) return [];
  return errors.map(({ message }: { message?: string }) => message ?? '').filter(Boolean);
}

const DIGITAL_WATCHDOG = 'DIGITAL_WATCHDOG';

/** The lists show their own failures, so no message is needed. */
export const WITHOUT_MESSAGE = { isLater: true, failed: '' };

export function useVendorVideo(system: () => controlSystemModel): VendorVideo {
  const systemId = () => system().id!;
  // New systems have no devices until they were saved.
  const { isNew } = system();

  const devices = (manufacturer: string, type?: VendorDevice['device_type']): Devices =>
    useReading('devices', () => ThirdPartyVideoService.getDevicesByManufacturer(manufacturer, systemId(), type), {
      ...WITHOUT_MESSAGE,
      first: isNew ? [] : undefined,
    });

  async function readServer(): Promise<Server | 'cloud'> {
    try {
      return await ThirdPartyVideoService.getVideoConnectionInformation(systemId(), DIGITAL_WATCHDOG);
    } catch (failure) {
      // Any refusal means that there is no server. A missing answer or the end of the session does not.
      if (isUnanswered(failure) || isSilent(failure)) throw failure;
      return 'cloud';
    }
  }

  async function editRecorder(device: VendorDevice, typed: RecorderForm): Promise<void> {
    const { id } = device;
    const { username, password } = typed;
    const login = (password || username !== recorderForm(device).username) && { username, password };
    const address = addressOf({ ...device, ...typed });
    noteRead(address, addressOf(device));
    const failed = 'Error editing HikVision device';
    const saving = saveEdits(`recorder ${id}`, address, {
      read: async () => addressOf(await ThirdPartyVideoService.getSingleDevice(id)),
      async write(next) {
        await ThirdPartyVideoService.updateDevice(id, { id, ...next, ...login });
      },
    });
    await named(failed, saving);
    // Notes what was saved, so that a second try sends only the rest.
    Object.assign(device, addressOf({ ...device, ...typed }));
    if (login) {
      try {
        await named(failed, ThirdPartyVideoService.updateCredentials(id, { id, ...address, ...login }));
      } catch (failure) {
        void video.hikVisionDevices.read(); // the address was saved
        throw failure;
      }
      Object.assign(device, { username });
    }
    await video.refreshThirdPartyChannels(id);
  }

  const video: VendorVideo = reactive({
    hikVisionDevices: devices('hikvision', 'NVR'),
    openEyeDevices: devices('openeye', 'DVR'),
    eagleEyeDevices: devices('eagle_eye'),
    hikDoorbell: devices('hikvision', 'HIKVISION-DOORBELL'),
    dwServer: useReading('connection', readServer, { ...WITHOUT_MESSAGE, first: isNew ? 'cloud' : undefined }),
    get mayEdit() {
      return !system().isNew && UserService.canEditSystems() && UserService.canEditAddOnFeatures();
    },

    async thirdPartyConnect(typed) {
      const { host } = typed;
      const connecting = createOnce(typed, host, {
        like: ['recorder', systemId(), host],
        create: () => ThirdPartyVideoService.connectDevice('hikvision', systemId(), typed),
        async find(before) {
          await video.hikVisionDevices.read();
          return video.hikVisionDevices.value?.find((device) => device.host === before);
        },
        async update(made) {
          await video.editHikVisionDevice(made, typed);
          return made;
        },
      });
      const { id } = await named('Error connecting to video device', connecting);
      // Does not throw, because the recorder was connected, and a second try would connect it twice.
      await video.refreshThirdPartyChannels(id).catch(showFailure);
    },
    async refreshThirdPartyChannels(deviceId) {
      try {
        await named('Error connecting to video device', ThirdPartyVideoService.refreshDevice(deviceId));
      } finally {
        await video.hikVisionDevices.read();
      }
    },
    editHikVisionDevice: (device, typed) => inTurn(`recorder ${device.id}`, () => editRecorder(device, typed)),
    async deleteHikVisionCamera(deviceId) {
      await named('Error removing video device', ThirdPartyVideoService.destroyDevice(deviceId));
      await video.hikVisionDevices.read();
    },

    async saveDwInfo(typed) {
      const { type: wanted } = typed;
      const wasEdited = isEdited(typed);
      const saving = saveEdits(`Digital Watchdog server of ${systemId()}`, typed, {
        read: async () => watchdogForm(await readServer()),
        finish: (next) => (next.type === 'cloud' ? watchdogForm() : next),
        async write({ type, host, management_port }) {
          if (type === 'cloud') return video.deleteDwInfo();
          await ThirdPartyVideoService.createOrUpdateVideoConnectionInformation(
            systemId(),
            host,
            management_port!,
            DIGITAL_WATCHDOG,
          );
        },
      });
      const { type, host, management_port } = await named('Failed to save DW Connection Info', saving);
      video.dwServer.value = type === 'cloud' ? type : { host, management_port: management_port! };
      if (wanted === 'cloud') return;
      if (type === 'server') alerts.push({ type: 'success', text: 'Saved DW Connection Info' });
      else if (wasEdited) showDeletedByOthers(['the Digital Watchdog server']);
    },
    async deleteDwInfo() {
      try {
        await ThirdPartyVideoService.deleteVideoConnectionInformation(systemId(), DIGITAL_WATCHDOG);
      } catch (failure) {
        await video.dwServer.read();
        // Without a server the service refuses, too: an earlier try has deleted it, or a colleague.
        if (video.dwServer.value !== 'cloud')
          throw refusal(withReason('Failed to delete DW Connection Info', reasonsOf(failure)[0]));
      }
      video.dwServer.value = 'cloud';
      alerts.push({ type: 'success', text: 'Deleted DW Connection Info' });
    },
  } satisfies VendorVideo);
  return video;
}
