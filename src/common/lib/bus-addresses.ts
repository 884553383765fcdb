const FIRST = 17;
const RUNS = [501, 601, 701, 801, 901];

/** The bus addresses of devices 17 to 96 of large panels. These are on a second bus, which counts in steps of four. */
const GYBusNumbers: readonly number[] = RUNS.flatMap((start) => Array.from({ length: 16 }, (_, i) => start + 4 * i));

/** Device number to bus address; the first 16 devices are on the keypad bus, where the two are the same. */
const GYMap: Readonly<Record<number, number>> = Object.fromEntries([
  ...Array.from({ length: FIRST - 1 }, (_, i) => [i + 1, i + 1]),
  ...GYBusNumbers.map((address, i) => [FIRST + i, address]),
]) as Record<number, number>;

export const GYBusService = {
  GYBusNumbers,
  GYMap,

  /** The number of devices that the panel can have, depending on its two door add-ons. */
  getNumDevices: (addOnA?: unknown, addOnB?: unknown): number =>
    16 + (addOnA === true ? 32 : 0) + (addOnB === true ? 32 : 0),

  /** The bus address of a device number. Other numbers are returned unchanged. */
  getHyNum: <T>(number: T): T | number => (Number(number) >= FIRST ? (GYMap[Number(number)] ?? number) : number),

  /** The device number of a bus address, by which schedules and profiles know a door. */
  getGyNum(address: unknown): number {
    const place = GYBusNumbers.indexOf(Number(address));
    return place < 0 ? Number(address) : FIRST + place;
  },
};
