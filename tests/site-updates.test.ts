/*
 * Orders firmware updates in bulk and checks what the pages offer before, during and after. Orders
 * are held back or made to fail by the helpers from './browser', which have to be set before the
 * click or page load that sends the request. The counter above each list then tells which systems
 * are still offered, and the other tests cover failed reading, a failed panel and a parent
 * dealer's rights.
 */
import { expect, test } from 'vitest';
import { flip, hold, openSite, takeTroubles, useBrowser } from './browser';

useBrowser();

test('an update continues when its page is left, and its systems are not offered again', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/bulk_remote_update');
  const counter = page.getByText(/^Showing/);
  const findUnits = () => page.getByRole('searchbox').fill('City Storage');
  await findUnits();
  // The search finds 133 systems at first. The update takes 10 of them, which leaves the 123
  // expected after the return.
  await expect.poll(() => counter.textContent()).toContain('of 133 ');
  await page.getByLabel('Choose all on this page').click();
  await findUnits();
  await page.getByRole('button', { name: 'Update Selected Systems' }).click();
  // The hold must be in place before 'Confirm' sends the order. It keeps the update unfinished
  // while the page is left and opened again.
  const order = await hold(page, 'SchedulerJobGroups', 'POST');
  await page.getByRole('button', { name: 'Confirm' }).click();
  await page.getByText(/^\d+ of 10$/).waitFor();

  await page.getByRole('link', { name: 'Dealer Dashboard' }).click();
  await page.getByText(/^\d+ of 10$/).waitFor({ state: 'detached' });
  await page.goBack();
  await page.getByRole('heading', { name: 'Bulk Remote Update' }).waitFor();
  await findUnits();
  // The order is still held here, so the 10 systems must be left out already while they are being
  // submitted, not just after success.
  await expect.poll(() => counter.textContent()).toContain('of 123 ');
  await order.release();
  await page.getByText('Panel Updates Were Successfully Submitted.').waitFor();

  await page.goto(page.url().replace('bulk_remote_update', 'remote_update_dealer_dashboard/light'));
  await page.getByRole('heading', { name: 'Remote Update Status' }).waitFor();
  await page.getByRole('searchbox').fill('214');
  await expect.poll(() => counter.textContent()).toContain('of 10 ');
});

test('a failure to read the firmware versions is reported, and can be tried again', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/dashboard');
  // The failure is set up on the dashboard, because the next page reads the versions as soon as it
  // opens. It is not lifted before 'Try Again', which succeeds all the same.
  await flip('calls', { path: 'panelfirmwares', status: 503 });
  await page.goto(page.url().replace('dashboard', 'bulk_remote_update'));
  await page.getByText('The system is currently unable to access firmware versions.').waitFor();
  await page.getByRole('button', { name: 'Try Again' }).click();
  await page.getByText(/^Updates Available for/).waitFor();
});

test('the special update names the panel that could not be updated, and offers only that one again', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/znlplus_special_update');
  const rows = page.locator('tbody tr');
  await expect.poll(() => rows.count()).toBe(9);
  // One of the nine panels fails. The other eight must go through and leave the list, so that a
  // second attempt would concern 'Unit 50' alone.
  await flip('calls', { path: 'panels/6050/available_firmwares', status: 500 });
  await page.getByRole('button', { name: 'Update All Listed Panels' }).click();
  await page.getByText('The updates for your systems are in process.').waitFor();
  await page.getByRole('alert').getByText('Not Sent').waitFor();
  expect([await rows.count(), await rows.first().locator('td').first().textContent()]).toEqual([1, 'Unit 50']);
});

// Each row is one run of the test, and `%i` in the title prints its dealer number. Dealer 741 must
// look as if the page didn't exist, while 241 gets the page with nothing to update.
test.each([
  [741, "The page you were looking for doesn't exist."],
  [241, 'There are currently no systems that can be remotely updated.'],
])('a parent dealer updates no systems but their own: at %i', async (dealer, words) => {
  const page = await openSite('parent@example.net', `/app/dealers/${dealer}/bulk_remote_update`);
  await page.reload();
  await page.getByText(words).waitFor();
  takeTroubles();
});
