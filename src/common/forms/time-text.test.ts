/*
 * Checks how typed times and dates become texts for the record, and how those texts read when they
 * are shown again. The tables hold accepted and refused spellings: times go through both parsing
 * and tidying, dates through parsing alone. The last block repeats the round trip in several time
 * zones, as neither the day nor the hour may shift with the zone of the machine.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { moveTime, parseDate, parseTime, showDate, showTime, tidyTime } from './time-text';

afterEach(() => vi.unstubAllEnvs());

// Without a letter the hour counts as 24-hour time. With one it is taken modulo 12 first, so "12a"
// gives 0 and "0p" gives 0 + 12 = 12.
test.each([
  ['8', '08:00', '08:00 AM'],
  ['12', '12:00', '12:00 PM'],
  ['13', '13:00', '01:00 PM'],
  ['1230', '12:30', '12:30 PM'],
  ['8.30', '08:30', '08:30 AM'],
  ['0:15', '00:15', '12:15 AM'],
  ['15;45', '15:45', '03:45 PM'],
  [' 8p ', '20:00', '08:00 PM'],
  ['12a', '00:00', '12:00 AM'],
  ['0p', '12:00', '12:00 PM'],
  ['830pm', '20:30', '08:30 PM'],
  ['12,30a', '00:30', '12:30 AM'],
  ['8 30pm', '20:30', '08:30 PM'],
])('typed %o is %s and shows as %s', (typed, time, shown) => {
  expect(parseTime(typed, '01/02/2000')).toEqual({ model: `2000-01-02T${time}:00.000Z`, valid: true });
  expect([tidyTime(typed), tidyTime(typed, 24)]).toEqual([shown, time]);
});

test.each(['29', '2400', '13p', '1305pm', '7:5', 'noon'])('typed %o is no time and stays to be mended', (typed) => {
  expect(parseTime(typed)).toEqual({ model: '', valid: false });
  expect(tidyTime(typed)).toBe(typed);
});

test('an empty time is valid; one without a day has a day of its own; another day keeps the time', () => {
  expect(parseTime(' ')).toEqual({ model: '', valid: true });
  expect(parseTime('8:30 pm').model).toBe('2001-01-01T20:30:00.000Z');
  expect(moveTime('2000-01-02T17:00:00Z', '01/05/2000')).toBe('2000-01-05T17:00:00.000Z');
});

test.each([
  ['1/2/2000', '2000-01-02T00:00:00.000Z'],
  ['12-31-2026', '2026-12-31T00:00:00.000Z'],
  ['1-2-26', '2026-01-02T00:00:00.000Z'],
  ['2026-01-02', '2026-01-02T00:00:00.000Z'],
  ['1/2/202', ''],
  ['1/2/20265', ''],
  ['0202-01-02', ''],
  ['02/30/2024', ''],
  ['02-30-2024', ''],
  ['abc 1', ''],
  ['', ''],
])('the date %o is %o in the record', (typed, model) => {
  expect(parseDate(typed)).toEqual({ model, valid: model !== '' });
});

// On 03/10/2024 clocks in Chicago and St. John's skip 2:30 am, on 03/31/2024 those in Paris do.
// Reckoning in local time would move the hour there.
describe.each(['America/Chicago', 'Europe/Paris', 'America/St_Johns'])('in %s', (zone) => {
  test('a record reads as it was typed, also in the hour that a change of the clock leaves out', () => {
    vi.stubEnv('TZ', zone);
    for (const day of ['01/02/2000', '03/10/2024', '03/31/2024']) {
      const { model } = parseTime('2:30 am', day);
      expect([showDate(model), showTime(model)]).toEqual([day, '02:30 AM']);
      expect(showDate(parseDate(day).model)).toBe(day);
    }
    // A Date is shown in local time, a text in UTC. Month 4 is May.
    expect(showDate(new Date(2024, 4, 1))).toBe('05/01/2024');
  });
});
