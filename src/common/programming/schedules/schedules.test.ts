/*
 * Exercises schedule models against the flat records they wrap, and the shared service that
 * handles times following the sun. A record keeps a time in a string field, with three companion
 * fields for twilight, and edits made through a model show up in that record, so the tests compare
 * it with a freshly built one. In the twilight tests initTwilightData comes first, and
 * finalizeSchedule puts the record back into the form that is sent. The service holds its twilight
 * data between calls, hence the reset after each test.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import type { UntypedRecord } from '@/common/api/resource';
import { resetServices } from '@/common/lib/service';
import { dayMeant } from './days';
import {
  type ScheduleModel,
  timeScheduleModel,
  znArmingScheduleModel,
  znFavoriteScheduleModel,
  znOutputScheduleModel,
} from './models';
import { scheduleUtilService } from './schedule-util';

afterEach(() => {
  vi.unstubAllEnvs();
  resetServices();
});

const clock = { use_twilight_scheduling: false, twilight_period: null, twilight_offset: null };
/**
 * A positive offset lies after the event, a negative one before it: 30 reads "30 min. after
 * sunrise", -15 "15 min. before sunrise".
 */
const sun = { use_twilight_scheduling: true, twilight_period: 'sunrise', twilight_offset: 30 };
/**
 * Builds a time with its companions: time('mon_open', at) also yields
 * mon_open_use_twilight_scheduling, mon_open_twilight_period and mon_open_twilight_offset.
 */
const time = (field: string, at: string, how: UntypedRecord = clock): UntypedRecord => ({
  [field]: at,
  ...Object.fromEntries(Object.entries(how).map(([name, value]) => [`${field}_${name}`, value])),
});

/**
 * A function, because the tests change one record and need an untouched one to compare with. It
 * mixes awkward cases: an empty Sunday opening, a Sunday closing dated Monday 02:00, a Tuesday
 * opening that follows the sun, and a holiday time without twilight fields.
 */
const office = (): UntypedRecord => ({
  number: '001',
  name: 'OFFICE HOURS',
  ...time('sun_open', ''),
  ...time('sun_close', '2000-01-03T02:00:00Z'),
  ...time('mon_open', '2000-01-03T08:00:00Z'),
  ...time('mon_close', '2000-01-03T17:00:00Z'),
  ...time('tue_open', '2000-01-04T08:00:00Z', sun),
  hola_open: '2000-01-02T10:00:00Z',
  area_ids: [1],
  door_ids: [2],
  output_ids: [],
  favorite_ids: [3],
  temp_sched: 'Y',
  begin_date: '2024-03-10T02:30:00Z',
  end_date: '2024-10-27T00:00:00Z',
});

const row = (model: ScheduleModel, prefix: string) => model.days.find((day) => day.prefix === prefix)!;

// The number is what getTimezoneOffset() returns in winter, in minutes and positive west of
// Greenwich. St. John's adds a half-hour zone, 3.5 * 60 = 210.
describe.each([
  ['America/Chicago', 360],
  ['Europe/Paris', -60],
  ['America/St_Johns', 210],
])('in %s', (zone, offset) => {
  test('a schedule reads the same, and one that is opened and sent unchanged is unchanged', () => {
    vi.stubEnv('TZ', zone);
    // Shows that the stubbed zone took effect; otherwise all three cases could pass in the
    // machine's own zone.
    expect(new Date(2000, 0, 3).getTimezoneOffset()).toBe(offset);
    const record = office();
    const model = timeScheduleModel(record);
    expect(row(model, 'sun')).toMatchObject({ begin_date: '01/02/2000', end_date: '01/03/2000' });
    // The stored UTC midnight has to become local midnight of the same calendar day. Plain parsing
    // would give the evening of October 26 in Chicago.
    expect(model.end_date).toEqual(new Date(2024, 9, 27));

    scheduleUtilService.initTwilightData(model);
    // Assigning an equal date must not rewrite the string. Its time, 02:30, does not exist on the
    // clocks of Chicago that day, so a round trip through local time would alter it.
    model.begin_date = new Date(model.begin_date!);
    expect(record).toEqual(office());
    scheduleUtilService.finalizeSchedule(model);
    expect(record).toEqual(office());

    // Months count from zero, so this is November 3. A changed date is written as UTC midnight of
    // that day, whatever the zone.
    model.end_date = new Date(2024, 10, 3);
    expect(record.end_date).toBe('2024-11-03T00:00:00.000Z');
    model.end_date = null;
    expect(record.end_date).toBe('');
  });
});

test('other panels keep what a schedule leaves behind, with the way their times follow the sun', () => {
  const model = timeScheduleModel(office());
  const all = { times: true, areas: true, doors: true, outputs: true, favorites: true };
  expect(model.prepareToSendMultiPanel(all)).toEqual(office());
  // Leaving out the times also removes their twilight fields, while begin_date and end_date stay.
  const sent = model.prepareToSendMultiPanel({ ...all, times: false, doors: false });
  expect(Object.keys(sent).sort()).toEqual(
    ['number', 'name', 'area_ids', 'output_ids', 'favorite_ids', 'temp_sched', 'begin_date', 'end_date'].sort(),
  );
  expect(model.schedule).toEqual(office());
});

test('a cleared schedule has the same fields without times', () => {
  const record: UntypedRecord = { number: '1', mon_open: '2000-01-03T07:00:00Z', mon_close: '2000-01-03T22:30:00Z' };
  // Only time fields that the record already has are emptied; none are added for the other days.
  znArmingScheduleModel(record).clear();
  expect(record).toEqual({ number: '1', mon_open: '', mon_close: '' });
});

// January 7, 2000 is a Friday. An end before its beginning on the same date suggests the next day,
// and Saturday wraps round to Sunday. Nothing is suggested if the end is already dated a day
// later, or if there is no beginning.
test.each([
  ['fri', '2000-01-07T22:00Z', '2000-01-07T02:00Z', 'Saturday'],
  ['sat', '2000-01-08T22:00Z', '2000-01-08T02:00Z', 'Sunday'],
  ['fri', '2000-01-07T22:00Z', '2000-01-08T02:00Z', undefined],
  ['fri', '2000-01-07T08:00Z', '2000-01-07T17:00Z', undefined],
  ['fri', '', '2000-01-07T02:00Z', undefined],
])('on %s from %s to %s: %s may be meant', (prefix, begin, end, meant) => {
  const model = timeScheduleModel({ [`${prefix}_open`]: begin, [`${prefix}_close`]: end });
  expect(dayMeant(model, row(model, prefix))?.name).toBe(meant);
});

test('each kind of schedule has its rows', () => {
  expect(timeScheduleModel().days.map((day) => day.prefix)).toEqual([
    'sun',
    'mon',
    'tue',
    'wed',
    'thu',
    'fri',
    'sat',
    'hola',
    'holb',
    'holc',
  ]);
  expect(znFavoriteScheduleModel().days[6]).toMatchObject({ beginField: 'sat_a_time', endField: undefined });
  const output = znOutputScheduleModel({ number: '012' });
  expect(output.schedule.number).toBe('012');
  expect(output.days[0]).toMatchObject({ beginField: 'sun_on', endField: 'sun_off', end_date: '01/02/2000' });
});

describe('times that follow the sun', () => {
  test('a time that begins to follow it does so as the others of its side, also after a send', () => {
    const model = timeScheduleModel(office());
    scheduleUtilService.initTwilightData(model);
    expect(scheduleUtilService.twilightData).toMatchObject({
      beginPeriodDropdown: 'sunrise',
      beginOffsetDropdown: '30 min. after sunrise',
      endOffsetDropdown: 'at sunset',
      anyBeginCheck: true,
      anyEndCheck: false,
    });
    scheduleUtilService.finalizeSchedule(model);
    // Only the flags are set, after finalizeSchedule, so period and offset are still null.
    // setAnyChecked has to fill them in: the opening copies Tuesday's 30 minutes after sunrise,
    // while the closing, with no other to copy, gets sunset and 0.
    model.schedule.mon_open_use_twilight_scheduling = true;
    model.schedule.mon_close_use_twilight_scheduling = true;
    scheduleUtilService.setAnyChecked(model);
    expect(scheduleUtilService.twilightData.anyEndCheck).toBe(true);
    expect(scheduleUtilService.twilightData.phrases[0][1]).toBe('30 min. after sunrise');
    expect(model.schedule).toEqual({
      ...office(),
      ...time('mon_open', '2000-01-03T08:00:00Z', sun),
      ...time('mon_close', '2000-01-03T17:00:00Z', { ...sun, twilight_period: 'sunset', twilight_offset: 0 }),
    });
  });

  test('another offset or event holds for the whole side, and leaves no trace elsewhere', () => {
    const model = timeScheduleModel(office());
    scheduleUtilService.initTwilightData(model);
    scheduleUtilService.setOffset(true, -15, model);
    // Choosing the event already in use keeps the offset of -15; changing to sunset below resets
    // it to 0.
    scheduleUtilService.setPeriod(true, 'sunrise', model);
    expect(scheduleUtilService.twilightData.beginOffsetDropdown).toBe('15 Min. Before');
    expect(scheduleUtilService.twilightData.phrases[0][2]).toBe('15 min. before sunrise');
    scheduleUtilService.setPeriod(true, 'sunset', model);
    expect(scheduleUtilService.twilightData.beginOffsetDropdown).toBe('At sunset');
    scheduleUtilService.finalizeSchedule(model);
    const atSunset = { ...sun, twilight_period: 'sunset', twilight_offset: 0 };
    expect(model.schedule).toEqual({ ...office(), ...time('tue_open', '2000-01-04T08:00:00Z', atSunset) });
  });
});

test('times that came without a weekday get that of their field', () => {
  const favorite: UntypedRecord = {
    mon_a_time: '2000-01-01T09:00:00Z',
    sat_a_time: '2000-01-01T10:00:00Z',
    sun_a_time: '',
  };
  // January 1, 2000 is a Saturday and is replaced by the field's own weekday, even for Saturday,
  // which becomes January 8. The time of day stays, and so does a date such as January 5, though
  // it is not a Monday.
  const output: UntypedRecord = { mon_on: '2000-01-05T09:00:00Z', mon_off: '2000-01-01T09:00:00Z' };
  scheduleUtilService.manuallySetDays('favorite_schedules', [favorite]);
  scheduleUtilService.manuallySetDays('output_schedules', [output]);
  expect(favorite).toEqual({ mon_a_time: '2000-01-03T09:00:00Z', sat_a_time: '2000-01-08T10:00:00Z', sun_a_time: '' });
  expect(output).toEqual({ mon_on: '2000-01-05T09:00:00Z', mon_off: '2000-01-03T09:00:00Z' });

  const arming: UntypedRecord = { mon_open: '2000-01-01T09:00:00Z' };
  scheduleUtilService.manuallySetDays('schedules', [arming]);
  expect(arming.mon_open).toBe('2000-01-01T09:00:00Z');
});
