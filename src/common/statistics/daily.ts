import type { PanelStatistic, StatisticValues } from '@/common/api/statistics';
import { dateTimeForceUTC } from '@/common/lib/dates';

/** When, as an HTTP date that reads on a clock here as the report's does in UTC, and the value. */
export type DailyPoint = [time: string, value: number];

export type SeriesKey =
  | 'CurrentSignal'
  | 'WorstSignal'
  | 'BestSignal'
  | 'RetriesCellular'
  | 'RetriesNetwork'
  | 'ACVoltage'
  | 'BatteryVoltage';
/** Only what the panel has reported at least once. */
export type Series = Partial<Record<SeriesKey, DailyPoint[]>>;

export interface DailyChart {
  /** Where a screen holds the series. */
  readonly map: 'jsonSignalData' | 'jsonRetryData' | 'jsonHardwareData';
  readonly key: SeriesKey;
  readonly title: string;
  readonly widget: string;
  /** Nothing for what was not reported. */
  readonly read: (report: StatisticValues) => number | undefined;
}

// A panel says by 0, too, that it did not measure this.
export const dBm = (signal: number | null): number | undefined => (signal ? -signal : undefined);
export const volts = (tenths: number | null): number | undefined => (tenths ? tenths / 10 : undefined);

/** Every full report has an input voltage. Retries that it lacks were none. */
const isFull = (report: StatisticValues) => !!report.ac_voltage;
/** It also speaks for the cellular path, which not every panel has. */
export const isFullWithSignal = (report: StatisticValues): boolean =>
  isFull(report) && !!(report.current_cell_signal || report.strongest_cell_signal || report.weakest_cell_signal);

export const networkRetries = (report: StatisticValues): number | undefined =>
  report.network_retries ?? (isFull(report) ? 0 : undefined);
const cellRetries = (report: StatisticValues) => report.cell_retries ?? (isFullWithSignal(report) ? 0 : undefined);

/** The first that has points is shown first. */
export const DAILY_CHARTS: readonly DailyChart[] = [
  {
    map: 'jsonSignalData',
    key: 'CurrentSignal',
    title: 'Current Signal (dBm)',
    widget: 'widget1',
    read: (report) => dBm(report.current_cell_signal),
  },
  {
    map: 'jsonSignalData',
    key: 'WorstSignal',
    title: 'Worst Signal (dBm)',
    widget: 'widget2',
    read: (report) => dBm(report.weakest_cell_signal),
  },
  {
    map: 'jsonSignalData',
    key: 'BestSignal',
    title: 'Best Signal (dBm)',
    widget: 'widget3',
    read: (report) => dBm(report.strongest_cell_signal),
  },
  {
    map: 'jsonRetryData',
    key: 'RetriesCellular',
    title: 'Retries-Cellular',
    widget: 'widget4',
    read: cellRetries,
  },
  {
    map: 'jsonRetryData',
    key: 'RetriesNetwork',
    title: 'Retries-Network',
    widget: 'widget5',
    read: networkRetries,
  },
  {
    map: 'jsonHardwareData',
    key: 'ACVoltage',
    title: 'AC Voltage',
    widget: 'widget6',
    read: (report) => volts(report.ac_voltage),
  },
  {
    map: 'jsonHardwareData',
    key: 'BatteryVoltage',
    title: 'Battery Voltage',
    widget: 'widget7',
    read: (report) => volts(report.dc_voltage),
  },
];

export const isEmpty = (report: StatisticValues): boolean => !DAILY_CHARTS.some(({ read }) => read(report));

export const pointsOf = ({ read }: DailyChart, reports: readonly PanelStatistic[]): DailyPoint[] =>
  reports.flatMap((report) => {
    const value = read(report);
    return value === undefined ? [] : [[dateTimeForceUTC(new Date(report.reported_at)).toUTCString(), value]];
  });
