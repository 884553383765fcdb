/*
 * Takes one bulk change from choosing its options and systems to the result of each system. The
 * systems are picked in a dialog whose selection counts only after Save, so the same dialog is
 * opened again to show that Cancel leaves the saved two alone. Sending then needs a reason and a
 * confirmation. The results are read after the clock has been moved on, and one system must fail
 * while the other succeeds.
 */
import { expect, test } from 'vitest';
import { flip, openSite, useBrowser } from './browser';

useBrowser();

test('a change for chosen systems is sent once it has a reason, and tells which of them refused it', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/mass-programming/new');
  const dialog = page.getByRole('dialog');
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const find = (customer: string) => dialog.getByPlaceholder('Search...').fill(customer);

  await page.getByRole('combobox', { name: 'System Type' }).click();
  await page.getByRole('option', { name: 'ZQ Series' }).click();
  await button('System Options').click();
  await page.getByLabel('Include Entry Delay 1').click();

  // A double click must still open one dialog. The dialog locator is strict, so with two dialogs
  // the next steps would fail.
  await button('Add Systems').dblclick();
  await find('pine');
  await dialog.getByLabel('Main Lodge').click();
  await find('bright');
  await dialog.getByLabel('Laboratory').click();
  await button('Save').click();
  await page.getByText('2 Systems Selected').waitFor();
  await button('Add Systems').click();
  await find('pine');
  await button('Select all 207 systems').click(); // also the systems that the search hides
  // The search for pine is still active: of the 207 selected systems 5 are listed, which leaves
  // 202 not shown.
  await dialog.getByText('207 of 207 Systems Selected, 202 not shown').waitFor();
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  await dialog.waitFor({ state: 'detached' });
  // The 207 were cancelled, so the count has to be the 2 saved before.
  await page.getByText('2 Systems Selected').waitFor();

  await button('Send').click();
  await page.getByText('This field is required').waitFor();
  await page.getByLabel('Reason for Change').fill('A longer way');
  await button('Send').click();
  await page.getByText('make these changes to 2 systems?').waitFor();
  await button('Ok').click();
  await page.getByRole('cell', { name: 'Pending' }).waitFor();
  // Sets the time two minutes ahead (120,000 ms) once the change is seen as pending, and before
  // its results are opened.
  await flip('clock', { now: String(Date.now() + 120_000) });
  await page.getByRole('link', { name: 'View' }).first().click();
  await page
    .getByRole('row', { name: 'Brightwater Clinic Laboratory Failed to Update Connection timed out' })
    .waitFor();
  await expect.poll(() => page.getByRole('row', { name: 'Main Lodge Successfully Updated' }).count()).toBe(1);
});
