/*
 * Records each write of a profile that the page requests while profiles are added, edited and
 * abandoned. The screens show that the steps worked, but the recorded list at the end is the real
 * proof: it holds the two changes that were sent, in their order, and nothing from the refused or
 * the discarded one.
 */
import { expect, test } from 'vitest';
import { flip, openPhone, useBrowser } from './browser';

useBrowser();

test('a profile changes only when it is sent: a used number is refused, and going back discards', async () => {
  await flip('speed', { factor: 0 });
  const page = await openPhone(
    'tech@example.com',
    '/dealer/741/customer/2001/controlsystem/5001/programming/5001/profiles',
  );
  const writes: string[] = [];
  page.on('request', (request) => {
    // Matches the list address as well as that of a single profile, such as profiles? and
    // profiles/12?, but not other requests with longer paths.
    if (/PUT|POST/.test(request.method()) && /profiles(\/\d+)?\?/.test(request.url()))
      writes.push(`${request.method()} ${request.postDataJSON().profile.number}`);
  });
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  const row = (name: string) => page.locator('.q-item').filter({ hasText: name }).first();
  const list = page.getByRole('heading', { name: 'Profile List' });

  await press('New Profile');
  await page.getByLabel('Profile Name').fill('NIGHT SHIFT');
  const number = page.getByLabel('Number', { exact: true });
  await number.fill('5');
  await press('Send');
  // Number 5 is refused before a request goes out, otherwise it would appear in the recorded
  // writes.
  await page.getByText('Another profile has this number').waitFor();
  await number.fill('17');
  await press('Send');
  await row('NIGHT SHIFT').waitFor();
  await list.waitFor();

  await row('OFFICE').click();
  await row('Arm/Disarm Areas').click();
  await page.getByRole('switch', { name: 'Access Area 1' }).click();
  // This Escape closes the choice of areas only. The second one leaves the profile and brings up
  // the question answered with Discard.
  await page.keyboard.press('Escape');
  // Switching off area 1 leaves 2 to 8, so the profile must start with all eight areas.
  await page.getByText('2,3,4,5,6,7,8', { exact: true }).waitFor();
  await page.keyboard.press('Escape');
  await press('Discard');
  await list.waitFor();

  await row('STAFF').click();
  await page.getByLabel('Profile Name').fill('EVERYBODY');
  await press('Send');
  await row('EVERYBODY').waitFor();
  await list.waitFor();
  // The typed 17 is sent as 017. An entry for OFFICE would mean that the discarded change had been
  // sent.
  await expect.poll(() => writes).toEqual(['POST 017', 'PUT 002']);
});
