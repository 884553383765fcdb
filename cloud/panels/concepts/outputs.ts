/*
 * Describes the forms for outputs, their groups, the events that switch them, the bell and the
 * favorites; a concept that a kind does not have is undefined. outputPattern is the one rule for
 * what may be entered as an output, and outputNumber wraps it in a three-character field with 000
 * for none. Zones and keyfobs use them as well, so a change to the pattern reaches those forms
 * too.
 */
import { hasZonesOnly, isSkyvane } from '@/common/config/panel-models';
import { type Describe, nameLength } from '../concept';
import {
  choice,
  type Field,
  flag,
  hide,
  is,
  itemNumber,
  number,
  serial,
  text,
  type Values,
  when,
  within,
} from '../fields';
import type { Kind } from '../models';
import { patternOfRange } from '../range-pattern';

/**
 * Gives two-digit numbers from 01 up to the count; the padding makes codes such as F01 fit the
 * favorites part of outputPattern.
 */
const numbered = (count: number) => Array.from({ length: count }, (_, place) => String(place + 1).padStart(2, '0'));

/** What can be chosen as an output: outputs, favorites (F01), output groups (G01) and the strikes of doors (D01). */
export const outputPattern = (kind: Kind): string => {
  // Outside this family, groups and doors are refused. The parentheses around the whole result
  // keep its alternatives together when anchors are added. A kind without outputs falls back to
  // the range '0', which leaves no numbered output to enter.
  const groups = kind.family === 'ZQ' ? '|G(0[1-9]|1[0-9]|20)|D(0[1-9]|1[0-6])' : '';
  return `(0{1,3}|${patternOfRange(kind.outputs ?? '0')}|F(0[1-9]|1[0-9]|20)${groups})`;
};

export const outputNumber = (kind: Kind, name: string): Field =>
  text(name, 3, {
    ZEROPAD: 3,
    PATTERN: outputPattern(kind),
    VALIDATION_MSG: `Enter an output of the system, or 000 for none.`,
    Default_Value: '000',
  });

export const output_informations: Describe = (kind) => {
  if (!kind.outputs) return undefined;
  // Without wired outputs there is no wireless field to switch, so initial holds 'Y' and this rule
  // does not hide the wireless settings. Where both sorts exist, a new output begins with 'N' and
  // they are hidden.
  const wired = hide(is('wireless', 'N'));
  const supervised = choice('Supervision Time', { None: '0', '3 min': '1', '60 min': '2', '240 min': '3' }, '3', wired);
  return {
    order: 80,
    full: true,
    list: true,
    fields: {
      number: itemNumber(kind.outputs, 3),
      name: text('Name', nameLength(kind)),
      ...when(kind.wiredOutputs > 0 && !!kind.wirelessOutputs, { wireless: flag('Wireless') }),
      ...when(!!kind.wirelessOutputs, {
        serial_num: serial(wired),
        out_supv: supervised,
        tripwbell: flag('Trip with Bell', 'N', wired),
      }),
    },
    initial: { wireless: kind.wiredOutputs > 0 ? 'N' : 'Y' },
  };
};

export const output_groups: Describe = (kind) =>
  kind.family === 'ZQ'
    ? {
        order: 90,
        full: true,
        list: true,
        fields: {
          number: itemNumber('1-20', 2),
          name: text('Name', nameLength(kind)),
          ...Object.fromEntries(
            Array.from({ length: 8 }, (_, place) => [`output_${place + 1}`, outputNumber(kind, `Output ${place + 1}`)]),
          ),
        },
      }
    : undefined;

export const output_options: Describe = (kind) => {
  const outputs: Values = kind.outputs ? { 'Output 1': '001', 'Output 2': '002' } : {};
  const favorites = Object.fromEntries(numbered(20).map((one) => [`Favorite ${Number(one)}`, `F${one}`]));
  // This family picks from a fixed list: None, outputs 001 and 002 if the kind has outputs, and
  // favorites F01 to F20. The others type a value that outputPattern checks. Both begin at 000.
  const which = (name: string) =>
    kind.family === 'Com' ? choice(name, { None: '000', ...outputs, ...favorites }, '000') : outputNumber(kind, name);
  const small = kind.family === 'Com';
  return {
    order: 70,
    full: true,
    fields: {
      ...when(!hasZonesOnly(kind.model), { comm_fail: which('Communication Failure Output') }),
      arm: which('Armed Output'),
      ...when(kind.model !== 'NetvaneV', { disarm_out: which('Disarmed Output') }),
      ...when(isSkyvane(kind.model), { r_arm_out: which('Remote Arming Output') }),
      ...when(!small, {
        hm_per_out: which('Armed Perimeter/Home Output'),
        all_aw_out: which('Armed All/Away Output'),
      }),
    },
  };
};

export const bell_options: Describe = (kind) => {
  if (kind.family === 'Com') return undefined;
  // Spreading false adds nothing, so Temporal 4 is offered just to ZQ from 183 on.
  const actions: Values = {
    Steady: 'S',
    Pulse: 'P',
    'Temporal 3': 'T',
    ...(kind.family === 'ZQ' && kind.since(183) && { 'Temporal 4': '4' }),
    None: 'N',
  };
  return {
    order: 65,
    full: true,
    fields: {
      bell_out: outputNumber(kind, 'Bell Output'),
      burg_actn: choice('Burglary Bell Action', actions, 'S'),
      fire_actn: choice('Fire Bell Action', actions, 'T'),
      panic_actn: choice('Panic Bell Action', actions, 'S'),
      emerg_actn: choice('Emergency Bell Action', actions, 'S'),
      aux1_actn: choice('Auxiliary 1 Bell Action', actions, 'S'),
      aux2_actn: choice('Auxiliary 2 Bell Action', actions, 'S'),
      bell_time: number('Bell Cutoff Time', { MAXLENGTH: 2, ...within('0-60'), Default_Value: '10' }),
    },
  };
};

export const favorites: Describe = (kind) => ({
  order: 75,
  list: true,
  fields: { number: itemNumber('1-20', 3), name: text('Name', nameLength(kind)) },
});
