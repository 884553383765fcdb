/*
 * Checks how a dealer's on-demand prices are edited, saved and kept. Saving depends on valid
 * prices and on a connected payment account, and connecting leads away from the form, so the tests
 * look at what the form holds after the return, once with a session that ended on the way. The
 * last test adds options, which come into being at once and not with a save.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { flip, openSite, signInSite, useBrowser } from './browser';

useBrowser();

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

test('prices are saved once they are right and the dealer can be paid', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/monitoring/ondemand/edit');
  // One cent above the highest price allowed, so the save below has to be refused.
  await page.getByLabel('Price of option 1').fill('1000000');
  expect(await page.getByRole('button', { name: 'Add Option' }).count()).toBe(0); // three are the most
  await press(page, 'Save All Changes');
  await page.getByText('Price must be between $0.00 and $999,999.99').waitFor();
  // One attempt to save reports both obstacles, the price and the missing account.
  await page.getByText('Connect a Stripe account before saving.').waitFor();

  await press(page, 'Connect a Stripe account to On-Demand');
  await press(page, 'Connect');
  await page.getByText('Stripe Account Connected!').waitFor();
  // Even the refused price comes back after connecting, now formatted as money, so the dealer can
  // correct it.
  await expect.poll(() => page.getByLabel('Price of option 1').inputValue()).toBe('$1,000,000.00');
  await page.getByLabel('Price of option 1').fill('12.5');
  // Without exact, the label would also match "Price of option 3", since names are otherwise
  // compared as parts and without regard to case.
  await page.getByLabel('Option 3', { exact: true }).click();
  await page.getByLabel('Price of option 3').fill('21');
  await page.getByLabel('Test Report').click();
  await press(page, 'Save All Changes');
  await page.getByRole('row', { name: '3 $21.00 Yes' }).waitFor();
  await page.getByRole('row', { name: '1 $12.50 Yes' }).waitFor();
  await page.getByRole('row', { name: 'Test Report Yes' }).waitFor();
});

test('prices outlast a session that ends while the dealer is with the payment service', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/monitoring/ondemand/edit');
  const price = page.getByLabel('Price of option 1');
  await price.fill('12.5');
  await page.getByLabel('Test Report').click();
  // The click toggles whatever state the box had, so the result is read here and compared after
  // the new sign-in.
  const isTicked = await page.getByLabel('Test Report').isChecked();
  await press(page, 'Connect a Stripe account to On-Demand');
  const connect = page.getByRole('button', { name: 'Connect', exact: true });
  await connect.waitFor();
  // The button has to be there before the session is revoked, so that the click on it is the first
  // step taken without a session.
  await flip('session', { email: 'admin@example.com', action: 'revoke' });
  await connect.click();
  await signInSite(page, 'admin@example.com');
  await expect.poll(() => price.inputValue()).toBe('$12.50');
  expect(await page.getByLabel('Test Report').isChecked()).toBe(isTicked);
});

test('a new option is on offer at once, also when the answer is lost', async () => {
  const page = await openSite('admin@example.net', '/app/dealers/381/monitoring/ondemand');
  await press(page, 'Edit');
  await press(page, 'Add Option');
  await page.getByLabel('Price of option 1').waitFor();
  // Set after the first option was added, so that it hits the second one. The page gets no usable
  // answer, yet the option must appear.
  await flip('calls', { path: 'DealerCharges', method: 'POST', status: 0, done: true });
  await press(page, 'Add Option');
  await page.getByLabel('Price of option 2').waitFor();
  await press(page, 'Cancel');
  // Leaving the editor with Cancel does not take the new option back, because adding it was not
  // part of the unsaved changes.
  await page.getByRole('row', { name: '2 $9.95 Yes' }).waitFor();
  await expect.poll(() => page.getByText('Could Not Create New Option').count()).toBe(0);
});
