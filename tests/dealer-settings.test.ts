/*
 * Fills in a new dealer with one gap after another and presses Save each time, following the focus
 * to whatever is missing. A listener notes the requests that change dealers or referral templates,
 * and the list at the end proves that the failed offer did not lead to a second dealer.
 */
import { expect, test } from 'vitest';
import { openSite, useBrowser } from './browser';

useBrowser();

test('Save opens the tab where something is missing, and a new dealer whose offer fails is not made twice', async () => {
  const page = await openSite('kvr.admin@example.org', '/app/dealers/new/settings-new');
  const made: string[] = [];
  page.on('request', (request) => {
    const { pathname } = new URL(request.url());
    // Keeps the method and the path after the version, without a number at the end: a POST to
    // "/v2/dealers" becomes "POST dealers".
    if (request.method() !== 'GET' && /dealers|ReferralTemplates/.test(pathname))
      made.push(`${request.method()} ${pathname.replace(/^.*\/v\d\/|\d+$/g, '')}`);
  });
  const save = () => page.getByRole('button', { name: 'Save' }).first().click();

  await page.getByLabel('Name', { exact: true }).fill('Lakeside Alarm');
  await page.getByRole('checkbox', { name: 'Customer Referrals' }).click();
  await save();
  // Matches only while the field has the focus, so it also proves that Save opened the right tab
  // and went there.
  await page.locator(':focus[name=CustomerMessage]').fill('One month free');
  await page.getByLabel('New Customer Offer').fill('A free camera');
  await save();
  await page.locator(':focus[name=dealer_code]').fill('70741');
  await page.getByLabel('Velsor License Number').fill('4711');
  await page.getByRole('tab', { name: 'Account' }).click();
  await save();
  const refused = page.locator('.q-field').filter({ hasText: 'Has Already Been Taken' });
  await refused.getByLabel('Velsor Wireless Account Number').fill('79999');

  await page.route('**/ReferralTemplates*', (route) => route.fulfill({ status: 500 }), { times: 1 });
  await save();
  await page.getByText('Unable to Save Customer Referral').waitFor();
  await save();
  await page.getByRole('button', { name: 'Edit' }).waitFor();
  await expect.poll(() => page.getByLabel('Name', { exact: true }).inputValue()).toBe('Lakeside Alarm');
  // The first POST of the dealer is refused because of the account number, and the second one
  // succeeds. The offer fails once and is sent again. A third "POST dealers" would be the
  // duplicate.
  expect(made).toEqual(['POST dealers', 'POST dealers', 'POST ReferralTemplates', 'POST ReferralTemplates']);
});
