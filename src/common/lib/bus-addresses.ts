const FIRST = 17;
const RUNS = [501, 601, 701, 801, 901];

/** The devices 17 to 96 of the larger panels sit on a second bus, which counts in steps of four. */
const GYBusNumbers: readonly number[] = RUNS.flatMap((start) => Array.from({ length: 16 }, (_, i) => start + 4 * i));

/** Device number to bus address; the first 16 devices are on the keypad bus, where the two are the same. */
const GYMap: Readonly<Record<number, number>> = Object.fromEntries([
  ...Array.from({ length: FIRST - 1 }, (_, i) => [i + 1, i + 1]),
  ...GYBusNumbers.map((address, i) => [FIRST + i, address]),
]) as Record<number, number>;

export const GYBusService = {
  GYBusNumbers,
  GYMap,

  /** How many devices the panel takes, given its two door add-ons. */
  getNumDevices: (addOnA?: unknown, addOnB?: unknown): number =>
    16 + (addOnA === true ? 32 : 0) + (addOnB === true ? 32 : 0),

  /** The bus address of a device number; every number without one of its own comes back as it is. */
  getHyNum: <T>(number: T): T | number => (Number(number) >= FIRST ? (GYMap[Number(number)] ?? number) : number),
};
