/*
 * Checks the short texts made from a schedule's raw fields, day by day with daysTold and for the
 * whole week with weekTold.
 */
import { expect, test } from 'vitest';
import { daysTold, weekTold } from './told';

const open = (...days: string[]) => Object.fromEntries(days.map((day) => [`${day}_open`, '2000-01-03T08:00:00Z']));
/**
 * There is no sun_open time beside these: with the flag set, the event is told instead of an hour.
 */
const atSunset = {
  sun_open_use_twilight_scheduling: true,
  sun_open_twilight_period: 'sunset',
  sun_open_twilight_offset: 0,
};

test('each time tells its own day, also where a night ends on the next', () => {
  // The closing is dated January 2, a Sunday, and so is told as Sunday. The holiday's date falls
  // on a Tuesday, but holiday rows keep their own name.
  const night = {
    sat_open: '2000-01-08T22:00:00Z',
    sat_close: '2000-01-02T02:05:00Z',
    hola_open: '2000-01-04T00:30:00Z',
  };
  const told = daysTold({ ...night, ...atSunset, sun_close: '' }, 'time_schedules');
  expect(told.filter(({ begin, end }) => begin || end)).toEqual([
    { prefix: 'sun', begin: 'Sun At Sunset', end: '' },
    { prefix: 'sat', begin: 'Sat 10:00 PM', end: 'Sun 2:05 AM' },
    { prefix: 'hola', begin: 'Hol A 12:30 AM', end: '' },
  ]);
});

test.each([
  [open('mon', 'tue', 'wed', 'thu', 'fri'), 'Mon - Fri, 8:00 AM'],
  [open('sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'), 'Every day, 8:00 AM'],
  [open('mon', 'wed', 'thu', 'sat'), 'Mon, Wed, Thu, Sat, 8:00 AM'],
  [{ ...open('mon'), ...atSunset }, 'Sun, Mon'],
  [{}, ''],
])('a week in a few words: %#', (schedule, told) => {
  expect(weekTold(schedule, 'time_schedules')).toBe(told);
});
