/*
 * Tries the ways in which typed text could be lost: leaving a dialog, the end of a session, a save
 * that fails late, and signing out. The tests use real devices and customers of the phone and the
 * site, and compare the field with what was typed once the disturbance is over.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { endSession, flip, hold, openPhone, openSite, signIn, signInSite, useBrowser } from './browser';

useBrowser();

const DEVICES = '/dealer/741/customer/2002/controlsystem/5013/zwave';
const SYSTEM = '/app/customers/2002/control_systems/5013';
/**
 * Takes the last match, because the page below a dialog may have a button with the same name, and
 * the dialog comes later in the document.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click();

const TECH = 'tech@example.com';
const ADMIN = 'admin@example.com';
const openDevice = (page: Page) => page.getByRole('listitem').first().click();

// Each row brings its own ways to open the front end, to open the dialog and to sign in, so that
// one test body serves both.
test.each([
  ['phone', 'Name', TECH, () => openPhone(TECH, DEVICES), openDevice, signIn],
  ['site', 'Content', ADMIN, () => openSite(ADMIN, SYSTEM), (page: Page) => press(page, 'Add'), signInSite],
] as const)(
  'on the %s a dialog asks before unsaved text is lost, and has it again after a new sign-in',
  async (_, label, email, open, openDialog, enter) => {
    const page = await open();
    await openDialog(page);
    const field = page.getByRole('dialog').getByLabel(label);
    await field.fill('Back door');
    for (const leave of [() => page.keyboard.press('Escape'), () => page.evaluate(() => history.back())]) {
      await leave();
      await press(page, 'Keep Editing');
      // The question has to be gone before the next way of leaving is tried, or the second round
      // could answer the first question.
      await page.getByText('Discard Changes?').waitFor({ state: 'detached' });
    }
    await endSession(email, page.getByRole('button', { name: 'Save', exact: true }));
    await field.waitFor({ state: 'detached' });
    await enter(page, email);
    await expect.poll(() => field.inputValue()).toBe('Back door');
  },
);

test('a save that is refused once its dialog is left leads back to what was typed', async () => {
  const page = await openPhone(TECH, DEVICES);
  await openDevice(page);
  const name = page.getByRole('dialog').getByLabel('Name');
  await name.fill('Porch');
  await flip('calls', { path: 'zwave', method: 'PATCH', status: 500 });
  // The failure and the hold are both prepared before Save is pressed. The dialog can thus be left
  // while the request is pending, and the refusal arrives when nobody is looking at the dialog any
  // more.
  const save = await hold(page, 'zwave', 'PATCH');
  await press(page, 'Save');
  await press(page, 'Close');
  await press(page, 'Leave');
  await save.release();
  await press(page, 'Show');
  await expect.poll(() => name.inputValue()).toBe('Porch');
});

test('signing out asks about unsaved text, ends the session in all tabs, and leaves no token', async () => {
  const page = await openSite(ADMIN, '/app/dealers/741/customers/2002/edit');
  const city = page.getByLabel('City');
  await city.fill('Typed');
  // Waiting begins before the click, so the new tab can not be missed. It belongs to the same
  // browser context and so shares the session.
  const opened = page.context().waitForEvent('page');
  await page.getByRole('link', { name: 'Dealer Dashboard' }).click({ modifiers: ['Control'] });
  const other = await opened;
  await other.getByRole('banner').waitFor();
  // In the second round the check at the top shows that "Keep Editing" has left both the text and
  // the session alone. "Discard" then really signs out.
  for (const answer of ['Keep Editing', 'Discard']) {
    await expect.poll(() => city.inputValue()).toBe('Typed');
    await page.getByRole('button', { name: 'Your account' }).click();
    await page.getByText('Sign Out').click();
    await press(page, answer);
  }
  await page.getByLabel('Email').waitFor();
  // Runs inside the page and lists the addresses of all that the browser still records as loaded.
  // A token in a query would be readable there after the sign-out.
  const calls = () => performance.getEntriesByType('resource').map(({ name: url }) => url);
  expect((await page.evaluate(calls)).filter((url) => url.includes('auth_token='))).toEqual([]);
  await other.getByText('Your session has ended').waitFor();
});
