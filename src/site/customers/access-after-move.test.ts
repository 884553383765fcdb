/*
 * Checks the sentences that accessAfterMove builds, from a panel with few users to a system with
 * cameras alone.
 */
import { signIn } from '@/two-people/play';
import { expect, test } from 'vitest';
import { accessAfterMove } from './access-after-move';

// Columns: description, system id, former customer's id, pattern for the answer.
test.each([
  ['few users', 5013, 2002, /: UNA, .+ and \d more\. The former/],
  ['thousands of users', 6146, 2007, /: all that its panel has\. The former/],
  ['a panel that was never connected', 5018, 2006, /^The panel was never connected, so its user codes are not known/],
  ['only cameras', 5012, 2001, /^The former/],
  ['nobody in the app', 5015, 2003, /: .+\.$/],
])('who moves a system with %s hears who can still use it, and who no longer can', async (_, id, customer, told) => {
  await signIn();
  expect(await accessAfterMove(id, customer)).toMatch(told);
});
