/*
 * These tests drive the schedule pages of one panel in a browser. Each opens an address below
 * `programmingOf`, works on the form through the locators and helpers of `at`, and sends or saves
 * the programming. The result is then read back from the list, from the reopened form or from the
 * request that leaves the page. Reloading in between proves that a value comes from what was
 * stored and not from the memory of the page.
 */
import type { Page } from 'playwright-core';
import { beforeEach, expect, test } from 'vitest';
import { flip, openSite, useBrowser } from './browser';

useBrowser();
beforeEach(() => flip('speed', { factor: 0 }));

const programmingOf = (panel: number) => `/app/customers/2001/control_systems/${panel}/panels/${panel}/programming`;

/**
 * Locators are looked up at each use, so `name` can be taken out before the form is open. Names
 * are matched exactly, since Playwright otherwise accepts any name that contains the text: "Sun"
 * would also match "Sunset".
 */
function at(page: Page) {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  return {
    press,
    name: page.getByLabel('Schedule Name'),
    field: (label: string) => page.getByLabel(label, { exact: true }),
    async choose(label: string, option: string) {
      await page.getByLabel(label, { exact: true }).click();
      await page.getByRole('option', { name: option, exact: true }).click();
    },
  };
}

test.each(['America/Los_Angeles', 'Europe/Paris'])(
  'a night that ends on Sunday and a time before sunset are the same after a send and a reload, in %s',
  async (timezoneId) => {
    const page = await openSite('admin@example.com', `${programmingOf(5001)}/schedules/zq`, { timezoneId });
    const { press, name, field, choose } = at(page);
    await press('Schedule');
    await name.fill('BAR');
    // The form accepts short input: "10p" is read back below as "10:00 PM", and "2:00 AM" as
    // "02:00 AM" in the field but "2:00 AM" in the list.
    await field('Sat Begin').fill('10p');
    await choose('Sat End: day', 'Sun');
    await field('Sat End').fill('2:00 AM');
    await press('Mon Begin: sunrise or sunset');
    await choose('Sunrise /Set', 'Sunset');
    await choose('Before /After', '15 Min. Before');
    await press('Send Programming');

    // Runs before and after the reload; the click opens the row so that its table is visible. The
    // tab in the expected text separates begin from end, so Monday, which has only a begin,
    // finishes with one.
    const look = async () => {
      await page.getByText('BAR', { exact: true }).click();
      const row = page.locator('.q-expansion-item').filter({ hasText: 'BAR' });
      await expect
        .poll(() => row.locator('tbody tr:visible').allInnerTexts())
        .toEqual(['Mon 15 Min. Before Sunset\t', 'Sat 10:00 PM\tSun 2:00 AM']);
    };
    await look();
    await page.reload();
    await look();
    await press('Edit BAR');
    await expect.poll(() => field('Sat End').inputValue()).toBe('02:00 AM');
    await expect.poll(() => field('Sat Begin').inputValue()).toBe('10:00 PM');
    await expect.poll(() => field('Mon Begin').inputValue()).toBe('15 Min. Before Sunset');
    await press('Cancel'); // nothing was changed, so nothing is asked
    await page.getByText('BAR', { exact: true }).waitFor();
  },
);

test('a schedule is copied without parts that were not chosen, and not to systems that do not support it', async () => {
  const page = await openSite('admin@example.com', `${programmingOf(5001)}/schedules/zq`);
  const { press } = at(page);
  await press('Edit OPENING HOURS');
  const boilerHouse = page.getByLabel('Boiler House', { exact: true });
  await boilerHouse.check();
  // The box is checked before this step, so that the test sees the choice of the system being
  // withdrawn.
  await press('Mon Begin: sunrise or sunset');
  await page.getByText('Panel system version is less than 171.').waitFor();
  await expect.poll(() => boilerHouse.isChecked()).toBe(false);

  await page.getByLabel('Staff House', { exact: true }).check();
  await page.getByLabel('Areas', { exact: true }).check();
  await press('Send Programming');
  await page.getByText('would be replaced there: Staff House (SCHEDULE 1)').waitFor();
  // Waiting has to start before the click, or a fast request could be missed.
  const [order] = await Promise.all([page.waitForRequest(/SchedulerJobGroups/), press('Replace')]);
  const { SchedulerJobs: jobs } = order.postDataJSON() as { SchedulerJobs: { PanelId: number; RemoteJson: string }[] };
  // `RemoteJson` is JSON text within the JSON body, so it is parsed a second time.
  const sent = jobs.map(({ PanelId, RemoteJson }) => [PanelId, JSON.parse(RemoteJson).time_schedule] as const);
  expect(sent[0]).toMatchObject([5001, { mon_open_use_twilight_scheduling: true, output_ids: [] }]);
  expect(sent[1][0]).toBe(5003);
  expect(Object.keys(sent[1][1]).toSorted()).toEqual(['area_ids', 'name', 'number']);
  await page.getByText('ZQ Schedule changes have been queued up.').waitFor();
});

test('a new schedule needs a free number, and has its own address once it is saved for an offline panel', async () => {
  const page = await openSite('admin@example.com', `${programmingOf(5005)}/schedules/zq/42/edit`);
  const { press, name } = at(page);
  await page.getByText('This system has no schedule 42').waitFor();
  await press('Schedule');
  await name.fill('COOKS');
  const number = page.getByLabel('Schedule Number');
  // Number 1 is taken and 7 is free; the address then shows it with three digits, as 007.
  await number.fill('1');
  await press('Save Programming');
  await page.getByText('Another schedule has this number').waitFor();
  await number.fill('7');
  await press('Save Programming');
  await page.waitForURL(/zq\/007\/edit$/);
  await page.reload();
  await expect.poll(() => name.inputValue()).toBe('COOKS');
});
