/*
 * Checks that wall-clock times keep their digits on the way between UTC texts, local dates and
 * schedule fields. The main block repeats its cases in four time zones, by setting `TZ` before
 * each test and restoring it afterwards. Tests that depend on the current time set a fake clock.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import {
  dateTimeForceUTC,
  dateTimeMinutesBetween,
  dateTimeStringToISOString,
  getTimePlusDuration,
  parsePanelDate,
} from './dates';
import { nowInSchedule, ScheduleTimeFromUTC, UTCFromScheduleTime } from './schedule-times';

/** What a clock on the wall shows here. */
const shown = (date: Date) =>
  `${date.getFullYear()}-${date.getMonth() + 1}-${date.getDate()} ${date.getHours()}:${date.getMinutes()}`;

const home = process.env.TZ;
afterEach(() => {
  vi.useRealTimers();
  // Assigning undefined would store the text "undefined" in the environment, so the variable is
  // deleted.
  if (home === undefined) delete process.env.TZ;
  else process.env.TZ = home;
});

describe.each([
  ['America/Chicago', -6],
  ['America/St_Johns', -3.5],
  ['Europe/Berlin', 1],
  ['Asia/Hong_Kong', 8],
])('in %s', (zone, hours) => {
  beforeEach(() => {
    process.env.TZ = zone;
    // `getTimezoneOffset` counts minutes with the opposite sign, so Chicago at -6 hours gives 360.
    // Without this check, the cases could pass in the wrong zone and prove nothing.
    if (new Date(2026, 0, 1).getTimezoneOffset() !== -60 * hours)
      throw new Error(`The clock here is not set to ${zone}.`);
  });

  test.each([
    ['2026-01-31T23:30:00Z', '2026-1-31 23:30'],
    ['2026-03-08T04:30:00Z', '2026-3-8 4:30'], // clocks go forward in America
    ['2026-03-29T04:30:00Z', '2026-3-29 4:30'], // and in Europe
    ['2026-11-01T00:30:00Z', '2026-11-1 0:30'], // and back
  ])('%s is shown as %s', (utc, wall) => {
    expect(shown(dateTimeForceUTC(new Date(utc)))).toBe(wall);
  });

  // 12:05AM becomes hour 0 through `hour % 12`. 2:30 AM on 8 March 2026 is skipped by the clocks
  // in Chicago, but must survive. 30 February would roll over into March, so it counts as invalid.
  test.each([
    ['12/15/14', '2014-12-15T00:00:00.000Z'],
    ['01/01/2001 8:05 PM', '2001-01-01T20:05:00.000Z'],
    ['01/01/2001 12:05AM', '2001-01-01T00:05:00.000Z'],
    ['03/08/2026 2:30 AM', '2026-03-08T02:30:00.000Z'],
    ['2026-07-04', '2026-07-04T00:00:00.000Z'],
    ['2026-07-04T09:30', '2026-07-04T09:30:00.000Z'],
    ['', ''],
    ['soon', ''],
    ['02/30/26', ''],
  ])('%j is written as %j', (typed, iso) => {
    expect(dateTimeStringToISOString(typed)).toBe(iso);
  });

  // One date in July and one in January, so that both summer and winter offsets are covered.
  test('a picked time is written as the clock showed it', () => {
    expect(dateTimeStringToISOString(new Date(2026, 6, 4, 9, 30))).toBe('2026-07-04T09:30:00.000Z');
    expect(dateTimeStringToISOString(new Date(2026, 0, 4, 9, 30).getTime())).toBe('2026-01-04T09:30:00.000Z');
  });

  // The last day of a long month is a trap: setting only the month to April on a 31st would roll
  // over into May.
  test.each(['2026-08-31T00:10', '2026-08-31T23:50'])('installed firmware is as old as its release, at %s', (now) => {
    vi.setSystemTime(new Date(now));
    const installed = parsePanelDate('04-15-19');
    expect(shown(installed)).toBe('2019-4-15 0:0');
    expect(installed).toEqual(dateTimeForceUTC(new Date('2019-04-15T00:00:00Z')));
  });

  test.each<[string, ReturnType<typeof ScheduleTimeFromUTC>]>([
    ['2000-01-01T00:05:00Z', [12, 5, 'AM']],
    ['2000-01-01T12:00:00Z', [12, 0, 'PM']],
    ['2000-01-01T21:30:00Z', [9, 30, 'PM']],
  ])('the schedule time %s survives the way to its fields and back', (text, fields) => {
    expect(ScheduleTimeFromUTC(text)).toEqual(fields);
    // Characters 10 to 16 are the hour and minute, such as `T00:05`; the date may differ.
    expect(UTCFromScheduleTime(...fields).toISOString()).toContain(text.slice(10, 16));
  });

  // Both ends are closed: half a second past 8 is still outside, and so is 17:00:00 exactly.
  test.each([
    ['07:59:00', false],
    ['08:00:00.500', false],
    ['08:00:01', true],
    ['12:00:00', true],
    ['17:00:00', false],
  ])('a window from 8 to 17 o’clock is open at %s: %j', (now, open) => {
    // Without a `Z` the text is local time, as the window is compared with the clock on the wall.
    vi.setSystemTime(new Date(`2026-07-04T${now}`));
    expect(nowInSchedule('2000-01-01T08:00:00Z', '2000-01-01T17:00:00.000+00:00')).toBe(open);
  });
});

test('a window without an end, or across midnight, is never open', () => {
  vi.setSystemTime(new Date(2026, 6, 4, 23));
  expect(nowInSchedule('2000-01-01T08:00:00Z', null)).toBe(false);
  // 23:00 lies between 22:00 and 06:00, yet the expected answer is false.
  expect(nowInSchedule('2000-01-01T22:00:00Z', '2000-01-01T06:00:00Z')).toBe(false);
});

test('time between and after', () => {
  const [start, end] = [new Date('2026-01-01T10:00:00Z'), new Date('2026-01-01T10:02:59Z')];
  // The gap of 2 minutes 59 seconds is rounded down to 2, in either order of the arguments.
  expect([dateTimeMinutesBetween(start, end), dateTimeMinutesBetween(end, start)]).toEqual([2, 2]);
  expect(dateTimeMinutesBetween(start, new Date(NaN))).toBeNaN();
  expect(getTimePlusDuration('2026-01-01T10:00:00Z', 179_000)).toEqual(end);
});
