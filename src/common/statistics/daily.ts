import type { PanelStatistic, StatisticValues } from '@/common/api/statistics';
import { dateTimeForceUTC } from '@/common/lib/dates';

/** The time and the value. The time is an HTTP date whose local time equals the report's time in UTC. */
export type DailyPoint = [time: string, value: number];

export type SeriesKey =
  | 'CurrentSignal'
  | 'WorstSignal'
  | 'BestSignal'
  | 'RetriesCellular'
  | 'RetriesNetwork'
  | 'ACVoltage'
  | 'BatteryVoltage';
/** Contains only values that the panel has reported at least once. */
export type Series = Partial<Record<SeriesKey, DailyPoint[]>>;

export interface DailyChart {
  /** The field of the screen that holds the series. */
  readonly map: 'jsonSignalData' | 'jsonRetryData' | 'jsonHardwareData';
  readonly key: SeriesKey;
  readonly title: string;
  readonly widget: string;
  /** Undefined if the value was not reported. */
  readonly read: (report: StatisticValues) => number | undefined;
}

// 0 also means that the panel has not measured the signal.
export const dBm = (signal: number | null): number | undefined => (signal ? -signal : undefined);
export const volts = (tenths: number | null): number | undefined => (tenths ? tenths / 10 : undefined);

/** Whether the report is complete, which can be seen by the input voltage. Missing retries then mean 0. */
const isFull = (report: StatisticValues) => !!report.ac_voltage;
/** Whether it also contains the cellular path, which not every panel has. */
export const isFullWithSignal = (report: StatisticValues): boolean =>
  isFull(report) && !!(report.current_cell_signal || report.strongest_cell_signal || report.weakest_cell_signal);

export const networkRetries = (report: StatisticValues): number | undefined =>
  report.network_retries ?? (isFull(report) ? 0 : undefined);
const cellRetries = (report: StatisticValues) => report.cell_retries ?? (isFullWithSignal(report) ? 0 : undefined);

/** The first chart with values is shown first. */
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
