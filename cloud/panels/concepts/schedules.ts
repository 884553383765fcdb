/*
 * Describes the forms for weekly schedules of doors, areas, favorites and outputs, and for
 * holidays and Z-Wave devices. A map of events such as OUTPUT goes to times, which makes a time
 * field per day and event, and in three of the concepts also to twilight, which makes three
 * initial values for each of the same keys. Both must get the same events there, or the sun
 * settings would belong to times that do not exist.
 */
import { hasZonesOnly, isZNLPlus, knowsOutputSchedules } from '@/common/config/panel-models';
import { type Describe, nameLength } from '../concept';
import { choice, flag, itemNumber, text, time, when } from '../fields';

const DAYS = {
  sun: 'Sunday',
  mon: 'Monday',
  tue: 'Tuesday',
  wed: 'Wednesday',
  thu: 'Thursday',
  fri: 'Friday',
  sat: 'Saturday',
};
const HOLIDAYS = { hola: 'Holiday A', holb: 'Holiday B', holc: 'Holiday C' };

/** Time fields for each day: `{ on: 'On' }` gives "sun_on", "Sunday On" and so on. */
const times = (events: Record<string, string>, days: Record<string, string> = DAYS) =>
  Object.fromEntries(
    Object.entries(days).flatMap(([day, title]) =>
      Object.entries(events).map(([event, name]) => [`${day}_${event}`, time(`${title} ${name}`)]),
    ),
  );

/** Additional fields for each time: whether it follows the sun, and how. */
const twilight = (events: Record<string, string>) =>
  Object.fromEntries(
    Object.keys(times(events)).flatMap((key) => [
      [`${key}_use_twilight_scheduling`, false],
      [`${key}_twilight_period`, null],
      [`${key}_twilight_offset`, null],
    ]),
  );

/**
 * Two events on seven days give 14 time fields, from sun_open to sat_close, and 42 initial values
 * from twilight.
 */
const DOORS = { open: 'Open', close: 'Close' };
/**
 * Opening means disarming here: the key sun_open has the label 'Sunday Disarm'.
 */
const ARMING = { open: 'Disarm', close: 'Arm' };
const FAVORITE = { a_time: 'Time' };
const OUTPUT = { on: 'On', off: 'Off' };

/**
 * The holidays add six times, hola_open to holc_close. twilight goes through the seven weekdays
 * alone, so holidays get no sun settings.
 */
export const time_schedules: Describe = (kind) =>
  kind.family === 'ZQ'
    ? {
        order: 170,
        list: true,
        fields: {
          number: itemNumber('1-99', 3),
          name: text('Name', 32, { PATTERN: '.{3,32}', VALIDATION_MSG: 'Enter 3 to 32 characters.' }),
          ...times(DOORS),
          ...times(DOORS, HOLIDAYS),
          ...when(kind.since(172), {
            temp_sched: flag('Temporary'),
            begin_date: text('Begin', 30),
            end_date: text('End', 30),
          }),
        },
        initial: { ...twilight(DOORS), area_ids: [], door_ids: [], output_ids: [], favorite_ids: [] },
      }
    : undefined;

/**
 * Shares order 170 with time_schedules without a clash, since that one is for ZQ and this one is
 * not. The only number is 1, so there is a single record for the week.
 */
export const schedules: Describe = (kind) =>
  kind.family === 'ZQ' || hasZonesOnly(kind.model)
    ? undefined
    : { order: 170, list: true, fields: { number: itemNumber('1', 1), ...times(ARMING) } };

export const favorite_schedules: Describe = (kind) =>
  kind.family === 'ZQ'
    ? undefined
    : {
        order: 180,
        list: true,
        fields: { number: itemNumber('1-20', 1), ...times(FAVORITE) },
        initial: twilight(FAVORITE),
      };

/**
 * Needs outputs and a model that knows these schedules. For the models of isZNLPlus the firmware
 * counts too: 171 has them, 108 does not.
 */
export const output_schedules: Describe = (kind) =>
  kind.outputs && knowsOutputSchedules(kind.model) && (!isZNLPlus(kind.model) || kind.since(171))
    ? {
        order: 190,
        list: true,
        fields: { number: itemNumber(kind.outputs, 1), ...times(OUTPUT) },
        initial: twilight(OUTPUT),
      }
    : undefined;

/**
 * The classes carry the same letters as the holiday times in time_schedules.
 */
export const holiday_dates: Describe = (kind) =>
  kind.family === 'ZQ'
    ? {
        order: 200,
        list: true,
        fields: {
          number: itemNumber('1-20', 2),
          name: text('Name', nameLength(kind)),
          hol_date: text('Date', 30),
          hol_class: choice('Class', { A: 'A', B: 'B', C: 'C' }, 'A'),
        },
      }
    : undefined;

/** The Z-Wave devices that the panel controls. */
export const zwave_setups: Describe = (kind) =>
  kind.family === 'Com' && kind.model !== 'NetvaneQ'
    ? undefined
    : {
        order: 210,
        list: true,
        fields: {
          number: itemNumber('1-232', 3),
          name: text('Name', 16),
          dvc_type: choice(
            'Type',
            {
              Switch: 'S',
              Lock: 'L',
              Thermostat: 'T',
              Appliance: 'A',
              Barrier: 'B',
              'Barrier Sensor': 'U',
              Controller: 'C',
            },
            'S',
          ),
          dvcsubtype: text('Subtype', 1),
        },
      };
