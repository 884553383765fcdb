/*
 * Edits the profiles of two panels, one of them offline, and records the writes that the page
 * sends. The record is compared at the end of a test, so a refused number, a discarded change or
 * an abandoned form must have sent nothing.
 */
import type { Page } from 'playwright-core';
import { beforeEach, expect, test } from 'vitest';
import { flip, openSite, useBrowser } from './browser';

useBrowser();
beforeEach(() => flip('speed', { factor: 0 }));

const profilesOf = (panel: number) =>
  `/app/customers/2001/control_systems/${panel}/panels/${panel}/programming/profiles`;

/**
 * Listens from the moment it is called, so it has to come before the first save. An entry is the
 * method with the profile's number, as in "POST 017".
 */
function at(page: Page) {
  const writes: string[] = [];
  page.on('request', (request) => {
    if (/PUT|POST/.test(request.method()) && /profiles(\/\d+)?\?/.test(request.url()))
      writes.push(`${request.method()} ${request.postDataJSON().profile.number}`);
  });
  return {
    writes,
    name: page.getByLabel('Profile Name'),
    press: (name: string) => page.getByRole('button', { name, exact: true }).click(),
    row: (name: string) => page.getByRole('row').filter({ hasText: name }),
    toList: () => page.getByRole('navigation', { name: 'Breadcrumb' }).getByText('Profiles').click(),
  };
}

test('a profile changes only when it is sent: a used number is refused, and leaving asks and discards', async () => {
  const page = await openSite('admin@example.com', profilesOf(5001));
  const { writes, name, press, row, toList } = at(page);

  await press('New Profile');
  await name.fill('NIGHT SHIFT');
  const number = page.getByLabel('Number', { exact: true });
  await number.fill('5');
  await press('Send Programming');
  await page.getByText('Another profile has this number').waitFor();
  await number.fill('17');
  await press('Send Programming');
  await row('NIGHT SHIFT').waitFor();

  await press('New Profile');
  await name.waitFor();
  await toList();
  // The new profile was left untouched, so going back to the list has asked nothing.
  await row('OFFICE').getByText('Edit').click();
  await page.getByLabel('SCHEDULE 5').check();
  await toList();
  await press('Keep Editing');
  await expect.poll(() => page.getByLabel('SCHEDULE 5').isChecked()).toBe(true);
  await toList();
  await press('Discard');
  await page.getByText('Showing 1 to 7 of 7').waitFor();
  await row('OFFICE').getByText('Edit').click();
  // The profile is opened anew to see that the discarded tick is gone from it too.
  await expect.poll(() => page.getByLabel('SCHEDULE 5').isChecked()).toBe(false);
  await press('Cancel');

  await row('SPA MEMBERS').getByText('View').click();
  await page.getByText('This profile is managed through Hearthview Access.').waitFor();
  for (const closed of ['Send Programming', 'Delete'])
    await expect.poll(() => page.getByRole('button', { name: closed, exact: true }).isDisabled()).toBe(true);
  // There is one write in the whole test: 17 was sent as 017, while 5 was refused before a request
  // went out.
  expect(writes).toEqual(['POST 017']);
});

test('a new profile of an offline panel is saved to the cloud, and found there under its own address', async () => {
  // The address names a profile that doesn't exist, and the page has to offer a new one.
  const page = await openSite('admin@example.com', `${profilesOf(5005)}/042/edit`);
  const { writes, name, press } = at(page);
  await page.getByText('This system has no profile 042').waitFor();
  await press('New Profile');
  await name.fill('COOKS');
  await press('Save Programming');
  await page.waitForURL(/profiles\/003\/edit$/);
  // The reload empties the form, so the name must be found again under the new address.
  await page.reload();
  await expect.poll(() => name.inputValue()).toBe('COOKS');
  expect(writes).toEqual(['POST 003']);
});
