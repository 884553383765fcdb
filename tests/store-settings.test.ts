/*
 * Changes the settings of a dealer's store and makes parts of the work fail on the way. Settings
 * on the tabs are collected and stored by one common save, whereas a location is stored at once
 * from its own dialog, and a payment account is connected on a page of its own. In each case a
 * failure must be reported and the user must be able to try again without losing what was typed.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { flip, hold, openSite, useBrowser } from './browser';

useBrowser();

const EDIT = '/app/dealers/741/store/edit';
const openTab = (page: Page, name: string) => page.getByRole('tab', { name }).click();
const save = (page: Page) => page.getByRole('button', { name: 'Save All Changes' }).click();

test('one save stores the changes of all tabs, and is complete only when every part was stored', async () => {
  const page = await openSite('admin@example.com', EDIT);
  await page.getByLabel('Email').fill('orders@example.com');
  await openTab(page, 'Service Areas');
  await page.getByLabel('Sell in Texas').click();
  await openTab(page, 'Items');
  await page.getByText('Keypads', { exact: true }).click();
  await page.getByLabel('Price of KP-7').fill('105');
  await openTab(page, 'Receivers');
  const port = page.getByLabel('Primary Port').first();
  // Above 65535, the highest port there is, so the first save must be refused although a different
  // tab is open by then.
  await port.fill('70000');
  await openTab(page, 'Settings');

  await save(page);
  await page.getByText('This value must be less than or equal to 65535').waitFor();
  // No tab is opened before this, so the refused save itself must have led back to the receivers.
  await port.fill('9090');
  await flip('calls', { path: 'dealers/741/items', method: 'PUT', status: 500 });
  // The same request is both held and set to fail. While it is held, the page must lock 'Cancel'
  // and warn against leaving, and the failure shows after the release.
  const items = await hold(page, 'dealers/741/items', 'PUT');
  await save(page);
  await expect.poll(() => page.getByRole('button', { name: 'Cancel' }).isDisabled()).toBe(true);
  await page.getByRole('link', { name: 'Dealer Dashboard' }).click();
  await page.getByText('Your changes are still being saved').waitFor();
  await page.getByRole('button', { name: 'Stay' }).click();
  await items.release();
  await page.getByText('Not Everything Could Be Saved').waitFor();
  // Nothing is typed again before the second save, so whatever wasn't stored must still be in the
  // form.
  await save(page);

  await page.getByRole('button', { name: 'Edit', exact: true }).first().waitFor();
  await expect.poll(() => page.getByLabel('Email').inputValue()).toBe('orders@example.com');
  await expect.poll(() => port.inputValue()).toBe('9090');
  await openTab(page, 'Service Areas');
  await expect.poll(() => page.getByLabel('Sell in Texas').isChecked()).toBe(true);
});

test('a location is stored at once, and only once after a lost answer; unsaved settings around it stay', async () => {
  const page = await openSite('admin@example.com', EDIT);
  await page.getByLabel('Email').fill('typed@example.com');
  await expect.poll(() => page.getByRole('button', { name: 'Delete Northstar Portland' }).isDisabled()).toBe(true);
  await page.getByRole('button', { name: 'Add address' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('Center Name').fill('Boston');
  await dialog.getByLabel('Address, Line 1').fill('1 Main Street');
  await dialog.getByLabel('City').fill('Boston');
  await dialog.getByLabel('State').fill('Massa');
  await page.getByRole('option', { name: 'Massachusetts' }).click();
  // Four digits, without the leading zero. The list must show the code as 02108.
  await dialog.getByLabel('ZIP Code').fill('2108');
  await dialog.getByLabel('Phone Number').fill('555-0100');
  // The answer is lost although the location was stored, so the user is told of a failure that the
  // server doesn't know of.
  await flip('calls', { path: 'installation_centers', method: 'POST', status: 0, done: true });
  await dialog.getByRole('button', { name: 'Save' }).click();
  await page.getByText('The Location Could Not Be Saved').waitFor();
  // The name changes between the two attempts, so the second has to update the stored location and
  // not merely be ignored as a repetition.
  await dialog.getByLabel('Center Name').fill('Boston East');
  await dialog.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Boston East').waitFor();
  // Counted by address, which both attempts share: a count of 2 would mean that the second attempt
  // had made another location.
  await expect.poll(() => page.getByText('Boston, MA 02108').count()).toBe(1);
  await expect.poll(() => page.getByLabel('Email').inputValue()).toBe('typed@example.com');
});

test('only users who have really connected a payment account are told so', async () => {
  const page = await openSite('admin@example.com', EDIT);
  const connect = page.getByRole('button', { name: 'Connect a Stripe account to your store' });
  await connect.waitFor();
  await flip('calls', { path: 'paymentServiceApiUrl', status: 500 });
  await connect.click();
  await page.getByText('The Stripe Account Could Not Be Connected').waitFor();
  await connect.click();
  await page.getByRole('heading', { name: 'Connect an account' }).waitFor();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await connect.waitFor();
  // After a cancelled connection the address must be that of the form again, and the message of
  // success must not appear.
  await expect.poll(() => page.url()).toMatch(/edit$/);
  await expect.poll(() => page.getByText('Stripe Account Connected!').count()).toBe(0);

  await connect.click();
  // `exact` is needed because 'Connect' is also the beginning of the longer label on the store's
  // button.
  await page.getByRole('button', { name: 'Connect', exact: true }).click();
  await page.getByText('Stripe Account Connected!').waitFor();
  await expect.poll(() => page.url()).toMatch(/edit$/);
});
