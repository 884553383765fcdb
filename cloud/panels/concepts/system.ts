/*
 * Describes the forms that exist once per system: its options, its reports, the lockout code and
 * what the keypads show. Many options are spread in by when, so they depend on family, model and
 * firmware. Rules of the user codes and zones read system_options.arm_mode and
 * system_options.kpad_input by path, which needs this concept to stay a single record and not a
 * list.
 */
import { hasWirelessSwitch } from '@/common/config/panel-models';
import type { Describe } from '../concept';
import { as, choice, flag, number, text, type Values, when } from '../fields';
import { type Kind, mayJoinKeypadBus } from '../models';

/**
 * The default is set after the spread, so it wins over one that as might bring. It is passed in
 * padded to three digits, as in '030'.
 */
const delay = (name: string, pattern: 'ENTRY_DELAY' | 'EXIT_DELAY', range: string, Default_Value: string) =>
  number(name, { ZEROPAD: 3, ...as(pattern, range), Default_Value });

/** Whether there is a field for the ZIP code by which the panel knows the weather, sunrise and sunset. */
const hasWeather = (kind: Kind) => kind.model !== 'SkyvaneV' || kind.since(172);

export const system_options: Describe = (kind) => {
  // Exit Delay is narrower than this condition, for ZN alone, while Closing Check goes to all
  // families but ZQ.
  const panel = kind.family !== 'Com';
  // Rules elsewhere depend on these codes: on ZQ, N allows user codes of 3 to 12 digits and A, H
  // and G ask for four, and zones disable their follow and report areas under A, H and G. A new
  // mode needs a place in those rules.
  const modes: Values = {
    Area: 'N',
    'All/Perimeter': 'A',
    'Home/Sleep/Away': 'H',
    ...(kind.family === 'ZQ' && { 'Home/Sleep/Away with Guest': 'G' }),
  };
  // zoneNumber tests the same two conditions, the keypad bus and 193, before it adds a rule on
  // kpad_input. If they drift apart, that rule may refer to a field that is not there. E and D
  // must also match ON_KEYPAD_BUS.
  const buses: Values = { None: 'N', ECP: 'E', ...(kind.since(201) && { DSC: 'D' }) };
  return {
    order: 40,
    full: true,
    fields: {
      arm_mode: choice('System', modes, 'N'),
      ...when(mayJoinKeypadBus(kind) && kind.since(193), { kpad_input: choice('Keypad Input', buses, 'N') }),
      ...when(panel, {
        ent_dly_1: delay('Entry Delay 1', 'ENTRY_DELAY', '30-250', '030'),
        ent_dly_2: delay('Entry Delay 2', 'ENTRY_DELAY', '30-250', '060'),
      }),
      ...when(kind.family === 'ZN', { exit_dly: delay('Exit Delay', 'EXIT_DELAY', '45-250', '060') }),
      ...when(panel, { time_chg: flag('Time Change', 'Y') }),
      gmt_zone: number('Hours from GMT', { ZEROPAD: 2, ...as('GMT_ZONE', '0-23'), Default_Value: '06' }),
      ...when(panel, {
        celsius: flag('Celsius'),
        eol: choice('EOL Resistor Value', { '1K': '1', '2.2K': '2' }, '1'),
      }),
      ...when(hasWirelessSwitch(kind.model), { use_9500: flag('Built-in 9500 Wireless') }),
      ...when(panel || (kind.model === 'NetvaneQ' && kind.version > 191), {
        house_code: number('House Code', { ZEROPAD: 3, ...as('HOUSE_CODE', '0-50'), Default_Value: '000' }),
      }),
      ...when(!kind.international && hasWeather(kind), {
        weather: text('Weather ZIP Code', 5, { PATTERN: '([0-9A-Za-z]{0,5})', Default_Value: '00000' }),
      }),
      ...when(kind.international, {
        weather_in: text('Weather ZIP Code', 10, { PATTERN: '([0-9A-Za-z]{0,10})', Default_Value: '0000000000' }),
        cntry_code: text('ISO Country Code', 2, { PATTERN: '([A-Z]{2})', Default_Value: 'US' }),
      }),
      ...when(kind.family !== 'ZQ', { close_chk: flag('Closing Check') }),
    },
  };
};

/**
 * The check-in field begins at 182, but at 683 for international firmware. since pairs 172 with
 * 672, so since(182) would let in 682, which the tests rule out.
 */
export const system_reports: Describe = (kind) => ({
  order: 50,
  full: true,
  fields: {
    zn_restorl: flag('Zone Restoral Reports', 'Y'),
    open_clse2: flag('Open/Close Enable Reports', 'Y'),
    abort: flag('Abort Reports', 'Y'),
    bypass: flag('Bypass Reports'),
    ambush: flag('Ambush Reports', 'Y'),
    ...when(kind.version >= (kind.international ? 683 : 182), { chk_in_prt: flag('Entry Check-In Protection', 'Y') }),
  },
});

export const lockout_code: Describe = () => ({
  order: 140,
  full: true,
  fields: {
    code: text('Lockout Code', 5, { Data_Type: 'Password', ...as('LOCKOUT_CODE', '0-65535'), Default_Value: '0' }),
  },
});

/** The troubles that the keypads show. */
export const status_list: Describe = (kind) =>
  kind.family === 'ZQ'
    ? {
        order: 55,
        full: true,
        fields: {
          zone_trbl: flag('Zone Trouble', 'Y'),
          byp_zones: flag('Bypassed Zones', 'Y'),
          dev_trbl: flag('Device Trouble', 'Y'),
          pwr_trbl: flag('Power Trouble', 'Y'),
          comm_trbl: flag('Communication Trouble', 'Y'),
        },
      }
    : undefined;

/** The menus that the keypads show. */
export const menu_display: Describe = (kind) =>
  kind.family === 'ZQ'
    ? {
        order: 57,
        full: true,
        fields: {
          arm_menu: flag('Arming Menu', 'Y'),
          zone_menu: flag('Zone Menu', 'Y'),
          out_menu: flag('Outputs Menu', 'Y'),
          user_menu: flag('Users Menu', 'Y'),
        },
      }
    : undefined;
