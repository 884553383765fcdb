/*
 * Describes the areas of a panel and, for the ZQ family, the settings shared by its areas. The
 * arming mode in the system options drives the list: it limits which numbers an area can have, and
 * in the modes with fixed areas it also supplies names and the treatment of bad zones.
 */
import { type Describe, nameLength } from '../concept';
import {
  as,
  choice,
  defaultBy,
  flag,
  is,
  itemNumber,
  itemRange,
  number,
  overrideBy,
  text,
  when,
  within,
} from '../fields';
import type { Kind } from '../models';

/** The numbers that areas can have in each arming mode. */
const areasOf = (kind: Kind): Record<string, string> => {
  // The smaller of the mode's limit and the panel's own count wins: with 4 areas, G gives "1-4"
  // and A gives "1-2". A panel with one area gets "1" in each mode.
  const count = (most: number) => (kind.areas === 1 ? '1' : `1-${Math.min(most, kind.areas)}`);
  return { N: count(kind.areas), A: count(2), H: count(3), G: count(6) };
};

/** How many areas there are in the arming modes all/perimeter ("A") and home/sleep/away ("H"). */
export const FIXED_AREAS: Readonly<Record<string, number>> = { A: 2, H: 3 };
/** The names of these areas, and what they do with bad zones. */
export const AREA_NAMES = { '01': 'PERIMETER', '02': 'INTERIOR', '03': 'BEDROOMS' };
/**
 * The values are those of the Bad Zones choice below: the perimeter refuses to arm, the other two
 * bypass.
 */
export const AREA_BAD_ZONES = { '01': 'R', '02': 'B', '03': 'B' };
/**
 * True in modes A and H, where the defaults by number apply.
 */
const whenFixed = is('system_options.arm_mode', ...Object.keys(FIXED_AREAS));

export const area_informations: Describe = (kind) => ({
  order: 111,
  full: true,
  list: true,
  fields: {
    number: itemNumber(
      areasOf(kind).N,
      2,
      overrideBy(
        'system_options.arm_mode',
        Object.fromEntries(
          Object.entries(areasOf(kind)).map(([mode, range]) => [mode, { DISPLAY: itemRange(range, 2) }]),
        ),
      ),
    ),
    name: text('Name', nameLength(kind), {}, defaultBy('number', AREA_NAMES, whenFixed)),
    ...when(kind.family === 'ZQ', { acct_num: text('Account Number', 5, as('ACCOUNT_NUMBER', '1-65535')) }),
    auto_arm: flag('Auto Arm'),
    auto_disrm: flag('Auto Disarm'),
    bad_zn: choice(
      'Bad Zones',
      { Bypass: 'B', Force: 'F', Refuse: 'R' },
      'B',
      defaultBy('number', AREA_BAD_ZONES, whenFixed),
    ),
  },
});

export const system_area_information: Describe = (kind) =>
  kind.family === 'ZQ'
    ? {
        order: 110,
        full: true,
        title: 'Area Information',
        fields: {
          area_sch: flag('Area Schedules'),
          close_chk: flag('Closing Check'),
          morn_ambsh: number('Morning Ambush', { MAXLENGTH: 2, ...within('0-15'), Default_Value: '0' }),
          exit_dly: number('Exit Delay', { ZEROPAD: 3, ...as('EXIT_DELAY', '45-250'), Default_Value: '060' }),
        },
      }
    : undefined;
