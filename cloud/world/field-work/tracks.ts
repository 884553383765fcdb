/** Where a technician's phone was. */
export interface TechLocation {
  UserId: number;
  DealerId: number;
  Latitude: number;
  Longitude: number;
  Speed: number;
  /** The time on the phone, without a zone. */
  DeviceLocalTime: string;
}

/** What the phones reported, the oldest first. */
export const techLocations = (): TechLocation[] => [];
