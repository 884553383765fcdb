import { createOnce } from '@/common/api/create-once';
import { isUnanswered } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import type { VendorDevice, VideoServer } from '@/common/api/video';
import { UserService } from '@/common/session/user-service';
import type { controlSystemModel } from '@/common/systems/control-system-model';
import { alerts } from '@/common/ui/alerts';
import { named, refusal, tell, withReason } from '@/common/ui/failures';
import { type Reading, useReading } from '@/common/ui/reading';
import { reactive } from 'vue';
import { ThirdPartyVideoService } from '../third-party-video-service';

type Devices = Reading<readonly VendorDevice[]>;
type Server = Pick<VideoServer, 'host' | 'management_port'>;

/** Recorders and doorbells of other makers. What is changed here reaches the cloud at once, not with the system. */
export interface VendorVideo {
  readonly hikVisionDevices: Devices;
  readonly openEyeDevices: Devices;
  readonly eagleEyeDevices: Devices;
  readonly hikDoorbell: Devices;
  /** The Digital Watchdog server in the building; without one their cloud is used. */
  readonly dwServer: Reading<Server | 'cloud'>;
  readonly mayEdit: boolean;

  thirdPartyConnect(typed: RecorderForm): Promise<void>;
  refreshThirdPartyChannels(deviceId: Id): Promise<void>;
  /** Sends what differs from the device. */
  editHikVisionDevice(device: VendorDevice, typed: RecorderForm): Promise<void>;
  deleteHikVisionCamera(deviceId: Id): Promise<void>;
  saveDwInfo(choice: Server | 'cloud'): Promise<void>;
  deleteDwInfo(): Promise<void>;
}

/** What the form of a recorder begins with. A stored password is not shown: it stays until another one is typed. */
export const recorderForm = (device?: VendorDevice) => ({
  host: device?.host ?? '',
  management_port: device?.management_port ?? null,
  streaming_port: device?.streaming_port ?? null,
  username: device?.username ?? '',
  password: '',
});
export type RecorderForm = ReturnType<typeof recorderForm>;

/** What the recorder, or the service in its place, says. */
export function reasonsOf(failure: unknown): string[] {
  const { errors } = ((failure as { data?: unknown })?.data ?? {}) as { errors?: unknown };
  if (!Array.isArray(errors)) return [];
  return errors.map(({ message }: { message?: string }) => message ?? '').filter(Boolean);
}

const DIGITAL_WATCHDOG = 'DIGITAL_WATCHDOG';

/** Whoever shows a list says beside it that it could not be read. */
export const SHOWN = { isLater: true, failed: '' };

export function useVendorVideo(system: () => controlSystemModel): VendorVideo {
  const systemId = () => system().id!;
  // Nothing can be linked to a system that the cloud doesn't know yet.
  const { isNew } = system();

  const devices = (manufacturer: string, type?: VendorDevice['device_type']): Devices =>
    useReading('devices', () => ThirdPartyVideoService.getDevicesByManufacturer(manufacturer, systemId(), type), {
      ...SHOWN,
      first: isNew ? [] : undefined,
    });

  async function readServer(): Promise<Server | 'cloud'> {
    try {
      return await ThirdPartyVideoService.getVideoConnectionInformation(systemId(), DIGITAL_WATCHDOG);
    } catch (failure) {
      // Any answer of the service itself means that it has no server.
      if (isUnanswered(failure)) throw failure;
      return 'cloud';
    }
  }

  const video: VendorVideo = reactive({
    hikVisionDevices: devices('hikvision', 'NVR'),
    openEyeDevices: devices('openeye', 'DVR'),
    eagleEyeDevices: devices('eagle_eye'),
    hikDoorbell: devices('hikvision', 'HIKVISION-DOORBELL'),
    dwServer: useReading('connection', readServer, { ...SHOWN, first: isNew ? 'cloud' : undefined }),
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
      // The recorder is there by now: who tries again would connect a second one.
      await video.refreshThirdPartyChannels(id).catch(tell);
    },
    async refreshThirdPartyChannels(deviceId) {
      try {
        await named('Error connecting to video device', ThirdPartyVideoService.refreshDevice(deviceId));
      } finally {
        await video.hikVisionDevices.read();
      }
    },
    async editHikVisionDevice(device, typed) {
      const { id, name } = device;
      const { username, password, ...address } = typed;
      const before = recorderForm(device);
      const isChanged = (part: Partial<RecorderForm>) =>
        Object.entries(part).some(([key, value]) => value !== before[key as keyof RecorderForm]);
      const hasOtherLogin = isChanged({ username, password });
      const connection = { id, name, ...(hasOtherLogin ? typed : address) };
      const failed = 'Error editing HikVision device';
      // What was taken is noted at once: a second try sends the rest.
      if (isChanged(address)) {
        await named(failed, ThirdPartyVideoService.updateDevice(id, connection));
        Object.assign(device, address);
      }
      if (hasOtherLogin) {
        await named(failed, ThirdPartyVideoService.updateCredentials(id, connection));
        Object.assign(device, { username });
      }
      await video.refreshThirdPartyChannels(id);
    },
    async deleteHikVisionCamera(deviceId) {
      await named('Error removing video device', ThirdPartyVideoService.destroyDevice(deviceId));
      await video.hikVisionDevices.read();
    },

    async saveDwInfo(choice) {
      if (choice === 'cloud') {
        if (video.dwServer.value !== 'cloud') await video.deleteDwInfo();
        return;
      }
      const { host, management_port } = choice;
      const saving = ThirdPartyVideoService.createOrUpdateVideoConnectionInformation(
        systemId(),
        host,
        management_port,
        DIGITAL_WATCHDOG,
      );
      await named('Failed to save DW Connection Info', saving);
      video.dwServer.value = choice;
      alerts.push({ type: 'success', text: 'Saved DW Connection Info' });
    },
    async deleteDwInfo() {
      try {
        await ThirdPartyVideoService.deleteVideoConnectionInformation(systemId(), DIGITAL_WATCHDOG);
      } catch (failure) {
        throw refusal(withReason('Failed to delete DW Connection Info', reasonsOf(failure)[0]));
      }
      video.dwServer.value = 'cloud';
      alerts.push({ type: 'success', text: 'Deleted DW Connection Info' });
    },
  } satisfies VendorVideo);
  return video;
}
