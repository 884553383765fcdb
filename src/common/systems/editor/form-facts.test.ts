/*
 * Opens the editor for stored panels, with editing allowed, and compares what
 * `whereAccountChanges` returns: the text passed in, its own hint, or nothing.
 */
import { expect, test } from 'vitest';
import { fieldRules } from './field-rules';
import { whereAccountChanges } from './form-facts';
import { openEditor } from './testing';

test.each([
  ['is connected', 5013, 2002, 'On the site'],
  ['has never connected', 5014, 2002, 'Can be changed in Full Programming'],
  ['has the number only to be read there', 5005, 2001, undefined],
  ['can only be programmed at its keypad', 5021, 2006, undefined],
  ['is only cameras, so that the form changes it', 5012, 2001, undefined],
])('the form says where the account of a panel is changed that %s', async (_, id, customer, where) => {
  // Without `mayEdit` the function returns undefined at once, and the last three rows would prove
  // nothing.
  const { editor, leave } = await openEditor([fieldRules, () => ({ mayEdit: true })], id, customer);
  expect(whereAccountChanges(editor, 'On the site')).toBe(where);
  leave();
});
