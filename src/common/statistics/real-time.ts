import type { RefreshedStatistic } from '@/common/api/statistics';
import { dBm, isFullWithSignal, networkRetries, volts } from './daily';
import { momentText } from './times';

/** The current values of a panel. Those that it has not reported are undefined, but retries may be 0. */
export interface RealTimeStats {
  /** In local time. */
  created_at?: string;
  /** Signals in dBm, which are negative. */
  current_cell_signal?: number;
  strongest_cell_signal?: number;
  weakest_cell_signal?: number;
  cell_retries?: number;
  network_retries?: number;
  /** Volts. */
  ac_voltage?: number;
  dc_voltage?: number;
  cell_roaming?: 'Yes' | 'No';
}

function roamingOf({ current_cell_signal, cell_roaming }: RefreshedStatistic): RealTimeStats['cell_roaming'] {
  if (!current_cell_signal) return undefined;
  const text = String(cell_roaming).toLowerCase();
  if (text.includes('false')) return 'No';
  return text.includes('true') ? 'Yes' : undefined;
}

export const realTimeStatsOf = (report: RefreshedStatistic): RealTimeStats => ({
  created_at: momentText(report.created_at),
  current_cell_signal: dBm(report.current_cell_signal),
  strongest_cell_signal: dBm(report.strongest_cell_signal),
  weakest_cell_signal: dBm(report.weakest_cell_signal),
  // A panel without a SIM may report 0 retries for its missing cellular path.
  cell_retries: report.cell_retries || (isFullWithSignal(report) ? 0 : undefined),
  network_retries: networkRetries(report),
  ac_voltage: volts(report.ac_voltage),
  dc_voltage: volts(report.dc_voltage),
  cell_roaming: roamingOf(report),
});
