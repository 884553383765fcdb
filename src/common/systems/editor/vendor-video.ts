import { hasStatus } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import type { VendorDevice, VideoServer } from '@/common/api/video';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { ThirdPartyVideoService } from '@/common/video/third-party-video-service';
import type { ControlSystemEditor } from './editor';

/** Undefined until it is read: the page asks for what it shows. */
type Read<T> = T | 'failed' | undefined;
type Devices = Read<readonly VendorDevice[]>;
type Server = Pick<VideoServer, 'host' | 'management_port'>;

/** Recorders and doorbells of other makers. What is changed here reaches the cloud at once, not with the system. */
export interface VendorVideo {
  hikVisionDevices: Devices;
  openEyeDevices: Devices;
  eagleEyeDevices: Devices;
  hikDoorbell: Devices;
  /** The Digital Watchdog server in the building; without one their cloud is used. */
  dwServer: Read<Server | 'cloud'>;
  readonly mayEditVendorVideo: boolean;

  getHikVisionDevices(): Promise<void>;
  getOpenEyeDevices(): Promise<void>;
  getEagleEyeDevices(): Promise<void>;
  getHikDoorbell(): Promise<void>;
  getDWConnectionInfo(): Promise<void>;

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

export function vendorVideo(editor: ControlSystemEditor): VendorVideo {
  const systemId = () => editor.controlSystem.id!;

  function reader(
    list: 'hikVisionDevices' | 'openEyeDevices' | 'eagleEyeDevices' | 'hikDoorbell',
    manufacturer: string,
    type?: VendorDevice['device_type'],
  ) {
    const begin = lastRun();
    return async () => {
      const isLate = begin();
      const devices = await ThirdPartyVideoService.getDevicesByManufacturer(manufacturer, systemId(), type).catch(
        (failure) => {
          log.debug('Devices of another maker can not be read', failure);
          return 'failed' as const;
        },
      );
      if (!isLate()) editor[list] = devices;
    };
  }

  /** The alert of a refusal. */
  function refused(text: string, json?: unknown): false {
    alerts.push({ type: 'error', text, json });
    return false;
  }

  // Nothing can be linked to a system that the cloud doesn't know yet.
  const { isNew } = editor.controlSystem;
  const none = isNew ? [] : undefined;

  const members: VendorVideo = {
    hikVisionDevices: none,
    openEyeDevices: none,
    eagleEyeDevices: none,
    hikDoorbell: none,
    dwServer: isNew ? 'cloud' : undefined,
    get mayEditVendorVideo() {
      return !editor.controlSystem.isNew && UserService.canEditSystems() && UserService.canEditAddOnFeatures();
    },

    getHikVisionDevices: reader('hikVisionDevices', 'hikvision', 'NVR'),
    getOpenEyeDevices: reader('openEyeDevices', 'openeye', 'DVR'),
    getEagleEyeDevices: reader('eagleEyeDevices', 'eagle_eye'),
    getHikDoorbell: reader('hikDoorbell', 'hikvision', 'HIKVISION-DOORBELL'),
    async getDWConnectionInfo() {
      try {
        editor.dwServer = await ThirdPartyVideoService.getVideoConnectionInformation(systemId(), DIGITAL_WATCHDOG);
      } catch (failure) {
        // Any answer of the service itself means that it has no server.
        editor.dwServer = hasStatus(failure, -1, 502, 503, 504) ? 'failed' : 'cloud';
      }
    },

    async thirdPartyConnect(typed) {
      const { id } = await ThirdPartyVideoService.connectDevice('hikvision', systemId(), typed);
      await members.refreshThirdPartyChannels(id);
    },
    async refreshThirdPartyChannels(deviceId) {
      try {
        await ThirdPartyVideoService.refreshDevice(deviceId);
        return true;
      } catch (failure) {
        return refused('Error connecting to video device', failure);
      } finally {
        await members.getHikVisionDevices();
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
      return members.refreshThirdPartyChannels(id);
    },
    async deleteHikVisionCamera(deviceId) {
      try {
        await ThirdPartyVideoService.destroyDevice(deviceId);
      } catch (failure) {
        return refused('Error removing video device', failure);
      }
      await members.getHikVisionDevices();
      return true;
    },

    async saveDwInfo(choice) {
      if (choice === 'cloud') return editor.dwServer === 'cloud' || members.deleteDwInfo();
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
      editor.dwServer = choice;
      alerts.push({ type: 'success', text: 'Saved DW Connection Info' });
      return true;
    },
    async deleteDwInfo() {
      try {
        await ThirdPartyVideoService.deleteVideoConnectionInformation(systemId(), DIGITAL_WATCHDOG);
      } catch (failure) {
        return refused(`Failed to delete DW Connection Info: ${reasonsOf(failure)[0] ?? ''}`);
      }
      editor.dwServer = 'cloud';
      alerts.push({ type: 'success', text: 'Deleted DW Connection Info' });
      return true;
    },
  };
  return members;
}
