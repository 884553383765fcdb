import { DAY } from '@/common/lib/time-spans';
import type { HourlySignalRow } from '@/common/api/report-rows';
import { dateTimeForceUTC } from '@/common/lib/dates';

/** The signal of an hour. The local time of `time` equals the hour in UTC. Bars begin at `base`. */
export type HourlyPoint = [time: number, signal: number, base: '-150', cell_tower_id: string | null, hour: number];

/** The hours of a day in UTC, like all times on these screens. `currentDate` is unique. */
export interface HourlyDay {
  /** The time when the last hour was reported. */
  currentDate: Date;
  /** 24 hours earlier. */
  dayBefore: Date;
  /** Oldest first. */
  signal: HourlyPoint[];
}

/** The time of the hour. A panel may report the hours of a whole day at once. */
function hourOf({ reported_at, hour }: HourlySignalRow): number {
  const at = new Date(reported_at);
  return at.setUTCHours(hour > at.getUTCHours() ? hour - 24 : hour, at.getUTCMinutes(), 0, 0);
}

const toPoint = (row: HourlySignalRow): HourlyPoint => [
  dateTimeForceUTC(hourOf(row)).getTime(),
  -row.current_cell_signal,
  '-150',
  row.cell_tower_id,
  row.hour,
];

const newestFirst = (rows: readonly HourlySignalRow[]) => rows.toSorted((one, other) => hourOf(other) - hourOf(one));

/** Newest first. */
export const hoursOf = (rows: readonly HourlySignalRow[]): HourlyPoint[] => newestFirst(rows).map(toPoint);

/**
 * Whether the latest point, which is the first one, is not older than a day. Its time is in UTC, so the current time
 * must be, too.
 */
export const isUpToDate = ([newest]: readonly HourlyPoint[]): boolean =>
  newest !== undefined && dateTimeForceUTC(Date.now()).getTime() - newest[0] < DAY;

/** Newest day first. */
export function daysOf(rows: readonly HourlySignalRow[]): HourlyDay[] {
  const days = new Map<number, HourlyDay>();
  for (const row of newestFirst(rows)) {
    const at = hourOf(row);
    const date = Math.floor(at / DAY);
    const day = days.get(date) ?? {
      currentDate: dateTimeForceUTC(at),
      dayBefore: dateTimeForceUTC(at - DAY),
      signal: [],
    };
    day.signal.unshift(toPoint(row));
    days.set(date, day);
  }
  return [...days.values()];
}
