import { GeoLocationAPI } from '@/common/api/customers';

export const GeoLocationService = {
  /** Finds the position of an address. */
  requestLatLong: (address: { Address: string; PostalCode: string; Country: string }) =>
    GeoLocationAPI.requestLatLong(address),
};
