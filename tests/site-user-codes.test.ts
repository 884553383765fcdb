/*
 * Edits users, codes and cards of a panel and compares the requests this causes with the expected
 * ones. `at` gives each test its locators and a running list of requests, which it has to start
 * recording before the actions of interest. The tests wait for the tables to show a change before
 * the next step, since a row found too early would still be the old one.
 */
import type { Page } from 'playwright-core';
import { beforeEach, expect, test } from 'vitest';
import { endSession, flip, openSite, signInSite, useBrowser } from './browser';

useBrowser();
// The promise is returned, so a test starts only after the speed has been set.
beforeEach(() => flip('speed', { factor: 0 }));

const codesOf = (customer: number, system: number) =>
  `/app/customers/${customer}/control_systems/${system}/panels/${system}/programming/user_codes`;

function at(page: Page) {
  const calls: string[] = [];
  page.on('request', (request) => {
    // The match stops at a question mark: a PUT to `user_codes/0013?a=1` is recorded as 'PUT
    // user_codes/0013'. For other addresses `exec` gives null, the empty array leaves `what`
    // undefined, and nothing is recorded.
    const [, what] = /(user_codes[^?]*|credentials[^?]*)/.exec(request.url()) ?? [];
    if (what) calls.push(`${request.method()} ${what}`);
  });
  // Of the regions with this name, those without a table are dropped, and `last` takes the latest
  // of the rest in the document.
  const table = (name: string) =>
    page
      .getByRole('region', { name })
      .filter({ has: page.locator('table') })
      .last();
  return {
    calls,
    name: page.getByLabel('User Name'),
    press: (name: string) => page.getByRole('button', { name, exact: true }).click(),
    users: table('User Codes'),
    cards: table('Unassigned Cards'),
  };
}

test('a card gets a new user, is replaced by another card, and is deleted with its user', async () => {
  const page = await openSite('admin@example.com', codesOf(2009, 5023));
  const { calls, name, press, users, cards } = at(page);
  await cards.getByRole('row', { name: '700011' }).getByText('Create User').click();
  await name.fill('courier');
  await press('Send');
  await page.getByLabel('Search').first().fill('courier');
  const courier = users.getByRole('row', { name: 'COURIER' });
  await courier.getByText('700011').waitFor();
  await cards.getByText('700011').waitFor({ state: 'detached' });

  await courier.getByText('Edit').click();
  await press('Change Card');
  await press('Yes');
  await page.getByLabel('Card Number').fill('700013');
  await page.getByRole('option', { name: '700013' }).click();
  await press('Send');
  await courier.getByText('700013').waitFor();

  await press('Delete User COURIER');
  await press('Confirm');
  await courier.waitFor({ state: 'detached' });
  await page.getByText('Showing 1 to 10 of 10').waitFor();
  await expect
    .poll(() => calls.filter((call) => !/^GET|refresh$/.test(call)))
    .toEqual([
      'POST user_codes',
      'PUT user_codes/0013',
      'DELETE credentials/105011',
      'DELETE user_codes/0013',
      'DELETE credentials/105013',
    ]);
});

test('after a new sign-in the name is back, and the code, which is never kept, is missed', async () => {
  const page = await openSite('admin@example.com', `${codesOf(2001, 5001)}/0005/edit`);
  const { name, press, users } = at(page);
  await name.fill('SAM LEE');
  await page.getByRole('textbox', { name: 'User Code' }).fill('60799');
  await endSession('admin@example.com', page.getByRole('button', { name: 'Send', exact: true }));
  await signInSite(page, 'admin@example.com');
  await expect.poll(() => name.inputValue()).toBe('SAM LEE');
  await press('Send');
  // The name alone came back, so the first 'Send' has to stop and ask for the code. After 'Leave
  // as it was', the second one goes through without it.
  await page.getByText('What you typed here was not kept. Please type it again.').waitFor();
  await press('Leave as it was');
  await press('Send');
  await users.getByText('SAM LEE').waitFor();
});

test('one of 10,000 tenants is renamed, and the others are read once', async () => {
  const page = await openSite('admin@example.com', codesOf(2007, 6146));
  const { calls, name, press, users } = at(page);
  await page.getByText('of 9,990').waitFor();
  await page.getByLabel('Search').first().fill('tenant 9876');
  // Emptied in place, because the listener keeps adding to this same array. The requests of the
  // first page load don't count from here on.
  calls.length = 0;
  const tenant = users.getByRole('row', { name: 'TENANT 9876' });
  await tenant.getByText('Edit').click();
  await page.getByRole('textbox', { name: 'User Code' }).waitFor();
  await page.goBack(); // nothing was typed, so nothing is asked
  await tenant.getByText('Edit').click();
  await name.fill('new tenant 9876');
  await press('Send');
  await users.getByText('NEW TENANT 9876').waitFor();
  // The form is opened twice, yet a single GET comes before the PUT. One more follows it, to read
  // the result of the change.
  await expect.poll(() => calls).toEqual(['GET user_codes', 'PUT user_codes/9876', 'GET user_codes']);
});
