import { GeoLocationAPI } from '@/common/api/customers';

export const GeoLocationService = {
  /** Where an address lies on the map. */
  requestLatLong: (address: { Address: string; PostalCode: string; Country: string }) =>
    GeoLocationAPI.requestLatLong(address),
};
