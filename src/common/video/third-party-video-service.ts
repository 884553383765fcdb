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

/** After a change the service is asked for the device once more; nobody waits for it. */
function lookAgain(video_device_id: Id): void {
  ThirdPartyVideoService.getSingleDevice(video_device_id).catch(log.debug);
}

/** Video devices of other makers. */
export const ThirdPartyVideoService = {
  /** Gives the new device, whose channels are still to be read. */
  connectDevice: (provider: 'hikvision', control_system: Id, connection: RecorderConnection) =>
    ThirdPartyVideoAPI.connectDevice(connection, { provider, control_system }),

  /** Has the channels of a recorder read again. */
  refreshDevice: (video_device_id: Id) => ThirdPartyVideoAPI.refreshDevice({ video_device_id }),

  /** Of every vendor and kind. */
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
    /** How far an upgrade is. */
    firmwareStatusCodes: { UPGRADING: 0, DEVICE_REBOOT: 1, UPGRADED: 2, FAILED: 3 },
    async destroy(id: Id, control_system_id: Id): Promise<void> {
      await HikvisionDoorbellApi.delete({ id, control_system_id });
    },
    getFirmwareInfo: (id: Id, control_system_id: Id) => HikvisionDoorbellApi.getFirmwareInfo({ id, control_system_id }),
    getFirmwareUpgradeStatus: (id: Id, control_system_id: Id) =>
      HikvisionDoorbellApi.getFirmwareUpgradeStatus({ id, control_system_id }),
    initiateFirmwareUpgrade: (id: Id) => HikvisionDoorbellApi.initiateFirmwareUpgrade({ id }),
  },

  /** Of the server that a system's video is on; an error where there is none. */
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

/** Unlinks a device from its system. Doorbells have a way of their own. */
export async function removeVendorDevice({ id, control_system_id, device_type }: VendorDevice): Promise<void> {
  if (device_type === 'HIKVISION-DOORBELL')
    await ThirdPartyVideoService.hikvisionDoorbells.destroy(id, control_system_id);
  else await ThirdPartyVideoService.destroyDevice(id);
}
