/*
 * The shorter schedule forms of a panel are tested here: arming schedules and schedules of
 * favorites. Each test changes a schedule through the helpers of `at`, sends it, and compares the
 * list or the reopened form with what was entered. The jobs run with `speed` factor 0 except in
 * the last test, which has to see one while it is pending.
 */
import type { Page } from 'playwright-core';
import { beforeEach, expect, test } from 'vitest';
import { flip, openSite, useBrowser } from './browser';

useBrowser();
beforeEach(() => flip('speed', { factor: 0 }));

const programmingOf = (customer: number, panel: number) =>
  `/app/customers/${customer}/control_systems/${panel}/panels/${panel}/programming`;

function at(page: Page) {
  return {
    press: (name: string) => page.getByRole('button', { name, exact: true }).click(),
    box: (name: string) => page.getByRole('checkbox', { name, exact: true }),
    // A label can match several elements, some of them hidden. Hidden ones are dropped and the
    // last of the rest is taken; `choose` also takes the last match.
    field: (label: string) => page.getByLabel(label, { exact: true }).locator('visible=true').last(),
    row: (name: string | RegExp) => page.locator('.q-expansion-item').filter({ hasText: name }),
    async choose(label: string, option: string) {
      await page.getByLabel(label, { exact: true }).last().click();
      await page.getByRole('option', { name: option, exact: true }).click();
    },
  };
}

test('disarming the perimeter includes the interior; cancelled changes are not sent, and "Clear" works', async () => {
  const page = await openSite('admin@example.com', `${programmingOf(2002, 5013)}/schedules_list_zn`);
  const { press, box, row } = at(page);
  await press('Edit Arming Schedule');
  await box('Auto Disarm PERIMETER').check();
  await expect.poll(() => box('Auto Disarm INTERIOR').isChecked()).toBe(true);
  await press('Cancel');
  await press('Edit Arming Schedule');
  // Checking the perimeter had checked the interior too, so Cancel has to undo both and not just
  // the box that was clicked.
  await expect.poll(() => box('Auto Disarm INTERIOR').isChecked()).toBe(false);

  await box('Auto Disarm PERIMETER').check();
  await press('Send Programming');
  await press('Edit Arming Schedule');
  await expect.poll(() => box('Auto Disarm INTERIOR').isChecked()).toBe(true);
  await press('Clear');
  await press('Confirm');
  // Reading the schedule back from the system shows that clearing it reached the system, and did
  // not just empty the form.
  await press('Retrieve From System');
  await page.getByText('programming retrieved from the system').waitFor();
  await row('Arming Schedule').getByText('No times').waitFor();
  await press('Edit Arming Schedule');
  await expect.poll(() => box('Auto Disarm PERIMETER').isChecked()).toBe(false);
});

test.each(['America/Los_Angeles', 'Europe/Paris'])(
  'a favorite gets one schedule, which reads the same after a reload, in %s',
  async (timezoneId) => {
    const page = await openSite('admin@example.com', `${programmingOf(2001, 5006)}/schedules_list_zn`, { timezoneId });
    const { press, field, row, choose } = at(page);
    await row('favorite 004').waitFor();
    await press('Schedule');
    await page.getByText('Favorites', { exact: true }).click();
    // Sent without a name on purpose: the form must refuse, stay open, and accept the rest of the
    // input afterwards.
    await press('Send Programming');
    await page.getByText('This field is required').waitFor();
    await choose('Favorite Name', 'MOVIE NIGHT');
    await field('Fri Activate').fill('11:45 PM');
    await press('Sat Activate: sunrise or sunset');
    await choose('Sunrise /Set', 'Sunset');
    await choose('Before /After', '15 Min. Before');
    await press('Send Programming');

    for (const look of ['sent', 'reloaded']) {
      // The first pass reads the list as it is after sending, the second after a reload. The row
      // is opened in both, and both must give the same two lines, whatever the time zone of the
      // browser.
      if (look === 'reloaded') await page.reload();
      await row('MOVIE NIGHT').getByText('MOVIE NIGHT', { exact: true }).click();
      await expect
        .poll(() => row('MOVIE NIGHT').locator('tbody tr').allInnerTexts())
        .toEqual(['Fri 11:45 PM', 'Sat 15 Min. Before Sunset']);
    }
    await press('Schedule');
    // The choices must be on the screen before "Favorites" is counted, as a count of zero would
    // also be true of a form that has not opened yet.
    await page.getByText('Outputs', { exact: true }).waitFor();
    await expect.poll(() => page.getByText('Favorites', { exact: true }).count()).toBe(0);
  },
);

test('a schedule for several systems is shown as pending, and the list is read again when it has arrived', async () => {
  // Replaces the factor 0 set before each test, and does so before the page opens, so that the job
  // status can be seen.
  await flip('speed', { factor: 1 });
  const page = await openSite('admin@example.com', `${programmingOf(2001, 5006)}/schedules/zn/favorite/002/edit`);
  const { press, box, field, row } = at(page);
  await field('Mon Activate').fill('9:15 PM');
  await box('Cabin 2').check();
  await press('Send Programming');
  const changed = row(/FAVORITE 2|GOOD NIGHT/); // the panel has another name for it
  await changed.getByText('Job Status:').waitFor();
  // The status must first appear and then go away. Waiting only for its absence would succeed at
  // once, before the job was even shown.
  await changed.getByText('Job Status:').waitFor({ state: 'detached' });
  await changed.getByText('Every day', { exact: true }).waitFor(); // at different times
});
