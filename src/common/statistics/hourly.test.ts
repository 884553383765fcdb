import { HOUR } from '@/common/lib/time-spans';
import type { HourlySignalRow } from '@/common/api/report-rows';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { daysOf, hoursOf, isUpToDate } from './hourly';

const row = (at: number | string, hour = new Date(at).getUTCHours()): HourlySignalRow => ({
  reported_at: new Date(at).toISOString(),
  hour,
  current_cell_signal: 60 + hour,
  cell_tower_id: 'T',
});
/** A row an hour, the newest first, as the cloud sends them. */
const rowsUntil = (newest: string, count: number) =>
  Array.from({ length: count }, (_, ago) => row(Date.parse(newest) - ago * HOUR));

/** What a clock here shows. */
const shown = (time: number | Date) => {
  const at = new Date(time);
  return `${at.getMonth() + 1}/${at.getDate()} ${at.getHours()}:${String(at.getMinutes()).padStart(2, '0')}`;
};

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

describe.each([
  ['America/Chicago', 6],
  ['America/St_Johns', 3.5],
  ['Europe/Berlin', -1],
])('seen from %s', (zone, hoursWest) => {
  beforeEach(() => {
    vi.stubEnv('TZ', zone);
    if (new Date(2026, 0, 1).getTimezoneOffset() !== 60 * hoursWest)
      throw new Error(`The clock here is not set to ${zone}.`);
  });

  test.each([
    ['2026-03-01T02:20:00Z', '3/1 2:20', '2/28 2:20'],
    ['2026-03-08T17:20:00Z', '3/8 17:20', '3/7 17:20'], // clocks have gone forward in America
    ['2026-03-29T23:20:00Z', '3/29 23:20', '3/28 23:20'], // and in Europe
    ['2026-11-01T05:20:00Z', '11/1 5:20', '10/31 5:20'], // and back in America
  ])('the day that ends at %s reads as in UTC', (newest, currentDate, dayBefore) => {
    const days = daysOf(rowsUntil(newest, 48));
    expect([shown(days[0].currentDate), shown(days[0].dayBefore)]).toEqual([currentDate, dayBefore]);
    const [date] = dayBefore.split(' ');
    expect(days[1].signal.map(([time, signal]) => [shown(time), signal])).toEqual(
      Array.from({ length: 24 }, (_, hour) => [`${date} ${hour}:20`, -60 - hour]),
    );
  });

  test.each(['2026-03-01T00:10:00Z', '2026-03-01T04:30:00Z', '2026-03-01T23:30:00Z'])(
    'hours end a day later, at %s',
    (now) => {
      vi.setSystemTime(now);
      const newest = (hoursAgo: number) => hoursOf([row(Date.parse(now) - hoursAgo * HOUR)]);
      expect([0.5, 23, 25].map((hoursAgo) => isUpToDate(newest(hoursAgo)))).toEqual([true, true, false]);
      expect(isUpToDate([])).toBe(false);
    },
  );

  test('a panel that reports a whole day at once has measured the later hours on the day before', () => {
    const rows = Array.from({ length: 24 }, (_, hour) => row('2026-03-01T16:39:34Z', hour));
    const newestFirst = hoursOf(rows).map(([time]) => shown(time));
    expect(newestFirst).toEqual([
      ...Array.from({ length: 17 }, (_, ago) => `3/1 ${16 - ago}:39`),
      ...Array.from({ length: 7 }, (_, ago) => `2/28 ${23 - ago}:39`),
    ]);
  });
});

test('days a week apart stay two', () => {
  const days = daysOf([...rowsUntil('2026-03-10T12:00:00Z', 2), ...rowsUntil('2026-03-03T12:00:00Z', 3)]);
  expect(days.map(({ signal }) => signal.length)).toEqual([2, 3]);
  expect(daysOf([])).toEqual([]);
});
