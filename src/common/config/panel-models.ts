interface Row {
  /** Models of one line have nearly everything in common. */
  readonly line: 'ZQ' | 'ZN' | 'early' | 'Skyvane' | 'simple' | 'cameras' | 'retired' | 'rare';
  /** The cloud's `hardware_family`. Models of one family are programmed alike. */
  readonly family?: 'ZQ580' | 'ZN20' | 'ZQ520' | 'ZP70' | 'Video Only';
}

/** All panel models. What a model is and can do follows from its line, or is said below with the model's name. */
export const PANEL_MODELS = {
  // Large panels, whose users have profiles
  ZQ180: { line: 'ZQ', family: 'ZQ580' },
  ZQ380: { line: 'ZQ', family: 'ZQ580' },
  ZQ580: { line: 'ZQ', family: 'ZQ580' },

  // Small panels, whose users have levels
  ZN20: { line: 'ZN', family: 'ZN20' },
  ZN40: { line: 'ZN', family: 'ZN20' },
  ZNLP: { line: 'ZN', family: 'ZN20' },
  ZNL: { line: 'early', family: 'ZN20' },
  ZNLN: { line: 'early' },
  ZNLW: { line: 'early' },

  // Communicators, which report for a panel of another maker
  SkyvaneV: { line: 'Skyvane', family: 'ZN20' },
  NetvaneV: { line: 'Skyvane', family: 'ZN20' },
  Twinvane: { line: 'Skyvane', family: 'ZN20' },
  MicroSkyvane: { line: 'simple', family: 'ZN20' },
  NetvaneQ: { line: 'simple', family: 'ZN20' },

  // Cameras without a panel
  'Video Only': { line: 'cameras', family: 'Video Only' },

  // In service, but hardly worked on
  ZNLC: { line: 'retired' },
  ZQ120: { line: 'retired', family: 'ZQ520' },
  ZQ520: { line: 'retired', family: 'ZQ520' },
  ZP70D: { line: 'retired', family: 'ZP70' },

  // Names that appear in some records only
  ZN20L: { line: 'rare' },
  ZN40L: { line: 'rare' },
  ZNLplus: { line: 'rare' },
  ZNLtouch: { line: 'rare' },
  'ZNLN-WIFI': { line: 'rare' },
  SkyvaneVZ: { line: 'rare' },
  PLKT: { line: 'rare' },
} as const satisfies Record<string, Row>;

export type PanelModel = keyof typeof PANEL_MODELS;
/** The models of these lines. As the key of a `Record`, it makes the compiler ask for an entry for each of them. */
export type ModelOf<Line extends Row['line']> = {
  [M in PanelModel]: (typeof PANEL_MODELS)[M]['line'] extends Line ? M : never;
}[PanelModel];
/** Values for some models. */
export type ByModel<T> = { readonly [M in PanelModel]?: T };
type Model = string | null | undefined;

export const modelsThat = (fits: (model: PanelModel) => boolean): PanelModel[] =>
  (Object.keys(PANEL_MODELS) as PanelModel[]).filter(fits);

/** A function that tells whether a model is one of these, or belongs to one of these lines. */
function is(...ones: readonly (Row['line'] | PanelModel)[]) {
  const models: readonly string[] = modelsThat((one) => ones.includes(one) || ones.includes(PANEL_MODELS[one].line));
  return (model: Model): boolean => models.includes(model ?? '');
}

/** Like `is`, but also for longer names that contain the model's name: "ZNLN-WIFI" counts as ZNLN. */
export function byName(fits: (model: PanelModel) => boolean, flags?: 'i') {
  const names = new RegExp(modelsThat(fits).join('|'), flags);
  return (model: Model): boolean => names.test(model ?? '');
}

// Families

/** An empty text if the model belongs to no family. */
export const getHardwareFamilyFromHardwareModel = (model: Model): string =>
  Object.hasOwn(PANEL_MODELS, model ?? '') ? ((PANEL_MODELS[model as PanelModel] as Row).family ?? '') : '';

interface OfFamily {
  readonly hardware_family?: string | null;
}
/** By the family that the cloud sends. Communicators count as small panels. */
export const isLargePanel = (panel?: OfFamily): boolean => panel?.hardware_family === 'ZQ580';
export const isSmallPanel = (panel?: OfFamily): boolean => panel?.hardware_family === 'ZN20';

// What they are

export const isZQ580Family = is('ZQ');
export const isZNFamily = is('ZN');
export const isZNLPlus = is('ZNLP');
/** The edition of the ZNLP that records tell apart by `hardware_model_name`. */
export const isZNLTouch = is('ZNLtouch');
/** Can be connected to the keypad bus of another maker's panel, which has devices and outputs of its own. */
export const isSkyvane = is('Skyvane');
export const isSkyvaneFamily = is('Skyvane', 'MicroSkyvane');
export const isZNorSkyvane = is('ZN', 'Skyvane', 'MicroSkyvane');
export const isCommunicator = is('Skyvane', 'simple');
export const isVideoOnly = is('cameras');
/** Also true for "ZNLplus" and "ZNLN-WIFI". */
export const isZNL = byName(is('ZNL'));
export const isPelkit = is('PLKT');
/** The "ZQ Series (120/520)", which many functions of the cloud do not support. */
export const isOldZQ = is('ZQ520');
export const isLargestZQ = is('ZQ580');
/** To be asked with `programming_type`, which is the same for the whole line. */
export const isProgrammedAsZQ = is('ZQ580');

// How they are worked on

/** Whether the technicians' app supports the model. */
export const isHardwareModelSupported = is('ZQ', 'ZN', 'early', 'Skyvane', 'simple', 'cameras', 'ZNLplus', 'ZNLtouch');
/** The definition service knows all of the model's programming. */
export const isPanelFullyDefined = is('ZQ', 'ZN', 'Skyvane');
export const hasFastProgramming = is('ZNL', 'ZNLP', 'Skyvane', 'simple');
export const hasZNSchedules = is('ZN', 'early', 'Skyvane', 'simple');
export const isProgrammable = is('ZQ', 'ZN', 'early', 'Skyvane', 'simple');
/** The firmware can be chosen before the panel has ever connected. */
export const isPreProgrammable = is('ZN', 'ZQ180', 'ZQ580');
/** Connects by itself, so it is never programmed before its first connection. */
export const isAlwaysOnline = is('ZNL', 'ZQ520', 'NetvaneQ', 'MicroSkyvane');
/** Its firmware can be updated remotely from any version. */
export const isAlwaysUpdatable = byName(is('ZNLP', 'NetvaneV', 'NetvaneQ'));
/** Serial number, account number and rate plan are given by its SIM. */
export const isSetUpBySim = is('MicroSkyvane');
/** The dealer gets a rebate if it replaces another maker's communicator. */
export const earnsRebate = is('SkyvaneV', 'Twinvane');

// What they have

/** Has only one area with its zones: no outputs, no arming schedules, no reports of activity. */
export const hasZonesOnly = is('MicroSkyvane');
/** No arming mode has fixed areas of its own. */
export const lacksDefaultAreas = is('Skyvane', 'NetvaneQ');
/** The ZNLP with newer firmware only. */
export const knowsOutputSchedules = is('ZN40', 'ZNLP');
/** On the keypad bus of another maker's panel a user can't be limited to arming or to a time. */
export const lacksLimitsOnBus = is('SkyvaneV', 'NetvaneV');
/** Its built-in wireless receiver can be switched off. */
export const hasWirelessSwitch = is('ZN40');
/** Z-Wave sensors become zones. */
export const hasZWaveZones = is('NetvaneQ');
/** Can report over several kinds of connection. The programming says which one it uses. */
export const hasSeveralConnectionTypes = is('Twinvane', 'NetvaneQ');
export const lacksAppKey = is('ZNL');
export const runsOnDirectCurrent = is('early', 'ZNLP', 'Skyvane', 'NetvaneQ');
