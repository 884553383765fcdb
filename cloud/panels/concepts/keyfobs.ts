/*
 * Describes the form for keyfobs, or gives undefined for a kind without them. Next to the fields
 * of the fob itself, button builds one group for each of four places, and the place number is part
 * of each key, so the rules of one button read only its own action. All four groups are there
 * whatever the number of buttons chosen.
 */
import type { Describe } from '../concept';
import { choice, type Fields, group, hide, is, isNot, itemNumber, number, text, type Values } from '../fields';
import type { Kind } from '../models';
import { outputPattern } from './outputs';

const BUTTON_ACTIONS: Values = {
  None: '00',
  Arm: '01',
  Disarm: '02',
  Panic: '05',
  'Panic 2-Button': '06',
  Emergency: '07',
  'Emergency 2-Button': '08',
  Output: '09',
};

const button = (kind: Kind, title: string, place: number): Fields => {
  const action = `action_b${place}`;
  // The codes for None, Arm and Disarm hide the output fields. With '01' the areas and the press
  // time stay visible; with '05' it is the press time, the output and its action.
  const noOutput = hide(is(action, '00', '01', '02'));
  return group(title, {
    [action]: choice('Button Action', BUTTON_ACTIONS, '00'),
    [`press_tm${place}`]: choice('Press Time', { Short: '0', Long: '1' }, '0', hide(is(action, '00'))),
    [`areas_b${place}`]: text('Areas', 100, {}, hide(isNot(action, '01', '02'))),
    [`output_b${place}`]: number('Output', { ZEROPAD: 3, PATTERN: outputPattern(kind), Default_Value: '0' }, noOutput),
    [`out_act_b${place}`]: choice(
      'Output Action',
      { Steady: 'S', Pulse: 'P', Momentary: 'M', Off: 'O' },
      'S',
      noOutput,
    ),
  });
};

export const keyfobs: Describe = (kind) => {
  if (!kind.keyfobs) return undefined;
  return {
    order: 130,
    full: true,
    list: true,
    fields: {
      number: itemNumber(kind.keyfobs, 3),
      user_num: number('User Number', { ZEROPAD: 5, PATTERN: '([0-9]{0,5})', Default_Value: '' }),
      kf_serial: text('Serial Number', 8, { Default_Value: '05' }),
      sup_time: choice('Supervision Time', { None: '0', '60 min': '2', '240 min': '3' }, '0'),
      buttons: choice('Number of Buttons', { 1: '1', 2: '2', 4: '4' }, '4'),
      ...['Top', 'Left', 'Right', 'Bottom'].reduce<Fields>(
        (fields, title, place) => ({ ...fields, ...button(kind, title, place + 1) }),
        {},
      ),
    },
  };
};
