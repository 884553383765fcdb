/*
 * Follows a programming template from the form to the panel, on the site and on the phone, for
 * existing and new systems. Small helpers press buttons, pick options and wait for titles, and
 * order fills in a whole new system for the tests on automatic programming. Those tests slow the
 * programming down, act while it runs, let time go by with passed, and then check what the page
 * shows.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { flip, openPhone, openSite, passed, slowDown, useBrowser } from './browser';

useBrowser();

/**
 * Takes the last match in document order, so a button in a dialog added after the page wins over
 * one of the same name beneath it. The exact name keeps 'Save' from also matching 'Save Changes'.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click();
async function pick(page: Page, field: string, choice: string): Promise<void> {
  await page.getByLabel(field).last().click();
  const option = page.getByRole('option', { name: choice, exact: true });
  await option.click();
  await option.waitFor({ state: 'detached' }); // while the list closes, it still takes the clicks on what lies below
}
const titled = (page: Page, name: string) => page.getByRole('heading', { name, level: 1, exact: true }).waitFor();

test('on the site a template is sent to a panel, and cancelling it keeps everything that was typed', async () => {
  const page = await openSite('admin@example.com', '/app/customers/2001/control_systems/5008/edit/');
  await page.getByLabel('System Name').fill('Cabin Three');
  await press(page, 'Programming Templates');
  await pick(page, 'Available Templates', 'Cabin (NET)');
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
  // Escape closed the dialog without sending, and the name typed before it opened must still be in
  // the form.
  await expect.poll(() => page.getByLabel('System Name').inputValue()).toBe('Cabin Three');
  await press(page, 'Programming Templates');
  // Slowed before sending, so that the "Initiated" message and the disabled button last long
  // enough to be seen; passed(30) then brings the end.
  await slowDown();
  await press(page, 'Send Template');
  await page.getByText('Auto Programming Initiated').waitFor();
  await expect.poll(() => page.getByRole('button', { name: 'Programming Templates' }).isDisabled()).toBe(true);
  await passed(30);
  await page.getByText('Auto Programming Complete').waitFor();
  await page.getByRole('heading', { name: 'Cabin Three' }).waitFor();
});

test('on the phone a new system is saved with its SIM activated, and programmed', async () => {
  const page = await openPhone('tech@example.com', '/dealer/741/customer/2002/systems-list');
  await press(page, 'New System');
  await page.getByLabel('System Name').fill('Beach House');
  await pick(page, 'System Type', 'ZN40');
  await pick(page, 'Connection Type', 'Cellular');
  await page.getByLabel('Account Number').fill('4712');
  await page.getByLabel('SIM Number').fill('89148000000000000001');
  await press(page, 'Programming Templates');
  await page.getByRole('radio', { name: 'Home Standard' }).click();
  await press(page, 'Activation');
  await press(page, 'Get Status');
  await press(page, 'Activate');
  // The first Activate is refused because no SMS package is chosen yet; the same button works once
  // one is picked.
  await page.getByText('This field is required').waitFor();
  await pick(page, 'SMS Package', 'Package 1');
  await press(page, 'Activate');
  // Set just before Send Default, so that the POST which saves the system is the call that fails.
  // The user then sends the template again from its dialog, without typing the system in anew.
  await flip('calls', { path: 'control_systems', method: 'POST', status: 0, done: true });
  await press(page, 'Send Default');
  await page.getByText('The Template Could Not Be Sent').waitFor(); // and not that there are errors to fix
  await press(page, 'Programming Templates');
  await press(page, 'Send Template');
  await titled(page, 'Fast Programming');
  await press(page, 'App Users');
  await press(page, 'Finished');
  await titled(page, 'Customer Summary');
  // Going back twice checks the history after Finished: first to Fast Programming, then to the
  // list, which must show the new system.
  await press(page, 'Back');
  await titled(page, 'Fast Programming');
  await press(page, 'Back');
  await page.getByText('Beach House').waitFor();
});

/**
 * Shared by three tests, with the labels that differ passed in: the site has 'Save' and 'Network
 * Address', the phone 'Save System' and 'Net Addr.'. It returns while programming is still under
 * way, so a caller can act in the middle of it and then call passed(30).
 */
async function order(page: Page, save: string, address: string): Promise<void> {
  await page.getByLabel('System Name').fill('Boat House');
  await pick(page, 'System Type', 'ZN40');
  // Ticked before the template is picked, as the choice of template belongs to automatic
  // programming.
  await page.getByText('Auto Program').click();
  await pick(page, 'Programming Template', 'Home Standard (CELL)');
  await pick(page, 'Connection Type', 'Network');
  await page.getByLabel('Account Number').fill('4713');
  await page.getByLabel('Serial Number').fill('00004713');
  await page.getByLabel(address).fill('10.0.0.8');
  await slowDown();
  await press(page, save);
  await page.getByText('Auto Programming Initiated').waitFor();
  await flip('speed'); // what comes next waits for the panel
}

test('on the site, the page of a new system shows its functions once automatic programming has ended', async () => {
  const page = await openSite('admin@example.com', '/app/customers/2002/control_systems/new/edit/');
  await order(page, 'Save', 'Network Address');
  // Seen before the time passes, which shows that the function buttons below appear because
  // programming ended and were not there from the start.
  await page.getByText('Offline', { exact: true }).waitFor();
  await passed(30);
  await page.getByRole('button', { name: 'ARM ALL', exact: true }).waitFor();
  await page.getByRole('button', { name: 'Backup Now' }).waitFor();
});

test('on the phone, so does its overview, even if another screen is open at that moment', async () => {
  const page = await openPhone('tech@example.com', '/dealer/741/customer/2002/systems-list');
  await press(page, 'New System');
  await order(page, 'Save System', 'Net Addr.');
  // Leaves the overview before programming ends, so it has to be up to date on return even though
  // it was not on screen at that moment.
  await page.getByText('Zones', { exact: true }).click();
  await page.getByRole('button', { name: 'Connect Panel' }).waitFor();
  await passed(30);
  await press(page, 'Back');
  await page.getByText('System Analytics').waitFor();
});

test('text that is typed during automatic programming stays', async () => {
  const page = await openPhone('tech@example.com', '/dealer/741/customer/2002/systems-list');
  await press(page, 'New System');
  await order(page, 'Save System', 'Net Addr.');
  await press(page, 'Edit');
  await page.getByLabel('System Name').fill('Boat House Two');
  await passed(30);
  // Shows that the page has taken in the end of programming. Saving after that proves that the
  // refresh did not overwrite the name typed meanwhile.
  await page.getByText('System Version').waitFor();
  await press(page, 'Save Changes');
  await titled(page, 'Boat House Two');
});
