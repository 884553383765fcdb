import { isUnanswered } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import type { VendorDevice, VideoServer } from '@/common/api/video';
import { type Reading, useReading } from '@/common/lib/reading';
import { UserService } from '@/common/session/user-service';
import type { controlSystemModel } from '@/common/systems/control-system-model';
import { alerts } from '@/common/ui/alerts';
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

  /** Fails when the recorder can not be connected; who asked says why. */
  thirdPartyConnect(typed: RecorderForm): Promise<void>;
  // These tell what went wrong; then they answer false.
  refreshThirdPartyChannels(deviceId: Id): Promise<boolean>;
  /** Sends what differs from the device. */
  editHikVisionDevice(device: VendorDevice, typed: RecorderForm): Promise<boolean>;
  deleteHikVisionCamera(deviceId: Id): Promise<boolean>;
  saveDwInfo(choice: Server | 'cloud'): Promise<boolean>;
  deleteDwInfo(): Promise<boolean>;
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
  return Array.isArray(errors) ? errors.map(({ message }: { message?: unknown }) => String(message)) : [];
}

const DIGITAL_WATCHDOG = 'DIGITAL_WATCHDOG';

/** The alert of a refusal. */
function refused(text: string, json?: unknown): false {
  alerts.push({ type: 'error', text, json });
  return false;
}

export function useVendorVideo(system: () => controlSystemModel): VendorVideo {
  const systemId = () => system().id!;
  // Nothing can be linked to a system that the cloud doesn't know yet.
  const { isNew } = system();

  const devices = (manufacturer: string, type?: VendorDevice['device_type']): Devices =>
    useReading(
      () => ThirdPartyVideoService.getDevicesByManufacturer(manufacturer, systemId(), type),
      isNew ? [] : undefined,
    );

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
    dwServer: useReading(readServer, isNew ? 'cloud' : undefined),
    get mayEdit() {
      return !system().isNew && UserService.canEditSystems() && UserService.canEditAddOnFeatures();
    },

    async thirdPartyConnect(typed) {
      const { id } = await ThirdPartyVideoService.connectDevice('hikvision', systemId(), typed);
      await video.refreshThirdPartyChannels(id);
    },
    async refreshThirdPartyChannels(deviceId) {
      try {
        await ThirdPartyVideoService.refreshDevice(deviceId);
        return true;
      } catch (failure) {
        return refused('Error connecting to video device', failure);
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
      try {
        // What was taken is noted at once: a second try sends the rest.
        if (isChanged(address)) {
          await ThirdPartyVideoService.updateDevice(id, connection);
          Object.assign(device, address);
        }
        if (hasOtherLogin) {
          await ThirdPartyVideoService.updateCredentials(id, connection);
          Object.assign(device, { username });
        }
      } catch (failure) {
        return refused('Error editing HikVision device', failure);
      }
      return video.refreshThirdPartyChannels(id);
    },
    async deleteHikVisionCamera(deviceId) {
      try {
        await ThirdPartyVideoService.destroyDevice(deviceId);
      } catch (failure) {
        return refused('Error removing video device', failure);
      }
      await video.hikVisionDevices.read();
      return true;
    },

    async saveDwInfo(choice) {
      if (choice === 'cloud') return video.dwServer.value === 'cloud' || video.deleteDwInfo();
      const { host, management_port } = choice;
      try {
        await ThirdPartyVideoService.createOrUpdateVideoConnectionInformation(
          systemId(),
          host,
          management_port,
          DIGITAL_WATCHDOG,
        );
      } catch (failure) {
        return refused('Failed to save DW Connection Info', failure);
      }
      video.dwServer.value = choice;
      alerts.push({ type: 'success', text: 'Saved DW Connection Info' });
      return true;
    },
    async deleteDwInfo() {
      try {
        await ThirdPartyVideoService.deleteVideoConnectionInformation(systemId(), DIGITAL_WATCHDOG);
      } catch (failure) {
        return refused(`Failed to delete DW Connection Info: ${reasonsOf(failure)[0] ?? ''}`);
      }
      video.dwServer.value = 'cloud';
      alerts.push({ type: 'success', text: 'Deleted DW Connection Info' });
      return true;
    },
  } satisfies VendorVideo);
  return video;
}
