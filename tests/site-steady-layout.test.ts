/*
 * Measures where elements stand in a browser page, to check that content which appears or changes
 * leaves its surroundings in place. The tests open a page, change it through its controls and
 * compare coordinates. The measuring helpers are closures that read the page anew at each call, so
 * they can be polled while a layout settles.
 */
import { expect, test } from 'vitest';
import { openSite, slowDown, useBrowser } from './browser';

useBrowser();

const programmingOf = (system: number) => `/app/customers/2001/control_systems/${system}/panels/${system}/programming`;

test('programming fields stay in their columns while lines appear below them, until the window changes', async () => {
  const page = await openSite('admin@example.com', `${programmingOf(5007)}/programming_full`);
  const zones = page.locator('#zone_informations_panel');
  await zones.getByRole('button', { name: '#003' }).click();
  const group = zones.locator('.entry.open .props').first();
  // All left edges are read in one call inside the page, so they belong to the same moment.
  const lefts = () =>
    group.locator('.prop').evaluateAll((fields) => fields.map((field) => field.getBoundingClientRect().left));
  // Fields of one column share a left edge, so distinct edges count the columns: 20, 300, 20, 300
  // gives 2.
  const columns = async () => new Set(await lefts()).size;

  const before = await lefts();
  await group.getByLabel('Name', { exact: true }).fill('PANTRY');
  await group.getByLabel('Zone Type').click();
  await page.getByRole('option', { name: 'Instant' }).click();
  // Both changed fields must show their extra line before anything is measured, or the old layout
  // would be compared with itself.
  await expect.poll(() => group.getByText('Changed, was').count()).toBe(2);
  expect([await columns(), await lefts()]).toEqual([2, before]);

  // Steady columns must not be frozen ones: a wider window has to lay the fields out in more than
  // 2.
  await page.setViewportSize({ width: 1920, height: 800 });
  await expect.poll(columns).toBeGreaterThan(2);
});

test('a job in the list of users covers no other column', async () => {
  const page = await openSite('admin@example.com', `${programmingOf(5001)}/user_codes`);
  await page.getByRole('link', { name: 'USER 6', exact: true }).click();
  await page.getByLabel('User Name').fill('COOK');
  await page.getByRole('checkbox', { name: 'Conference Centre' }).click();
  // The panels answer quickly who is there, but the job stays on the screen.
  await page.route('**/jobsApiUrl/**', async (route) => {
    if (route.request().method() === 'POST') await slowDown();
    // An intercepted request hangs until its route is continued, so this has to run for the other
    // methods too.
    await route.continue();
  });
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  const job = page.getByRole('cell', { name: 'Job Status' });
  await job.waitFor();
  const overlap = () =>
    job.evaluate((cell) => {
      // A right edge of 430 against a left edge of 412 gives an overlap of 18 pixels.
      const { right } = cell.previousElementSibling!.getBoundingClientRect();
      return Math.round(right - cell.getBoundingClientRect().left);
    });
  await expect.poll(overlap).toBe(0);
});

test('a dialog stays in its place while its tabs have more or less to show', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/store-dashboard');
  await page.getByRole('button', { name: 'Order Details' }).first().click();
  const dialog = page.getByRole('dialog');
  const tabs = dialog.getByRole('tab');
  await tabs.first().waitFor();
  await tabs.first().click({ trial: true }); // waits until the dialog stands still
  const top = async () => (await tabs.first().boundingBox())!.y;
  const before = await top();
  for (const tab of await tabs.all()) {
    await tab.click();
    // Not polled: the position right after the click must already equal the first one.
    expect(await top()).toBe(before);
  }
});
