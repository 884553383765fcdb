/*
 * Checks where a system is placed on the map, with an editor that has the real field rules. Each
 * test first waits until the customer's record has arrived, because the search falls back to that
 * address, and then compares both the coordinates and what has become of the address in the form.
 */
import { UserService } from '@/common/session/user-service';
import { fieldRules } from '@/common/systems/editor/field-rules';
import { openEditor } from '@/common/systems/editor/testing';
import { expect, test } from 'vitest';
import { findSite } from './coverage-map';

/**
 * With one digit, closeTo accepts less than 0.05 degrees of difference, so 30.3 matches 30.27 but
 * 30.33 does not.
 */
const AUSTIN = { latitude: expect.closeTo(30.27, 1), longitude: expect.closeTo(-97.74, 1) };

test('a system without coordinates is found by its address, which stays as it was typed', async () => {
  const { editor, leave } = await openEditor([fieldRules], 5016, 2004);
  await expect.poll(() => UserService.customerInfo?.id).toBe(2004);
  const { address_1, city, postal_code } = editor.controlSystem;
  expect(postal_code).toBeFalsy();
  expect(await findSite(editor)).toMatchObject(AUSTIN);
  expect(editor.controlSystem).toMatchObject({ address_1, city, postal_code });

  editor.controlSystem.city = 'Dayton'; // a town to which the customer's postal code doesn't belong
  expect(await findSite(editor)).toBeUndefined();
  leave();
});

test('a new system without an address gets that of its customer', async () => {
  const { editor, leave } = await openEditor([fieldRules], 'new', 2004);
  await expect.poll(() => UserService.customerInfo?.id).toBe(2004);
  expect(await findSite(editor)).toMatchObject(AUSTIN);
  expect(editor.controlSystem.postal_code).toBe(UserService.customerInfo!.postal_code);
  leave();
});
