import type { Id } from '@/common/api/odata';
import {
  HikvisionDoorbellApi,
  type RecorderConnection,
  ThirdPartyVideoAPI,
  type VendorDevice,
  type VideoServer,
} from '@/common/api/video';
import { log } from '@/common/lib/log';

type Provider = VideoServer['provider'];

/** Reads the device again in the background, which makes the service update it. */
function lookAgain(video_device_id: Id): void {
  ThirdPartyVideoService.getSingleDevice(video_device_id).catch(log.debug);
}

/** Video devices of other makers. */
export const ThirdPartyVideoService = {
  /** Returns the new device. Its channels still have to be read. */
  connectDevice: (provider: 'hikvision', control_system: Id, connection: RecorderConnection) =>
    ThirdPartyVideoAPI.connectDevice(connection, { provider, control_system }),

  /** Makes the service read the channels of a recorder again. */
  refreshDevice: (video_device_id: Id) => ThirdPartyVideoAPI.refreshDevice({ video_device_id }),

  /** The devices of all makers and kinds. */
  getDevices: (control_system: Id) => ThirdPartyVideoAPI.getDevicesList({ control_system, bypass_person_filter: true }),

  getDevicesByManufacturer: (manufacturer: string, control_system: Id, device_type?: VendorDevice['device_type']) =>
    ThirdPartyVideoAPI.getDevicesList({ manufacturer, control_system, device_type, bypass_person_filter: true }),

  getSingleDevice: (video_device_id: Id) => ThirdPartyVideoAPI.getSingleDevice({ video_device_id }),

  /** Not for doorbells. */
  destroyDevice: (video_device_id: Id) => ThirdPartyVideoAPI.destroyDevice({ video_device_id }),

  async updateDevice(video_device_id: Id, connection: RecorderConnection) {
    const answer = await ThirdPartyVideoAPI.updateDevice(connection, { video_device_id });
    lookAgain(video_device_id);
    return answer;
  },
  async updateCredentials(video_device_id: Id, connection: RecorderConnection) {
    const answer = await ThirdPartyVideoAPI.updateCredentials(connection, { video_device_id });
    lookAgain(video_device_id);
    return answer;
  },

  hikvisionDoorbells: {
    /** The status codes of a firmware upgrade. */
    firmwareStatusCodes: { UPGRADING: 0, DEVICE_REBOOT: 1, UPGRADED: 2, FAILED: 3 },
    async destroy(id: Id, control_system_id: Id): Promise<void> {
      await HikvisionDoorbellApi.delete({ id, control_system_id });
    },
    getFirmwareInfo: (id: Id, control_system_id: Id) => HikvisionDoorbellApi.getFirmwareInfo({ id, control_system_id }),
    getFirmwareUpgradeStatus: (id: Id, control_system_id: Id) =>
      HikvisionDoorbellApi.getFirmwareUpgradeStatus({ id, control_system_id }),
    initiateFirmwareUpgrade: (id: Id) => HikvisionDoorbellApi.initiateFirmwareUpgrade({ id }),
  },

  /** The connection to the video server of a system. Rejects if there is none. */
  getVideoConnectionInformation: (control_system_id: Id, provider: Provider) =>
    ThirdPartyVideoAPI.getVideoConnectionInformation({ control_system_id, provider }),

  createOrUpdateVideoConnectionInformation: (
    control_system_id: Id,
    host: string,
    management_port: number,
    provider: Provider,
  ) =>
    ThirdPartyVideoAPI.createOrUpdateVideoConnectionInformation(
      { name: 'TWDefaultName', host, management_port, provider },
      { control_system_id },
    ),

  deleteVideoConnectionInformation: (control_system_id: Id, provider: Provider) =>
    ThirdPartyVideoAPI.deleteVideoConnectionInformation({ control_system_id, provider }),
};

/** Removes a device from its system. Doorbells need another call. */
export async function removeVendorDevice({ id, control_system_id, device_type }: VendorDevice): Promise<void> {
  if (device_type === 'HIKVISION-DOORBELL')
    await ThirdPartyVideoService.hikvisionDoorbells.destroy(id, control_system_id);
  else await ThirdPartyVideoService.destroyDevice(id);
}
