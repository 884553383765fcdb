/*
 * Covers two jobs of the modem report page in one run: withdrawing a requested upgrade, and
 * turning a modem found by search into a system for a new customer. The second part ends on the
 * form for the new system, which must already carry the SIM number of that modem.
 */
import { expect, test } from 'vitest';
import { openSite, useBrowser } from './browser';

useBrowser();

test('an unused modem is built into a new system, and a requested upgrade is cancelled', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/modem-reports');
  const upgrades = page.getByRole('region', { name: 'Requested Upgrades' });
  await upgrades.getByRole('button', { name: 'Cancel' }).first().click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  // Two must remain after one was withdrawn, so the test needs three requests at the start.
  await expect.poll(() => upgrades.getByRole('button', { name: 'Cancel' }).count()).toBe(2);

  await page.getByRole('searchbox', { name: 'Search' }).last().fill('9002');
  // The tags have to appear as plain characters. If they were rendered as markup, the cell would
  // be named just "old" and this wait would run out.
  await page.getByRole('cell', { name: '<b title=x>old</b>' }).waitFor();
  await page.getByRole('button', { name: 'Add System' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('Customer Name').fill('Shelf Test');
  await dialog.getByLabel('Customer Email').fill('shelf@home.example.com');
  await dialog.getByRole('button', { name: 'Create System' }).click();
  await expect.poll(() => page.getByLabel('SIM Number').inputValue()).toBe('89148000000000009002');
  await page.getByRole('heading', { name: 'New System for Shelf Test' }).waitFor();
});
