/*
 * Mounts the cell with type `check` for booleans, their text forms and null, and compares the
 * labels of the images that are not hidden from screen readers. A value without a tick must leave
 * no such label.
 */
import { mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { expect, test } from 'vitest';
import ConvertBool from './convert-bool.vue';

test.each([
  [true, 'Yes'],
  ['true', 'Yes'],
  [false, undefined],
  ['false', undefined],
  [null, undefined],
])('a screen reader hears the tick for %o as %o', (value, said) => {
  const cell = mount(ConvertBool, { props: { value, type: 'check' }, global: { plugins: [[Quasar, {}]] } });
  const heard = cell.findAll('[role=img][aria-label]').filter((icon) => icon.attributes('aria-hidden') !== 'true');
  expect(heard.map((icon) => icon.attributes('aria-label'))).toEqual(said ? [said] : []);
});
