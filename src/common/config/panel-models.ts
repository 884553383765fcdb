interface Row {
  /** Models of one line are alike in nearly everything. */
  readonly line: 'ZQ' | 'ZN' | 'early' | 'Skyvane' | 'simple' | 'cameras' | 'retired' | 'rare';
  /** Whose programming it shares: the cloud's `hardware_family`. */
  readonly family?: 'ZQ580' | 'ZN20' | 'ZQ520' | 'ZP70' | 'Video Only';
}

/** A new model gets its row here. What it is and can do follows from its line, or stands below with its name. */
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

  // Names that only some records tell
  ZN20L: { line: 'rare' },
  ZN40L: { line: 'rare' },
  ZNLplus: { line: 'rare' },
  ZNLtouch: { line: 'rare' },
  'ZNLN-WIFI': { line: 'rare' },
  SkyvaneVZ: { line: 'rare' },
  PLKT: { line: 'rare' },
} as const satisfies Record<string, Row>;

export type PanelModel = keyof typeof PANEL_MODELS;
/** The models of some lines: what must be known of each of them. */
export type ModelOf<Line extends Row['line']> = {
  [M in PanelModel]: (typeof PANEL_MODELS)[M]['line'] extends Line ? M : never;
}[PanelModel];
/** What is known of some models. */
export type ByModel<T> = { readonly [M in PanelModel]?: T };
type Model = string | null | undefined;

export const modelsThat = (fits: (model: PanelModel) => boolean): PanelModel[] =>
  (Object.keys(PANEL_MODELS) as PanelModel[]).filter(fits);

/** Asks whether a model is one of these, or of one of these lines. */
function is(...ones: readonly (Row['line'] | PanelModel)[]) {
  const models: readonly string[] = modelsThat((one) => ones.includes(one) || ones.includes(PANEL_MODELS[one].line));
  return (model: Model): boolean => models.includes(model ?? '');
}

/** The same for longer names that hold the model's: "ZNLN-WIFI" as ZNLN. */
export function byName(fits: (model: PanelModel) => boolean, flags?: 'i') {
  const names = new RegExp(modelsThat(fits).join('|'), flags);
  return (model: Model): boolean => names.test(model ?? '');
}

// Families

/** The empty text for a model of none. */
export const getHardwareFamilyFromHardwareModel = (model: Model): string =>
  Object.hasOwn(PANEL_MODELS, model ?? '') ? ((PANEL_MODELS[model as PanelModel] as Row).family ?? '') : '';

interface OfFamily {
  readonly hardware_family?: string | null;
}
/** As the cloud tells it. Communicators count as small panels. */
export const isLargePanel = (panel?: OfFamily): boolean => panel?.hardware_family === 'ZQ580';
export const isSmallPanel = (panel?: OfFamily): boolean => panel?.hardware_family === 'ZN20';

// What they are

export const isZQ580Family = is('ZQ');
export const isZNFamily = is('ZN');
export const isZNLPlus = is('ZNLP');
/** The edition of the ZNLP that records tell apart by `hardware_model_name`. */
export const isZNLTouch = is('ZNLtouch');
/** May sit on the keypad bus of another maker's panel, which has devices and outputs of its own. */
export const isSkyvane = is('Skyvane');
export const isSkyvaneFamily = is('Skyvane', 'MicroSkyvane');
export const isZNorSkyvane = is('ZN', 'Skyvane', 'MicroSkyvane');
export const isCommunicator = is('Skyvane', 'simple');
export const isVideoOnly = is('cameras');
/** A "ZNLplus" and a "ZNLN-WIFI", too. */
export const isZNL = byName(is('ZNL'));
export const isPelkit = is('PLKT');
/** The "ZQ Series (120/520)". Much of what the cloud offers is not for it. */
export const isOldZQ = is('ZQ520');
export const isLargestZQ = is('ZQ580');
/** Asked by `programming_type`, which is the same for the whole line. */
export const isProgrammedAsZQ = is('ZQ580');

// How they are worked on

/** By the technicians' app. */
export const isHardwareModelSupported = is('ZQ', 'ZN', 'early', 'Skyvane', 'simple', 'cameras', 'ZNLplus', 'ZNLtouch');
/** The definition service knows everything that it can be programmed with. */
export const isPanelFullyDefined = is('ZQ', 'ZN', 'Skyvane');
export const hasFastProgramming = is('ZNL', 'ZNLP', 'Skyvane', 'simple');
export const hasZNSchedules = is('ZN', 'early', 'Skyvane', 'simple');
export const isProgrammable = is('ZQ', 'ZN', 'early', 'Skyvane', 'simple');
/** Its firmware can be chosen before it has ever connected. */
export const isPreProgrammable = is('ZN', 'ZQ180', 'ZQ580');
/** Connects by itself: it is never programmed beforehand. */
export const isAlwaysOnline = is('ZNL', 'ZQ520', 'NetvaneQ', 'MicroSkyvane');
/** Takes firmware from afar, whatever it runs now. */
export const isAlwaysUpdatable = byName(is('ZNLP', 'NetvaneV', 'NetvaneQ'));
/** Its SIM gives it its serial and account number, and has plans that nobody chooses. */
export const isSetUpBySim = is('MicroSkyvane');
/** The dealer has a rebate where it takes the place of another maker's communicator. */
export const earnsRebate = is('SkyvaneV', 'Twinvane');

// What they have

/** An area and its zones are all that it has: no outputs, no arming schedules, no reports of activity. */
export const hasZonesOnly = is('MicroSkyvane');
/** No way of arming brings areas of its own. */
export const lacksDefaultAreas = is('Skyvane', 'NetvaneQ');
/** The ZNLP with newer firmware only. */
export const knowsOutputSchedules = is('ZN40', 'ZNLP');
/** On the keypad bus of another maker's panel a user can't be limited to arming or to a time. */
export const lacksLimitsOnBus = is('SkyvaneV', 'NetvaneV');
/** Its built-in wireless receiver can be switched off. */
export const hasWirelessSwitch = is('ZN40');
/** Z-Wave sensors become zones. */
export const hasZWaveZones = is('NetvaneQ');
/** Its programming says by which way it reports; the others have one. */
export const hasSeveralWays = is('Twinvane', 'NetvaneQ');
export const lacksAppKey = is('ZNL');
export const runsOnDirectCurrent = is('early', 'ZNLP', 'Skyvane', 'NetvaneQ');
