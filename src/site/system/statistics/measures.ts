import { byName, isPanelFullyDefined, runsOnDirectCurrent } from '@/common/config/panel-models';
import { PROPS } from '@/common/config/props';
import type { DailyChart } from '@/common/statistics/daily';

/** The panel that has sent the values. Their limits depend on its model and its carrier. */
export interface Source {
  hardware_model: string | null;
  /** The carrier of its SIM, if that is known. */
  carrier?: string | null;
}

/** Values at or beyond these limits need attention. */
interface Limits {
  low?: number;
  high?: number;
}

interface Scale {
  from: number;
  to: number;
  step: number;
}

export const UNITS = {
  jsonSignalData: { short: 'dBm', long: 'dBm' },
  jsonRetryData: { short: '', long: 'Retries' },
  jsonHardwareData: { short: 'V', long: 'Volts' },
} satisfies Record<DailyChart['map'], object>;

/** Panels that run on direct current have a small battery. */
const hasSmallBattery = byName(runsOnDirectCurrent, 'i');
const hasLargeBattery = byName((model) => isPanelFullyDefined(model) && !runsOnDirectCurrent(model), 'i');
export const isSmall = ({ hardware_model }: Source): boolean => hasSmallBattery(hardware_model);

const LOW_VOLTS = {
  small: { ACVoltage: 10, BatteryVoltage: 3.7 },
  large: { ACVoltage: 14, BatteryVoltage: 12 },
};
function lowVolts(key: DailyChart['key'], source: Source): number | undefined {
  if (key !== 'ACVoltage' && key !== 'BatteryVoltage') return undefined;
  if (isSmall(source)) return LOW_VOLTS.small[key];
  return hasLargeBattery(source.hardware_model) ? LOW_VOLTS.large[key] : undefined;
}

const MANY_RETRIES = 5;

function signalThreshold(carrier: string | null | undefined): number {
  if (carrier === 'Verizon') return PROPS.signalThresholdVerizon;
  return carrier === 'AT&T' || carrier === 'ATT' ? PROPS.signalThresholdATT : NaN;
}

/** Without a known SIM the signal is judged like Verizon's, because cellular may be the panel's second path. */
export function limitsOf({ map, key }: DailyChart, source: Source): Limits {
  if (map === 'jsonRetryData') return { high: MANY_RETRIES };
  if (map === 'jsonHardwareData') return { low: lowVolts(key, source) };
  return { low: signalThreshold(source.carrier || 'Verizon') - 1 };
}

export const isBeyond = ({ low = -Infinity, high = Infinity }: Limits, value: number): boolean =>
  value <= low || value >= high;

/** Whether the newest value needs attention. A signal is marked one step before it counts as weak. */
export function needsAttention(chart: DailyChart, source: Source, newest: number): boolean {
  if (chart.map === 'jsonSignalData') return newest <= signalThreshold(source.carrier);
  return isBeyond(limitsOf(chart, source), newest);
}

/** The range of the large chart. A line needn't begin at 0, and so can show more detail. */
export function scaleOf({ map, key }: DailyChart, source: Source, kind: 'bars' | 'line'): Scale {
  if (map === 'jsonSignalData') return { from: -120, to: -50, step: 10 };
  if (map === 'jsonRetryData') return { from: 0, to: 10, step: 2 };
  if (key === 'BatteryVoltage' && isSmall(source)) return { from: 0, to: 6, step: 1 };
  return { from: kind === 'line' ? 8 : 0, to: key === 'ACVoltage' ? 26 : 16, step: 2 };
}
