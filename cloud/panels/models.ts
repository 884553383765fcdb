import { type ByModel, isSkyvane, isZNLPlus } from '@/common/config/panel-models';

/** ZQ: large panels. ZN: small panels. Com: communicators, which report for a panel of another maker. */
export type Family = 'ZQ' | 'ZN' | 'Com';

/** The numbers that a model has of everything: single numbers and ranges, joined by commas. */
interface Model {
  readonly family: Family;
  readonly zones: string;
  readonly outputs?: string;
  /** Outputs up to this number are wired. */
  readonly wiredOutputs: number;
  /** The first and the last wireless output. */
  readonly wirelessOutputs?: readonly [number, number];
  readonly keyfobs?: string;
  /** Devices on the keypad bus. */
  readonly devices?: string;
  /** How many areas it has when it arms by areas. */
  readonly areas: number;
  readonly users: number;
}

const SMALL_OUTPUTS = '31-34, 41-44';
const TOUCH_OUTPUTS = '51-54, 61-64';

const large = {
  family: 'ZQ',
  outputs: '1-6, 450-474, 480-999',
  wiredOutputs: 6,
  wirelessOutputs: [450, 499],
  keyfobs: '1-50',
  users: 9999,
} as const;
const small = {
  family: 'ZN',
  outputs: `1-4, ${SMALL_OUTPUTS}`,
  wiredOutputs: 4,
  wirelessOutputs: [31, 44],
  keyfobs: SMALL_OUTPUTS,
  devices: '1-8',
  areas: 6,
} as const;
const wirelessOnly = { ...small, outputs: SMALL_OUTPUTS, wiredOutputs: 0, zones: '1-64', users: 30 } as const;
const communicator = {
  family: 'Com',
  zones: '1-4',
  outputs: '1-2',
  wiredOutputs: 2,
  keyfobs: SMALL_OUTPUTS,
  areas: 6,
  users: 20,
} as const;

export const MODELS = {
  ZQ580: { ...large, zones: '1-199, 500-999', devices: '1-16', areas: 32 },
  ZQ380: { ...large, zones: '1-199, 500-799', devices: '1-16', areas: 16 },
  ZQ180: { ...large, zones: '1-99, 500-599', devices: '1-8', areas: 8 },
  ZN40: { ...small, zones: '1-99', users: 99 },
  ZN20: { ...small, zones: '1-64', users: 30 },
  ZNLP: {
    ...wirelessOnly,
    zones: '1-99',
    outputs: TOUCH_OUTPUTS,
    wirelessOutputs: [51, 64],
    keyfobs: TOUCH_OUTPUTS,
    users: 99,
  },
  ZNL: wirelessOnly,
  ZNLN: wirelessOnly,
  ZNLW: wirelessOnly,
  ZNLC: wirelessOnly,
  SkyvaneV: communicator,
  NetvaneV: communicator,
  Twinvane: communicator,
  NetvaneQ: {
    ...communicator,
    zones: '1-4, 21-44',
    outputs: `1-2, ${SMALL_OUTPUTS}`,
    wirelessOutputs: [31, 44],
  },
  MicroSkyvane: { family: 'Com', zones: '1-4', wiredOutputs: 0, areas: 1, users: 30 },
} as const satisfies ByModel<Model>;
export type ModelName = keyof typeof MODELS;

/** From this version on firmware is international: the same features, numbered 500 later. */
export const INTERNATIONAL = 600;

/** A model with a firmware version: all that decides what a panel's programming holds. */
export interface Kind extends Model {
  readonly model: ModelName;
  readonly version: number;
  readonly international: boolean;
  /** Whether a feature that came with this domestic version is there. */
  since(version: number): boolean;
  is(...models: ModelName[]): boolean;
}

/** Nothing for what has no programming, such as a system of cameras only. */
export function kindOf(hardwareModel: string, softwareVersion: string | number): Kind | undefined {
  const name = hardwareModel.toUpperCase();
  const model = (Object.keys(MODELS) as ModelName[]).find((one) => one.toUpperCase() === name);
  const version = parseInt(String(softwareVersion), 10);
  if (!model || Number.isNaN(version)) return undefined;
  const international = version >= INTERNATIONAL;
  return {
    ...MODELS[model],
    model,
    version,
    international,
    since: (first) => version >= (international ? first + 500 : first),
    is: (...models) => models.includes(model),
  };
}

/** Panels of these models have wired zones; on the others every zone is wireless. */
export const hasWiredZones = ({ model, version, wiredOutputs }: Kind): boolean =>
  wiredOutputs > 0 || (isZNLPlus(model) && version >= 183);

/** May sit on the keypad bus of another maker's panel, whose zones it then reports. */
export const mayJoinKeypadBus = (kind: Kind): boolean => isSkyvane(kind.model);

/** Outside the large panels these numbers belong to one zone, output or key fob only. */
export const sharedNumbers = ({ family, model }: Kind): string =>
  family === 'ZQ' ? '' : isZNLPlus(model) ? TOUCH_OUTPUTS : SMALL_OUTPUTS;

/** The addresses of the door bus, in the order of their door numbers, which begin at 17. */
export const BUS_ADDRESSES: readonly number[] = [500, 600, 700, 800, 900].flatMap((bus) =>
  Array.from({ length: 16 }, (_, place) => bus + 1 + 4 * place),
);
const FIRST_BUS_DOOR = 17;

/** The door number of a device: its own on the keypad bus, one from 17 on for an address of the door bus. */
export function doorNumber(number: unknown): number {
  const place = BUS_ADDRESSES.indexOf(Number(number));
  return place < 0 ? Number(number) : FIRST_BUS_DOOR + place;
}

/** The number of the device behind a door number or an address. */
export const deviceNumber = (id: unknown): number => BUS_ADDRESSES[Number(id) - FIRST_BUS_DOOR] ?? Number(id);
