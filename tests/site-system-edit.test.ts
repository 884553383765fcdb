/*
 * Fills in, saves and reads the edit form of a control system as users with different rights. An
 * administrator creates a system and its SIM, and refreshes the zones of an existing one while the
 * form has an error. An operator must see the form without prices, and a technician must find it
 * locked. Several checks rest on where the focus goes, because the form leads the user to a
 * missing value that way.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openSite, useBrowser } from './browser';

useBrowser();

const NEW = '/app/customers/2002/control_systems/new/edit/';
const LODGE = '/app/customers/2001/control_systems';

/**
 * The list has to be opened before its options can be found. Names match on a part of the text,
 * ignoring case, so `option` must fit a single entry, or Playwright refuses the click.
 */
async function choose(page: Page, field: string, option: string): Promise<void> {
  await page.getByRole('combobox', { name: field }).click();
  await page.getByRole('option', { name: option }).click();
}

test('a new system is made with its SIM, and Save leads to what it lacks', async () => {
  const page = await openSite('admin@example.com', NEW);
  const name = page.getByLabel('System Name');
  const total = page.getByText(/^\s*Total/);
  await page.getByRole('button', { name: 'Save' }).last().click();
  await expect.poll(() => name.evaluate((field) => field === document.activeElement)).toBe(true);
  // These keys go to whatever has the focus, not to `name`, so the text lands in the right field
  // only because the failed save moved the focus there.
  await page.keyboard.type('Beach House');
  await choose(page, 'System Type', 'ZN40');
  await choose(page, 'Connection Type', 'Cellular');
  await page.getByLabel('Account Number').fill('777');
  await page.getByLabel('SIM Number').fill('89148000000000000001');
  await page.getByRole('button', { name: 'Get Status' }).click();
  await page.getByText('Status: New').waitFor();
  await page.getByText('Needs Rate Plan, SMS Package').waitFor();
  // Kept for comparison: the test doesn't check the new amount, just that choosing a rate plan
  // changes it.
  const before = await total.textContent();
  await choose(page, 'Rate Plan', '313 ($5.00/mo)');
  await expect.poll(() => total.textContent()).not.toBe(before);
  await choose(page, 'SMS Package', 'None');
  await page.getByRole('button', { name: 'Activate Cellular Device' }).click();
  await page.getByText('Status: Active').waitFor();
  await page.getByRole('button', { name: 'Save' }).last().click();
  // The address of the form ends in `new/edit/` and doesn't match. One that ends in digits, such
  // as `control_systems/7`, shows that the system now has a number of its own.
  await page.waitForURL(/control_systems\/\d+$/);
  await page.getByRole('button', { name: 'Beach House' }).waitFor();
});

test('a refresh of the zones closes their list when the form is wrong, and leads there', async () => {
  const page = await openSite('admin@example.com', `${LODGE}/5002/edit/`);
  await page.getByRole('checkbox', { name: 'Sensor Activity' }).click();
  await page.getByRole('button', { name: 'Edit Zones' }).click();
  await page.getByRole('checkbox', { name: '003 - ZONE 3' }).click();
  await page.keyboard.press('Escape');
  // The form writes '003 ZONE 3' and the list '003 - ZONE 3', so this text can't be mistaken for
  // the entry in the list.
  await page.getByText('003 ZONE 3').waitFor({ state: 'hidden' });
  // The empty name is what makes the form wrong, so the refresh below has to give way to the
  // error.
  await page.getByLabel('System Name').fill('');
  await page.getByRole('button', { name: 'Edit Zones' }).click();
  await page.getByRole('button', { name: 'Refresh' }).click();
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
  await expect.poll(() => page.evaluate(() => document.activeElement?.textContent)).toContain('Is Missing');
});

test('who may not see prices is neither shown nor asked for them, and who may not edit can only read', async () => {
  const operator = await openSite('operator@example.com', '/app/dealers/741/dashboard');
  const asked: string[] = [];
  // The listener is added before the form is opened, so that the requests made while it loads are
  // recorded.
  operator.on('request', (request) => asked.push(request.url()));
  // The part before the # is kept, so this changes the route inside the loaded page rather than
  // loading the site again.
  await operator.goto(`${operator.url().split('#')[0]}#${LODGE}/5007/edit/`);
  // Both fields must be there before prices are looked for, as a page that is still empty would
  // show none either.
  await operator.getByLabel('SIM Number').waitFor();
  await operator.getByRole('combobox', { name: 'Rate Plan' }).waitFor();
  await expect.poll(() => operator.locator('main').innerText()).not.toMatch(/\$|Free/);
  expect(asked.filter((url) => url.includes('/DealerCharges/list/'))).toEqual([]);

  const staff = await openSite('kvr.tech@example.org', `${LODGE}/5007/edit/`);
  const name = staff.getByLabel('System Name');
  await name.waitFor();
  await expect.poll(() => name.isEditable()).toBe(false);
  await expect.poll(() => staff.getByRole('checkbox', { name: 'Geofencing' }).isDisabled()).toBe(true);
  await expect.poll(() => staff.getByRole('button', { name: 'Save' }).count()).toBe(0);
});
