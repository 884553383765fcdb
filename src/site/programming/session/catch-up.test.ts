/*
 * Checks that lists changed by a colleague are read again when the user returns to the window. One
 * catch-up is used for a short and a long list by swapping the `panel` and `shown` variables it
 * reads through functions.
 */
import type { ConceptKey } from '@/common/config/panel-concepts';
import { programmingCloud } from '@/common/programming/testing';
import { afterEach, expect, test } from 'vitest';
import { effectScope, nextTick } from 'vue';
import { useCatchUp } from './catch-up';

const screen = effectScope();
afterEach(() => screen.stop());

async function leaveAndReturn(): Promise<void> {
  // Returning only counts after leaving, so both changes are played, with a tick after each.
  for (const value of ['hidden', 'visible']) {
    Object.defineProperty(document, 'visibilityState', { value, configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
    await nextTick();
  }
}

test("a colleague's users appear when one returns to the list, and thousands are only read if their number differs", async () => {
  const { loadPanel, me, calls } = await programmingCloud();
  const lists: ConceptKey[] = ['user_codes', 'profiles'];
  const [short, long] = [await loadPanel(5003, lists), await loadPanel(6146, lists)];
  let panel = short;
  let shown: readonly ConceptKey[] = ['user_codes'];
  const catchUp = screen.run(() =>
    useCatchUp(
      lists,
      () => panel,
      () => shown,
    ),
  )!;
  const add = (number: string) =>
    me('POST', `apiUrl/v2/panels/${panel.panel_id}/user_codes`, {
      user_code: { number, name: 'COLLEAGUE', code: `77${number.slice(-2)}`, profile1: '1' },
    });
  const names = () => panel.user_codes!.filter(({ name }) => name === 'COLLEAGUE').length;

  await add('0011');
  await leaveAndReturn();
  await expect.poll(names).toBe(1);

  // Nothing is shown during this return, so the list is only marked as behind. The explicit
  // `catchUp` below must then read it.
  shown = []; // an editor is open
  await add('0012');
  await leaveAndReturn();
  shown = lists;
  await catchUp();
  expect(names()).toBe(2);

  panel = long;
  calls.length = 0;
  await leaveAndReturn();
  // The two requests are for the last item and the one after it. The length is the same, so the
  // list itself is not read.
  await expect.poll(() => calls.filter((call) => call.includes('user_codes'))).toHaveLength(2);
  await add('9999');
  await leaveAndReturn();
  await expect.poll(names).toBe(1);
});
