import { type ByModel, isSkyvane, isZNLPlus } from '@/common/config/panel-models';

/** ZQ: large panels. ZN: small panels. Com: communicators, which report for a panel of another maker. */
export type Family = 'ZQ' | 'ZN' | 'Com';

/** The numbers that items of a model can have: single numbers and ranges, separated by commas. */
interface Model {
  readonly family: Family;
  readonly zones: string;
  readonly outputs?: string;
  /** Outputs up to this number are wired. */
  readonly wiredOutputs: number;
  /** The first and the last wireless output. */
  readonly wirelessOutputs?: readonly [number, number];
  readonly keyfobs?: string;
  /** The numbers of devices on the keypad bus. */
  readonly devices?: string;
  /** The number of areas, if it arms by areas. */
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

/**
 * International firmware begins with this version. It has the same features as the domestic one, with numbers that are
 * 500 higher.
 */
export const INTERNATIONAL = 600;

/** A model with a firmware version. Together they decide what can be programmed. */
export interface Kind extends Model {
  readonly model: ModelName;
  readonly version: number;
  readonly international: boolean;
  /** Whether the firmware has a feature that came with this domestic version. */
  since(version: number): boolean;
  is(...models: ModelName[]): boolean;
}

/** Undefined for models without programming, like systems with cameras only. */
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

/** Whether it can be connected to the keypad bus of another maker's panel, to report for it. */
export const mayJoinKeypadBus = (kind: Kind): boolean => isSkyvane(kind.model);

/** Numbers that can be used by only one zone, output or key fob. Large panels have none of these. */
export const sharedNumbers = ({ family, model }: Kind): string =>
  family === 'ZQ' ? '' : isZNLPlus(model) ? TOUCH_OUTPUTS : SMALL_OUTPUTS;

/** The addresses of the door buses, in the order of their door numbers, which begin at 17. */
export const BUS_ADDRESSES: readonly number[] = [500, 600, 700, 800, 900].flatMap((bus) =>
  Array.from({ length: 16 }, (_, place) => bus + 1 + 4 * place),
);
const FIRST_BUS_DOOR = 17;

/** The door number of a device. It is the device's own number on the keypad bus, and 17 or higher on a door bus. */
export function doorNumber(number: unknown): number {
  const place = BUS_ADDRESSES.indexOf(Number(number));
  return place < 0 ? Number(number) : FIRST_BUS_DOOR + place;
}

/** The number of the device that has this door number or address. */
export const deviceNumber = (id: unknown): number => BUS_ADDRESSES[Number(id) - FIRST_BUS_DOOR] ?? Number(id);
