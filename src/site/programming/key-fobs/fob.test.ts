/*
 * Checks what a key fob gets by itself and what its fields accept. The first tests call the
 * function for the first values directly. The next one applies edits to a live fob and looks at
 * the fields that follow. The last one runs typed areas through the form rules.
 */
import { validate } from '@/common/forms/rules';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { expect, test } from 'vitest';
import { effectScope, reactive } from 'vue';
import { areasInput, firstValues } from './fob';
import { useFob } from './use-fob';

test.each([
  ['H', '4', { action_b1: '01', areas_b1: '1,2,3', action_b2: '05', press_tm2: '1', areas_b3: '1', action_b4: '02' }],
  ['A', '2', { areas_b1: '1,2', action_b2: '00', out_act_b2: 'O', action_b3: '00', areas_b4: '1,2' }],
  ['G', '2', { areas_b1: '1,2,3,4,5,6' }],
  ['N', '1', { action_b1: '05', areas_b1: '', action_b4: '00' }],
])('a fob in mode %s with %s buttons begins with its own settings', (mode, buttons, expected) => {
  expect(firstValues(mode, buttons)).toMatchObject({ ...expected, buttons, user_num: '', kf_serial: '05' });
});

test('other arming modes and numbers of buttons have no first values', () => {
  expect(firstValues('X', '4')).toEqual({});
  expect(firstValues('H', '3')).toEqual({});
});

/**
 * Button 2 differs from the first values, which are 05, 0 and S. So a field that was put back can
 * be told from one that was begun anew.
 */
const STORED = {
  ...firstValues('H', '4'),
  number: '31',
  user_num: '00012',
  kf_serial: '0512345',
  action_b2: '09',
  output_b2: '005',
  out_act_b2: 'P',
};
// `isNew` stands before `buttons` because Object.assign sets them in this order, and the handler
// for `buttons` reads it.
test.each<[string, Item[], Item]>([
  ['another number of buttons', [{ buttons: '1' }], { user_num: '', kf_serial: '05', action_b1: '05' }],
  [
    'another number of buttons of a new fob',
    [{ isNew: true, buttons: '1' }],
    { user_num: '00012', kf_serial: '0512345', action_b1: '05' },
  ],
  ['the stored number of buttons again', [{ buttons: '1' }, { buttons: '2' }, { buttons: '4' }], STORED],
  ['a favorite', [{ output_b2: 'F01' }], { out_act_b2: 'S', user_num: '00012' }],
  ['the stored output again', [{ output_b2: 'F01' }, { output_b2: '005' }], STORED],
  ['another action after a favorite', [{ output_b2: 'F01' }, { action_b2: '01' }], { out_act_b2: 'S' }],
])('what follows in a key fob from %s', (_, edits, expected) => {
  // A copy, as STORED is also the pristine record that the edits are compared with.
  const fob = reactive({ ...STORED });
  const panel = { system_options: { arm_mode: 'H' }, pristine: { keyfobs: [STORED] } } as unknown as Panel;
  const scope = effectScope();
  scope.run(() => useFob(panel, fob));
  // Nothing is awaited here, so what follows must happen within each assignment.
  for (const edit of edits) Object.assign(fob, edit);
  scope.stop();
  expect(fob).toMatchObject(expected);
});

test.each([
  ['ZQ180', '1-8', true],
  ['ZQ180', '1,9', false],
  ['ZQ580', '1,17,32', true],
  ['ZQ580', '33', false],
  ['ZN40', '1,2,3,4,5,6', true],
  ['ZN40', '1,2,3,4,5,6,1', false],
])('the areas of a button on a %s: %s', (panel_model, areas, isRight) => {
  // Mode N has no named areas, so a pattern can only come from the lists by model. ZN40 has no
  // list and gets the short one, with at most six entries.
  const input = areasInput({ panel_model, system_options: { arm_mode: 'N' } } as unknown as Panel);
  expect('pattern' in validate(areas, input)).toBe(!isRight);
});
