export interface Position {
  readonly latitude: number;
  readonly longitude: number;
}

/** The positions of the towns. */
const TOWNS: Readonly<Record<string, Position>> = {
  'Hood River': { latitude: 45.7054, longitude: -121.5215 },
  Portland: { latitude: 45.5202, longitude: -122.6742 },
  Dayton: { latitude: 39.7589, longitude: -84.1916 },
  Austin: { latitude: 30.2672, longitude: -97.7431 },
  Tijuana: { latitude: 32.5149, longitude: -117.0382 },
  Salem: { latitude: 44.9429, longitude: -123.0351 },
  Eugene: { latitude: 44.0521, longitude: -123.0868 },
  Bend: { latitude: 44.0582, longitude: -121.3153 },
};

/** A position in a town. The same number always gives the same one. Null for unknown towns. */
export function spotIn(town: unknown, number: number): Position | null {
  const centre = TOWNS[String(town)];
  if (!centre) return null;
  return {
    latitude: Number((centre.latitude + (number % 13) / 1000).toFixed(4)),
    longitude: Number((centre.longitude + (number % 11) / 1000).toFixed(4)),
  };
}

/** The approximate position of an address, from its town and house number. */
export function placeOf(address: string): Position | null {
  const town = Object.keys(TOWNS).find((name) => address.includes(name));
  return spotIn(town, Number.parseInt(address, 10) || 0);
}
