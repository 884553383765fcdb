/** A reported position of a technician's phone. */
export interface TechLocation {
  UserId: number;
  DealerId: number;
  Latitude: number;
  Longitude: number;
  Speed: number;
  /** The time on the phone, without a zone. */
  DeviceLocalTime: string;
}

/** The reported positions, the oldest first. */
export const techLocations = (): TechLocation[] => [];
