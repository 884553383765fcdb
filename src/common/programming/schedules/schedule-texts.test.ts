/*
 * Checks the texts made from a schedule's times, first day by day and then as one phrase for the
 * week. The helpers build records with times on the dates in January 2000 that stand for weekdays.
 */
import { expect, test } from 'vitest';
import { DAYS } from './days';
import { dayTexts, weekText } from './schedule-texts';

/**
 * Sunday has index 0 and stands on the 2nd, so "mon" gives 1 + 2, 2000-01-03.
 */
const dayOf = (day: string) => `2000-01-0${DAYS.findIndex(({ prefix }) => prefix === day) + 2}`;
const open = (...days: string[]) => Object.fromEntries(days.map((day) => [`${day}_open`, `${dayOf(day)}T08:00:00Z`]));
const atSunset = {
  sun_open_use_twilight_scheduling: true,
  sun_open_twilight_period: 'sunset',
  sun_open_twilight_offset: 0,
};

test('each time tells its own day, also where a night ends on the next', () => {
  // The 2nd is a Sunday, so Saturday's end is told as Sunday. A holiday has no date of its own and
  // keeps its name, although the 4th is a Tuesday.
  const night = {
    sat_open: '2000-01-08T22:00:00Z',
    sat_close: '2000-01-02T02:05:00Z',
    hola_open: '2000-01-04T00:30:00Z',
  };
  const told = dayTexts({ ...night, ...atSunset, sun_close: '' }, 'time_schedules');
  expect(told.filter(({ begin, end }) => begin || end)).toEqual([
    { prefix: 'sun', begin: 'Sun At Sunset', end: '' },
    { prefix: 'sat', begin: 'Sat 10:00 PM', end: 'Sun 2:05 AM' },
    { prefix: 'hola', begin: 'Hol A 12:30 AM', end: '' },
  ]);
});

const off = Object.fromEntries(['sat', 'sun'].map((day) => [`${day}_off`, `${dayOf(day)}T23:00:00Z`]));
/**
 * For "schedules" the close time arms and the open time disarms, so 8:30 AM is told first.
 */
const opensAndCloses = { mon_open: '2000-01-03T17:00:00Z', mon_close: '2000-01-03T08:30:00Z' };
// An end at 2:00 on the 4th is the night after Monday and needs no remark. On the 3rd it precedes
// the 8:00 begin, hence "the same day". Begin times that differ between days are left out, as in
// "Sun, Mon".
test.each([
  ['time_schedules', open('mon', 'tue', 'wed', 'thu', 'fri'), 'Mon - Fri, 8:00 AM'],
  ['time_schedules', open('sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'), 'Every day, 8:00 AM'],
  ['time_schedules', open('mon', 'wed', 'thu', 'sat'), 'Mon, Wed, Thu, Sat, 8:00 AM'],
  ['time_schedules', { ...open('mon'), ...atSunset }, 'Sun, Mon'],
  ['time_schedules', { ...open('mon'), mon_close: '2000-01-04T02:00:00Z' }, 'Mon, 8:00 AM to 2:00 AM'],
  ['time_schedules', { ...open('mon'), mon_close: '2000-01-03T02:00:00Z' }, 'Mon, 8:00 AM to 2:00 AM the same day'],
  [
    'time_schedules',
    { ...open('mon', 'tue'), mon_close: '2000-01-03T17:00:00Z' },
    'Mon, Tue, 8:00 AM to different times',
  ],
  [
    'time_schedules',
    { ...open('mon'), temp_sched: 'Y', begin_date: '2026-12-27T00:00:00Z', end_date: '2027-01-02T00:00:00Z' },
    'Only 12/27/26 to 1/2/27: Mon, 8:00 AM',
  ],
  ['schedules', opensAndCloses, 'Arms Mon, 8:30 AM, disarms 5:00 PM'],
  ['schedules', { mon_close: '2000-01-04T01:00:00Z' }, 'Arms Tue, 1:00 AM'],
  ['schedules', { mon_open: opensAndCloses.mon_open }, 'Disarms Mon, 5:00 PM'],
  ['output_schedules', off, 'Off Sun, Sat, 11:00 PM'],
  ['schedules', {}, ''],
] as const)('a week of %s in a few words: %#', (concept, schedule, told) => {
  expect(weekText(schedule, concept)).toBe(told);
});
