/*
 * Checks that a stored code never appears beside the wrong name after a user number has changed
 * hands. `open` loads a panel and offers `replace`, which swaps the user in the cloud. One test
 * covers the form, the other the list with and without stored codes.
 */
import { noteSeen } from '@/common/programming/identity/sight';
import { programmingCloud } from '@/common/programming/testing';
import { useReveal } from '@/common/programming/user-codes/reveal';
import { alerts } from '@/common/ui/alerts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type EffectScope, effectScope } from 'vue';
import { useRevealedCodes } from './revealed-codes';

let page: EffectScope;
beforeEach(() => void (page = effectScope()));
// Stops the watchers that `useRevealedCodes` started in this scope, so that they don't run on into
// the next test.
afterEach(() => page.stop());

/** A colleague gives the number of a user to somebody else. */
async function open(id: number, number: string) {
  const cloud = await programmingCloud();
  const panel = await cloud.loadPanel(id, ['user_codes']);
  const users = `apiUrl/v2/panels/${id}/user_codes`;
  return {
    panel,
    user: panel.user_codes!.find((one) => one.number === number)!,
    // Deletes first and then creates under the same number. `user` was found before and remains
    // the former one.
    async replace(): Promise<void> {
      await cloud.me('DELETE', `${users}/${number}`);
      await cloud.me('POST', users, { user_code: { number, name: 'INES PARK', code: '424242', profile1: '001' } });
    },
  };
}

test('a form shows the code of its user, and never that of the next one with the number', async () => {
  const { panel, user, replace } = await open(5001, '0008');
  noteSeen(panel, user);
  const { shown, toggle } = useReveal(panel, user);
  await toggle('code');
  expect(shown.code).toMatch(/^\d+$/);
  await toggle('code');
  // The code is hidden at this point, so the next toggle has to reveal it anew and meets INES
  // PARK.
  await replace();
  await toggle('code');
  expect([shown.code, alerts.at(-1)?.text]).toEqual([
    undefined,
    'User Code 0008 USER 8 is now INES PARK. The code is not shown.',
  ]);
});

test.each([
  ['short', 5001, '0008', '424242'],
  ['long', 5002, '1234', ''], // this system stores no codes
])('a %s list shows codes beside the names of those who have them', async (...[, id, number, code]) => {
  const { panel, user, replace } = await open(id, number);
  await replace();
  const revealed = page.run(() => useRevealedCodes(panel))!;
  // Adds the former user, so the number is among the rows even if it isn't in the last three.
  revealed.rows = panel.user_codes!.slice(-3).concat(user);
  revealed.isOn = true;
  const nameNow = () => panel.pristine.user_codes!.find((one) => one.number === number)!.name;
  // Polls because the watchers first notice the other user, read the list again and only then
  // fetch its codes.
  await expect.poll(() => [nameNow(), revealed.codes.get(number)]).toEqual(['INES PARK', code]);
});
