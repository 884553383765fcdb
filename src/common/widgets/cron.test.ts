/*
 * Covers the way of a cron text into a record and back, the start values after a change of period,
 * the 12-hour clock around a stored text, and the labels. Texts are compared exactly, since the
 * two styles differ in the seconds, the "?" and the number of Sunday.
 */
import { expect, test } from 'vitest';
import {
  baseFrequency,
  closeCron,
  cronDayName,
  cronMonthName,
  cronNumeral,
  cronService,
  openCron,
  withBase,
} from './cron';

const { minute, hour, day, week, month, year } = baseFrequency;

// A "*" leaves its field out of the record. In "0 0 * 1 * ?" the month uses the hour but has none,
// and it is written back as "*".
test.each([
  ['quartz', '0 * * * * ?', { base: minute }],
  ['quartz', '0 15 * * * ?', { base: hour, minuteValues: 15 }],
  ['quartz', '0 30 7 * * ?', { base: day, minuteValues: 30, hourValues: 7 }],
  ['quartz', '0 0 1 ? * 2', { base: week, minuteValues: 0, hourValues: 1, dayValues: 2 }],
  ['quartz', '0 0 * 1 * ?', { base: month, minuteValues: 0, dayOfMonthValues: 1 }],
  ['quartz', '0 0 1 5 12 ?', { base: year, minuteValues: 0, hourValues: 1, dayOfMonthValues: 5, monthValues: 12 }],
  ['default', '* * * * *', { base: minute }],
  ['default', '0 1 * * 1', { base: week, minuteValues: 0, hourValues: 1, dayValues: 1 }],
  ['default', '0 1 5 12 *', { base: year, minuteValues: 0, hourValues: 1, dayOfMonthValues: 5, monthValues: 12 }],
] as const)('%s "%s" is read and written back', (style, text, record) => {
  expect(cronService.fromCron(text, false, style)).toEqual(record);
  expect(cronService.setCron(record, style)).toBe(text);
});

// With `multiple`, single values are lists too: the hour is [7].
test('several values are a list of their own', () => {
  const text = '0 0,30 7 * * ?';
  const several = cronService.fromCron(text, true, 'quartz')!;
  expect([several.minuteValues, cronService.setCron(several, 'quartz')]).toEqual([[0, 30], text]);
});

// Some texts fail as no base fits: "0 0 7 ? 3 2" sets a month, which a week leaves at "*". Others
// fit a base but hold more than digits, like "2,3,4,5,6", which only `multiple` would split.
test.each([
  '',
  'daily',
  '0 */5 * * * ?',
  '0 0 7 ? * MON',
  '0 0 7 ? * 2-6',
  '0 0 7 ? * 2,3,4,5,6',
  '0 0 7 ? 3 2',
  '0 0 7 LW * ?',
  '0 0 7 1 * 2',
])('"%s" says more than a single choice can, and is none', (text) => {
  expect(cronService.fromCron(text, false, 'quartz')).toBeNull();
});

// The 20 stays in the weekly record, though written as "?", and going back to the month resets it
// to 1.
test('a base that the user chooses starts anew', () => {
  const monthly = cronService.fromCron('0 45 9 20 * ?', false, 'quartz');
  const weekly = withBase(monthly, week, 'quartz');
  expect(cronService.setCron(weekly, 'quartz')).toBe('0 0 1 ? * 1');
  expect(cronService.setCron(withBase(weekly, month, 'quartz'), 'quartz')).toBe('0 0 1 1 * ?');
  expect(withBase(null, week)).toMatchObject({ dayValues: 0 });
});

// An hour of "*" opens as 1 AM and is stored as 1. Day 30 opens as 29 and closes as "L", while 28
// stays. "8,17" shows its first hour, but is kept whole.
test.each([
  ['0 0 * 1 * ? *', 1, 'AM', '0 0 1 1 * ? *'],
  ['0 0 0 1 * ?', 12, 'AM', '0 0 0 1 * ?'],
  ['0 0 12 1 * ?', 12, 'PM', '0 0 12 1 * ?'],
  ['0 0 13 ? * 2', 1, 'PM', '0 0 13 ? * 2'],
  ['0 0 23 L * ?', 11, 'PM', '0 0 23 L * ?'],
  ['0 0 1 30 * ?', 1, 'AM', '0 0 1 L * ?'],
  ['0 0 1 28 * ?', 1, 'AM', '0 0 1 28 * ?'],
  ['0 0 8,17 ? * 2-6', 8, 'AM', '0 0 8,17 ? * 2-6'],
])('stored "%s" shows as %i %s and is stored again as "%s"', (stored, shown, indicator, again) => {
  const { cron, time } = openCron(stored);
  expect(time).toEqual({ hour: shown, indicator });
  expect(closeCron(cron, time)).toBe(again);
});

test('choices have their names', () => {
  expect([1, 2, 11, 21, 29, null].map(cronNumeral)).toEqual(['First Day', '2nd', '11th', '21st', 'Last Day', null]);
  expect([cronMonthName(12), cronMonthName(13), cronMonthName(null)]).toEqual(['December', null, null]);
  expect([cronDayName(0), cronDayName(0, 'quartz'), cronDayName(7, 'quartz')]).toEqual(['Sunday', null, 'Saturday']);
});
