import { type ByModel, isVideoOnly } from '@/common/config/panel-models';
/** A line of firmware, which decides what can be programmed and how a system is saved. */
interface ProgrammingType {
  /** Recognises the type by the name of the model. Without it, the type can only be chosen by the user. */
  readonly sign?: RegExp;
  /** The model that is saved for a panel that has not reported its own. By default the chosen one. */
  readonly model?: string;
  /** The oldest firmware that such a panel can have. */
  readonly oldest?: number;
}

/** The first type with a matching `sign` applies. */
const TYPES = {
  ZNLP: { sign: /ZNLP/, model: 'ZNLP', oldest: 124 },
  ZNL: { sign: /ZNL/, model: 'ZNL' },
  ZN20: { sign: /ZN20/, oldest: 113 },
  ZN40: { sign: /ZN40/, oldest: 113 },
  ZQ580: { sign: /ZQ[135]80/, oldest: 113 },
  ZQ520: { sign: /ZQ[135]20/, model: 'ZQ520' },
  Twinvane: { sign: /TWINVANE/, model: 'Twinvane', oldest: 183 },
  MicroSkyvane: { sign: /MICROSKY/, model: 'MicroSkyvane', oldest: 172 },
  SkyvaneV: { sign: /SKYVANEV/, model: 'SkyvaneV', oldest: 116 },
  NetvaneV: { sign: /NETVANEV/, model: 'NetvaneV', oldest: 123 },
  NetvaneQ: { sign: /NETVANEQ/, model: 'NetvaneQ', oldest: 172 },
  ZQ180: { oldest: 113 },
  'Video Only': { model: 'Video Only' },
} as const satisfies ByModel<ProgrammingType>;

export const programmingType = (name: string): ProgrammingType | undefined =>
  Object.hasOwn(TYPES, name) ? TYPES[name as keyof typeof TYPES] : undefined;

interface Told {
  readonly name?: string | null;
  readonly hardware_model?: string | null;
  readonly arming_system?: string | null;
}

/** The type of a panel, by the model that it has reported, or else by the name that it got with the last save. */
export function programmingTypeOf({ name, hardware_model, arming_system }: Told): string {
  const isReported = (hardware_model ?? undefined) !== undefined && (arming_system ?? undefined) !== undefined;
  if (!isReported && !name && isVideoOnly(hardware_model)) return hardware_model!;
  const told = (isReported ? hardware_model : name) ?? '';
  const text = told.toUpperCase().slice(0, 8);
  const found = Object.entries<ProgrammingType>(TYPES).find(([, { sign }]) => sign?.test(text));
  return found?.[0] ?? 'ZN40';
}
