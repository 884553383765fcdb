/*
 * Describes the forms for user codes and, for ZQ alone, for the profiles that give users their
 * rights. user_codes joins a common part with either large or small: ZQ users point to up to four
 * profiles, while other users carry their own areas and level. The limits for the length of a code
 * come from digits, and on ZQ they follow the arming mode in system_options.
 */
import { isLargestZQ } from '@/common/config/panel-models';
import { type Describe, nameLength } from '../concept';
import {
  choice,
  type Display,
  type Field,
  type Fields,
  flag,
  itemNumber,
  number,
  overrideBy,
  text,
  toggle,
  when,
  within,
} from '../fields';
import type { Kind } from '../models';

/**
 * digits(4, 4) asks for exactly four digits and shows four stars; digits(3, 12) shows six stars,
 * which say nothing about the length. Both set the same four properties, so one result can fully
 * replace the other in an override.
 */
const digits = (least: number, most: number): Display => ({
  PATTERN: least === most ? `\\d{${least}}` : `\\d{${least},${most}}`,
  PLACEHOLDER: least === most ? '*'.repeat(least) : '******',
  MAXLENGTH: most,
  VALIDATION_MSG: least === most ? `Enter ${least} digits.` : `Enter ${least} to ${most} digits.`,
});

/** Has no name, because the print sheet prints every field that has one. */
const code = (kind: Kind): Field => {
  if (kind.family !== 'ZQ') return { DISPLAY: digits(4, 4) };
  // N is spelled out although it equals the starting value, because clients do not undo an
  // override: without it, going from H back to N would leave the code at four digits.
  const byMode = overrideBy('system_options.arm_mode', {
    N: { DISPLAY: digits(3, 12) },
    'A|H|G': { DISPLAY: digits(4, 4) },
  });
  return { DISPLAY: digits(3, 12), RULES: [byMode] };
};

/**
 * From 191 on, the Temp User flag and a start date take the place of the expiry time; the end date
 * is there before and after.
 */
const large = (kind: Kind): Fields => ({
  ...Object.fromEntries([1, 2, 3, 4].map((place) => [`profile${place}`, text(`Profile ${place}`, 3, { ZEROPAD: 3 })])),
  ...when(kind.since(191), { temp_user: flag('Temp User'), start_date: text('Start', 30) }),
  temp_date: text('End', 30),
  ...when(!kind.since(191), { expiretime: text('Expiry Time', 30) }),
  ...when(kind.since(172), { active: flag('Active', 'Y') }),
});

/**
 * A new user begins with all areas: '1' for a kind with one area, '1-8' for a kind with eight.
 */
const small = (kind: Kind): Fields => ({
  areas: text('Areas', 100, { Default_Value: kind.areas === 1 ? '1' : `1-${kind.areas}` }),
  user_level: choice('User Level', { Master: '9', Standard: '6' }, '6'),
  arm_only: toggle('Arm Only'),
  temp: toggle('Temporary'),
});

/**
 * The label is laid over a copy of the number's DISPLAY, so the rest of it stays. initial also
 * holds keys that have no field here, such as user_id, and for ZQ temp, which only small offers as
 * a toggle.
 */
export const user_codes: Describe = (kind) => ({
  order: 150,
  list: true,
  fields: {
    number: {
      ...itemNumber(`1-${kind.users}`, 4),
      DISPLAY: { ...itemNumber(`1-${kind.users}`, 4).DISPLAY, NAME: 'User Number' },
    },
    name: text('User Name', nameLength(kind)),
    code: code(kind),
    user_pin: { DISPLAY: digits(1, 6) },
    ...(kind.family === 'ZQ' ? large(kind) : small(kind)),
    snd_to_lks: flag('Send to Locks'),
  },
  initial: {
    code: '',
    user_pin: '',
    code_fill: 'F',
    stl_status: null,
    user_id: null,
    ...(kind.family === 'ZQ' && { temp: '0', expiretime: '', credential_id: '' }),
  },
});

const RIGHTS: Readonly<Record<string, string>> = {
  arm: 'Arm',
  disarm: 'Disarm',
  alrm_silnc: 'Alarm Silence',
  snsr_reset: 'Sensor Reset',
  lckdwn: 'Lockdown',
  d_lck_ulck: 'Door Lock/Unlock',
  door_accss: 'Door Access',
  arm_areas: 'Armed Areas',
  outputs_on: 'Outputs On/Off',
  zone_stat: 'Zone Status',
  bypass: 'Bypass Zones',
  zone_monit: 'Zone Monitor',
  systm_stat: 'System Status',
  systm_test: 'System Test',
  profiles: 'Profiles',
  user_codes: 'User Codes',
  xtend: 'Extend',
  scheds: 'Schedules',
  set_time: 'Set Time',
  disp_event: 'Display Events',
  srvc_req: 'Service Request',
  fire_drill: 'Fire Drill',
  temp_code: 'Temp Code',
  anti_pass: 'Anti-Passback',
  easy_arm: 'Easy Arm/Disarm',
  sec_lang: 'Use Secondary Language',
};

/**
 * The lists of areas and schedules have just a label, without a pattern or choices, and begin as
 * empty arrays. private_doors is in initial for each version, but its field appears only from 202
 * on. Each entry of RIGHTS becomes a toggle under its own key.
 */
export const profiles: Describe = (kind) => {
  if (kind.family !== 'ZQ') return undefined;
  return {
    order: 160,
    list: true,
    fields: {
      number: itemNumber('1-99', 3),
      name: text('Profile Name', 32),
      rearm_dly: number('Rearm Delay', { MAXLENGTH: 3, ...within('0-720'), Default_Value: '0' }),
      out_grp: number('Output Group', { MAXLENGTH: 3, ...within('0-20'), Default_Value: '0' }),
      ...when(isLargestZQ(kind.model) && kind.since(172), {
        inactivuad: number('Inactive User Audit Days', { MAXLENGTH: 3, ...within('0-425'), Default_Value: '0' }),
      }),
      accessible_areas: { DISPLAY: { NAME: 'Access Areas' } },
      armable_areas: { DISPLAY: { NAME: 'Arm / Disarm Areas' } },
      accessible_schedules: { DISPLAY: { NAME: 'Access Schedules' } },
      ...when(kind.since(202), { private_doors: { DISPLAY: { NAME: 'Private Doors' } } }),
      ...Object.fromEntries(Object.entries(RIGHTS).map(([key, name]) => [key, toggle(name)])),
      ...when(kind.since(183), { card_p_pin: toggle('Card Plus PIN'), wifi_setup: toggle('WiFi Setup') }),
      ...when(kind.since(171), { tech_user: toggle('Tech User') }),
      ...when(kind.since(181), { lkdn_ovrrd: toggle('Lockdown Override') }),
      ...when(kind.since(182), { dual_auth: toggle('Dual Authority') }),
    },
    initial: { accessible_areas: [], armable_areas: [], accessible_schedules: [], private_doors: [] },
  };
};
