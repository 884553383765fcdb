/*
 * Works on the customer page: editing the address, leaving during a save, moving a system to
 * somebody else and looking after app users. The helpers press and choose carry most steps, one
 * for buttons and one for the menu of a row. Where a save has to be caught halfway, hold is set up
 * before "Save" is pressed, begun is awaited before the page is left, and release lets the answer
 * through.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { hold, openSite, useBrowser } from './browser';

useBrowser();

const customer = (id: number, screen = '') => `/app/dealers/741/customers/${id}${screen}`;
/**
 * Takes the last match in the document, which decides when a dialog repeats the label of a button
 * behind it.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click();
/**
 * Opens the menu of one row and picks an entry. Quasar attaches its menus outside the element that
 * opens them, so the entry is looked for in the whole page and not in the row.
 */
const choose = async (page: Page, row: string, action: string) => {
  await press(page, `Actions for ${row}`);
  await page.locator('.q-menu').getByText(action, { exact: true }).click();
};

test('a customer who is saved unchanged keeps the address; another country asks for a new state and code', async () => {
  const page = await openSite('operator@example.com', customer(2003));
  await press(page, 'Edit');
  // The form has to be there before it is saved unchanged.
  await page.getByLabel('Postal Code').waitFor();
  await press(page, 'Save');
  await page.getByText('Dayton, OH').waitFor();
  await page.getByText('45402').waitFor();

  await press(page, 'Edit');
  await page.getByRole('combobox', { name: 'Country' }).click();
  await page.getByRole('option', { name: 'Canada' }).click();
  await press(page, 'Save');
  // The two empty fields are the state and the postal code, which are filled next; the city is
  // kept, as "Dayton, Ontario" shows.
  await expect.poll(() => page.getByText('This field is required').count()).toBe(2);
  await page.getByLabel('State/Province').fill('Ontario');
  await page.getByLabel('Postal Code').fill('K1A 0B1');
  await press(page, 'Save');
  await page.getByText('Dayton, Ontario').waitFor();
  await page.getByText('Canada').waitFor();
});

test('who goes back while a customer is being saved sees the saved values there', async () => {
  const page = await openSite('operator@example.com', customer(2003));
  await press(page, 'Edit');
  await page.getByLabel('City').fill('Troy');
  const save = await hold(page, 'customers/2003', 'PUT');
  await press(page, 'Save');
  // Going back earlier could leave the page before the request was sent, and then nothing would be
  // saved at all.
  await save.begun;
  await page.goBack();
  await press(page, 'Leave');
  // The old city proves that the page was shown before the save ended; only then may the answer
  // come and replace it with the new one.
  await page.getByText('Dayton, OH').waitFor();
  await save.release();
  await page.getByText('Troy, OH').waitFor();
});

test('who opens a customer again while it is being saved sees the saved values there', async () => {
  const page = await openSite('operator@example.com', customer(2004));
  await press(page, 'Edit');
  const city = page.getByLabel('City');
  await city.fill('Troy');
  const save = await hold(page, 'customers/2004', 'PUT');
  await press(page, 'Save');
  await save.begun;
  await page.goBack();
  await press(page, 'Leave');
  await press(page, 'Edit');
  // Read at once, without a poll, because it has to hold at this moment, before the release.
  expect(await city.count()).toBe(0); // the form waits for its save
  await save.release();
  await expect.poll(() => city.inputValue()).toBe('Troy');
});

test('a system moves to a customer who is found by name and street, and leaves the list', async () => {
  const page = await openSite('admin@example.com', customer(2007));
  await page.getByRole('heading', { name: 'Systems (150)' }).waitFor();
  await choose(page, 'Unit 1', 'Move System');
  // Parts are enough: a name, a house number and the beginning of a street.
  await page.getByRole('combobox', { name: 'Select Customer' }).pressSequentially('novak 380 ald');
  await page.getByRole('option', { name: 'Wes Novak' }).click();
  await press(page, 'Move System');
  await page.getByText(/from City Storage to Wes Novak, .+, .+\. Are you sure\?/).waitFor();
  await press(page, 'Yes');
  await page.getByRole('heading', { name: 'Systems (149)' }).waitFor();
  await expect.poll(() => page.getByRole('link', { name: 'Unit 1', exact: true }).count()).toBe(0);
  // Changes only what follows the # in the address, to get to the customer who received the
  // system.
  await page.goto(page.url().replace(/#.*/, `#${customer(2380)}`));
  await page.getByRole('link', { name: 'Unit 1', exact: true }).waitFor();
});

test('an app user who is locked out gets in again, one who left is deleted', async () => {
  const page = await openSite('admin@example.com', customer(2007));
  const lock = page.getByRole('img', { name: 'Account Locked' });
  await lock.waitFor();
  await choose(page, 'tenant04@home.example.com', 'Reset Password');
  await press(page, 'Confirm');
  // Waits until no lock is left on the page, so the list must hold just one locked user at the
  // start.
  await lock.waitFor({ state: 'detached' });
  await choose(page, 'tenant02@home.example.com', 'Delete');
  await press(page, 'Delete');
  await page.getByRole('heading', { name: 'App Users (11)' }).waitFor();
  await expect.poll(() => page.getByText('tenant02@home.example.com', { exact: true }).count()).toBe(0);
});
