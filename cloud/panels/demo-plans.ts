/*
 * Holds the data from which the demo panels get their programming. A plan says how many items of
 * each sort a panel has, and the generator makes uniform items from it; details then change, add
 * or remove single items by number. A last layer holds what differs at the panel itself, so that
 * panel and cloud copy disagree in known places. The helpers for times write a whole week as flat
 * fields, one for each day and event, which can be spread into an item.
 */
import { DAY } from '@/common/lib/time-spans';
import type { ProgrammedConcept } from './definitions';
import type { Item } from './memory';

/** How much is programmed in a panel of the demo world. */
export interface Plan {
  /**
   * Must be at least 1, since zones and schedules are dealt out to the areas by remainder. An
   * arming mode with fixed areas replaces this count when the areas themselves are made.
   */
  readonly areas: number;
  /** Either a count, which begins with the model's first number, or the numbers themselves. */
  readonly zones: number | string;
  /** The wireless zones, and those of them that are smoke detectors. */
  readonly wirelessZones?: string;
  /**
   * Has an effect only for numbers that are also in `zones`. These get the type FI, even number 1,
   * and if they are wireless, a serial number with another beginning.
   */
  readonly smoke?: string;
  /**
   * The first numbers of the model's range are used. Those above the count of wired outputs become
   * wireless and get a serial number.
   */
  readonly outputs: number;
  /**
   * The value 9 is special: it selects a fixed list of addresses up to 801, to which the details
   * of panel 5001 give names and types. Other counts take the first addresses that the kind has.
   */
  readonly devices: number;
  /**
   * Also decides the form of the codes: user 1 of 24 has 1001, but user 1 of 2000 has 700001.
   */
  readonly users: number;
  /**
   * In the ZQ family, users are dealt out to the first three profiles at most, so a higher profile
   * is in use only where the details assign it.
   */
  readonly profiles: number;
  /**
   * The value 10 is special: eight schedules go to area 1 and two to area 2. With other counts
   * they are dealt out to all areas in turn.
   */
  readonly schedules: number;
  /**
   * If missing, the connection in the panel's record decides: two paths with a cellular backup,
   * otherwise one.
   */
  readonly paths?: number;
  readonly favorites?: number;
  /**
   * The first keyfob belongs to user 1, the second to user 2 and so on, so there should be at
   * least as many users. If missing, there are none.
   */
  readonly keyfobs?: number;
  readonly favoriteSchedules?: number;
  readonly outputSchedules?: number;
}

/**
 * The base of each plan. A panel without an entry in PLANS has exactly this, apart from
 * communicators, which get fewer zones and no devices.
 */
export const SMALL: Plan = { areas: 2, zones: 8, outputs: 2, devices: 1, users: 4, profiles: 2, schedules: 1 };

/** The users of Unit 146: "TENANT 0001" and so on. The first of them have a card each. */
export const TENANTS = { panel: 6146, users: 9990, cards: 3000, firstCard: 131_001 };

/** The code of a demo user. In panels with thousands of users the short codes stay free for new ones. */
export const codeOf = (user: number, users: number): string => String((users > 1000 ? 700_000 : 1000) + user);

/**
 * Keyed by the id of the system. An entry names only what differs from SMALL: 5008 has 3 areas and
 * 1 output, but still 8 zones and 4 users.
 */
export const PLANS: Readonly<Record<number, Partial<Plan>>> = {
  5001: {
    areas: 8,
    zones: '1-92, 800-807',
    wirelessZones: '11, 21-30',
    outputs: 10,
    devices: 9,
    users: 24,
    profiles: 6,
    schedules: 10,
    paths: 3,
    favorites: 5,
    keyfobs: 3,
  },
  5002: { areas: 32, zones: 500, outputs: 50, devices: 40, users: 2000, profiles: 20, schedules: 99 },
  5006: {
    areas: 3,
    zones: 16,
    outputs: 4,
    devices: 2,
    users: 8,
    favorites: 2,
    favoriteSchedules: 2,
    outputSchedules: 2,
  },
  5007: { areas: 6, zones: '1-30', devices: 2, users: 12, keyfobs: 4 },
  5008: { areas: 3, outputs: 1 },
  5009: { areas: 3, zones: '1-8, 201, 202' },
  5011: { zones: '1-7' },
  5013: {
    areas: 2,
    zones: 12,
    wirelessZones: '3-8',
    smoke: '6, 7',
    outputs: 4,
    devices: 2,
    users: 8,
    favorites: 1,
    keyfobs: 2,
    favoriteSchedules: 1,
    outputSchedules: 2,
  },
  5017: { wirelessZones: '8' },
  5023: { users: 12, profiles: 4 },
  [TENANTS.panel]: { users: TENANTS.users, profiles: 10 },
  6207: { areas: 1, zones: '1-4, 201-204' },
};

/** Fields by item number, where null removes the item. A concept that is a single record has its fields directly. */
export type Details = Partial<Record<ProgrammedConcept, Readonly<Record<number | string, unknown>>>>;

/**
 * The order matters, because a day's place plus 2 is its date in January 2000: "sun" becomes the
 * 2nd and "sat" the 8th. With another first day, all times would move to wrong weekdays.
 */
const WEEK = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'];
const WEEKDAYS = WEEK.slice(1, 6);
const WEEKEND = ['sun', 'sat'];

/** Times of a week: `{ mon_open: '08:00' }`. The days from 2 January 2000 on stand for Sunday to Saturday. */
export const week = (days: readonly string[], times: Readonly<Record<string, string>>): Item =>
  Object.fromEntries(
    days.flatMap((day) =>
      Object.entries(times).map(([event, time]) => [
        `${day}_${event}`,
        `2000-01-0${WEEK.indexOf(day) + 2}T${time}:00Z`,
      ]),
    ),
  );
/** The same without the weekday, for schedules that are answered in this way. */
const anyWeek = (days: readonly string[], times: Readonly<Record<string, string>>): Item =>
  Object.fromEntries(
    Object.entries(week(days, times)).map(([key, time]) => [key, String(time).replace(/-0\dT/, '-01T')]),
  );

/**
 * Adds its fields beside the fixed times and doesn't replace them, since the keys differ:
 * `mon_open` stays, and `mon_open_twilight_offset` and two others join it.
 */
const bySun = (days: readonly string[], event: string, period: 'sunrise' | 'sunset', offset: number): Item =>
  Object.fromEntries(
    days.flatMap((day) => [
      [`${day}_${event}_use_twilight_scheduling`, true],
      [`${day}_${event}_twilight_period`, period],
      [`${day}_${event}_twilight_offset`, offset],
    ]),
  );

/**
 * Gives all seven days an empty opening and closing time. It has to be spread before the times
 * that are set, or it would blank them again.
 */
const CLOSED = Object.fromEntries(WEEK.flatMap((day) => [`${day}_open`, `${day}_close`]).map((key) => [key, '']));
/**
 * Monday's opening becomes `mon_open: '2000-01-03T08:00:00Z'`. Saturday and Sunday get no keys at
 * all, unlike in CLOSED, where they are present but empty.
 */
export const OFFICE_HOURS = week(WEEKDAYS, { open: '08:00', close: '17:00' });
export const HOME_HOURS = week(WEEKDAYS, { open: '07:00', close: '22:30' });
/**
 * All days share one date here: `sun_on` is first made as 2000-01-02T18:00:00Z and then becomes
 * 2000-01-01T18:00:00Z. The "T" in the replaced pattern makes sure that the day is changed and not
 * the month.
 */
export const EVENING = anyWeek(WEEK, { on: '18:00', off: '23:00' });
export const MORNING = anyWeek(WEEK, { a_time: '07:00' });

/**
 * Numbers the names from 1. An entry with the same number written after the spread replaces the
 * whole item, including its name.
 */
const itemsNamed = (...names: string[]) => Object.fromEntries(names.map((name, place) => [place + 1, { name }]));

/** The special programming of some panels, or of the cloud's copy of them. `start` is the first moment of the world. */
export const detailsOf = (panelId: number, start: number): Details => {
  // Counts from the start of the world and not from the real clock. At that moment, a span from
  // day(-2) to day(5) has begun and not yet ended.
  const day = (days: number) => new Date(start + days * DAY).toISOString();
  // Built anew in each call, because some dates depend on `start`. Fields are laid over the
  // generated item with that number, and a number that wasn't generated makes a new item: 5013 has
  // two output schedules by plan, loses 1, changes 2 and gains 3. The night from Saturday to
  // Sunday in 5001 closes on 2 January but opens on the 8th, as the dates stand only for weekdays
  // and the week starts again after Saturday.
  const details: Record<number, Details> = {
    5001: {
      system_options: { house_code: '012' },
      communication_paths: { 2: { encryption: 'Y' } },
      zone_informations: { 5: { name: 'LOBBY DOOR' }, 11: { serial_no: '01501100' } },
      output_informations: { 451: { serial_num: '01300451' } },
      keyfobs: {
        1: { action_b4: '09', areas_b4: '', output_b4: 'F01' },
        2: { buttons: '2' },
        3: { buttons: '1', action_b4: '00', areas_b4: '' },
      },
      device_informations: {
        1: { name: 'KEYPAD' },
        2: { name: 'MAIN DOOR', tipe: '1', prg_648: 'Y', card_opts: 'C', sitecode_1: '127', sitecode_r: 'Y' },
        3: { name: 'OFFICE', tipe: '1', private_door: 'Y' },
        4: { name: 'SAUNA', tipe: '1', comm_type: 'W', serial_num: '14005001', hasDoorModule: false },
        5: { name: 'LOBBY KEYPAD', tipe: '3', comm_type: 'N' },
        6: { name: 'CELLAR ZONES', tipe: '4', comm_type: 'N' },
        501: { name: 'GARAGE DOOR', tipe: '1' },
        505: { name: 'WAREHOUSE DOOR', tipe: '1' },
        801: { name: 'VPLEX 1', tipe: '6' },
      },
      user_codes: {
        1: { credential_id: '105001' },
        2: { credential_id: '105002' },
        3: { credential_id: '105003' },
        4: { credential_id: '105004' },
        10: { profile1: '004', temp: '1', temp_user: 'Y', start_date: day(-2), temp_date: day(5) },
        20: { profile1: '006' },
        21: { profile1: '006' },
        22: { profile1: '006' },
        23: { active: 'N' },
      },
      profiles: {
        ...itemsNamed('MASTER', 'STAFF', 'CLEANING'),
        4: { name: 'EVENT', temp_code: true },
        5: { name: 'OFFICE', private_doors: [3, 9] },
        6: { name: 'SPA MEMBERS', linked_profile_id: 7 },
      },
      time_schedules: {
        1: { name: 'OPENING HOURS', ...week(WEEKDAYS, { open: '08:00', close: '18:00' }) },
        2: { name: 'SATURDAY NIGHT', ...CLOSED, sat_open: '2000-01-08T22:00:00Z', sat_close: '2000-01-02T02:00:00Z' },
        3: {
          name: 'EVENING LIGHTS',
          ...week(WEEK, { open: '17:00', close: '23:00' }),
          ...bySun(WEEK, 'open', 'sunset', -15),
        },
        4: { name: 'CONFERENCE', temp_sched: 'Y', begin_date: day(-2), end_date: day(5) },
      },
    },
    5002: { user_codes: { 1: { credential_id: '105001', code: '1001' } } },
    5005: { zone_informations: { 3: { name: 'COLD ROOM' } } },
    5006: {
      favorites: { 3: { name: 'MOVIE NIGHT' } },
      favorite_schedules: { 4: MORNING },
      zwave_setups: {
        1: { name: 'CABIN LOCK', dvc_type: 'L', dvcsubtype: 'S' },
        2: { name: 'HEATER', dvc_type: 'T', dvcsubtype: 'A' },
        3: { name: 'SMART PLUG', dvc_type: 'S', dvcsubtype: 'N' },
        4: { name: 'GATE', dvc_type: 'B' },
        5: { name: 'REMOTE', dvc_type: 'C' },
        6: { name: 'SIREN', dvc_type: 'U' },
        7: { name: 'KETTLE', dvc_type: 'A' },
      },
    },
    5009: { system_options: { kpad_input: 'E' } },
    6207: { system_options: { kpad_input: 'D' } },
    5013: {
      system_options: { ent_dly_1: '030' },
      zone_informations: {
        ...itemsNamed('FRONT DOOR', 'KITCHEN DOOR', 'HALL MOTION', 'LIVING ROOM', 'BEDROOM'),
        6: { name: 'SMOKE UPSTAIRS' },
        7: { name: 'SMOKE CELLAR' },
        8: { name: 'GARAGE DOOR' },
      },
      output_informations: itemsNamed('SIREN', 'PORCH LIGHT'),
      user_codes: { ...itemsNamed('UNA', 'PAT'), 3: { name: 'CLEANER', temp: true }, 4: { name: 'DOG SITTER' } },
      // The house is armed while the family is out.
      schedules: { 1: week(WEEKDAYS, { close: '08:30', open: '17:00' }) },
      output_schedules: {
        1: null,
        2: { ...anyWeek(WEEK, { off: '23:00', on: '18:00' }), ...bySun(WEEK, 'on', 'sunset', 0) },
        3: anyWeek(WEEKEND, { on: '10:00', off: '18:00' }),
      },
      zwave_setups: {
        1: { name: 'FRONT LOCK', dvc_type: 'L', dvcsubtype: 'S' },
        2: { name: 'HALL LIGHT', dvc_type: 'S', dvcsubtype: 'M' },
        3: { name: 'PORCH LIGHT', dvc_type: 'S', dvcsubtype: 'B' },
        4: { name: 'THERMOSTAT', dvc_type: 'T', dvcsubtype: 'S' },
        5: { name: 'OLD LAMP', dvc_type: 'S', dvcsubtype: 'M', isDead: true },
      },
    },
    5017: { system_options: { house_code: '012' } },
    5023: {
      user_codes: {
        2: { credential_id: '105023' },
        12: { profile1: '004', temp: '1', temp_user: 'Y', start_date: day(-2), temp_date: day(5) },
      },
      profiles: {
        ...itemsNamed('MASTER', 'STAFF'),
        3: { name: 'VAULT', card_p_pin: true },
        4: { name: 'GUEST ARTIST', temp_code: true },
      },
    },
  };
  // The empty object lets callers ask for any concept. They get undefined, which leaves the
  // generated contents as they are.
  return details[panelId] ?? {};
};

/** Where a panel differs from the cloud's copy: it was changed at the keypad, or a change was not sent yet. */
export const AT_THE_PANEL: Readonly<Record<number, Details>> = {
  5001: {
    zone_informations: { 5: { name: 'LOBBY GLASS' } },
    user_codes: { 25: { name: 'NIGHT PORTER', code: '1025', user_pin: '9025', profile1: '002' } },
  },
  5005: { zone_informations: { 3: { name: 'ZONE 3' } } },
  5006: {
    favorites: { 2: { name: 'GOOD NIGHT' } },
    zwave_setups: { 8: { name: 'PORCH FAN', dvc_type: 'S', dvcsubtype: 'L' } },
  },
  5013: { zone_informations: { 2: { name: 'BACK DOOR' } }, system_options: { ent_dly_1: '060' } },
  5014: { communication: { acct_num: '12345' } },
  5016: { zone_informations: { 4: null } },
  5019: { communication: { acct_num: '12345' } },
};
