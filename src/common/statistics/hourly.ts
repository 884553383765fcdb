import type { HourlySignalRow } from '@/common/api/report-rows';
import { dateTimeForceUTC } from '@/common/lib/dates';

/** The signal of an hour. The time reads on a clock here as the hour was in UTC; a bar begins at the base. */
export type HourlyPoint = [time: number, signal: number, base: '-150', cell_tower_id: string | null, hour: number];

/**
 * The hours of a day of UTC, as all times on these screens are. No two days end on one date here, so each is found by
 * its `currentDate`, the oldest too.
 */
export interface HourlyDay {
  /** When its last hour was reported. */
  currentDate: Date;
  /** 24 hours earlier. */
  dayBefore: Date;
  /** Oldest first. */
  signal: HourlyPoint[];
}

const DAY = 86_400_000;

/** When the hour was. A panel may report hours of up to a day back at once. */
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

/** The newest comes first, and is not older than a day. Its time is that of UTC, so now is taken likewise. */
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
