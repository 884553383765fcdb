import type { Id } from '@/common/api/odata';
import { HikvisionDoorbellApi, ThirdPartyVideoAPI, type VendorDevice } from '@/common/api/video';

/** Video devices of other makers. */
export const ThirdPartyVideoService = {
  /** Of every vendor and kind. */
  getDevices: (controlSystemId: Id) =>
    ThirdPartyVideoAPI.getDevicesList({ control_system: controlSystemId, bypass_person_filter: true }),

  /** Not for doorbells. */
  destroyDevice: (deviceId: Id) => ThirdPartyVideoAPI.destroyDevice({ video_device_id: deviceId }),

  hikvisionDoorbells: {
    async destroy(deviceId: Id, controlSystemId: Id): Promise<void> {
      await HikvisionDoorbellApi.delete({ id: deviceId, control_system_id: controlSystemId });
    },
  },
};

/** Unlinks a device from its system. Doorbells have a way of their own. */
export async function removeVendorDevice({ id, control_system_id, device_type }: VendorDevice): Promise<void> {
  if (device_type === 'HIKVISION-DOORBELL')
    await ThirdPartyVideoService.hikvisionDoorbells.destroy(id, control_system_id);
  else await ThirdPartyVideoService.destroyDevice(id);
}
