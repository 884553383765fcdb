/*
 * Presses keys on a mounted row and checks, by the events it emits, that one press of Delete asks
 * for exactly one deletion.
 */
import { mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { expect, test } from 'vitest';
import SwipeRow from './swipe-row.vue';

test('the Delete key deletes a row, and Backspace does not', async () => {
  const row = mount(SwipeRow, { props: { deletes: 'note "Ladder"' }, global: { plugins: [Quasar as never] } });
  await row.trigger('keydown', { key: 'Backspace' });
  // An event that was never emitted has no entry at all, not an empty list.
  expect(row.emitted('delete')).toBeUndefined();
  await row.trigger('keydown', { key: 'Delete' });
  expect(row.emitted('delete')).toHaveLength(1);
});
