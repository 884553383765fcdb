/*
 * Creates event reports from the report page of a system and checks which events they hold and
 * whose name they carry. The first test narrows a report by event, area, user and time, and the
 * second moves between two systems within one loaded page. The section with the form has to be
 * opened before its fields can be used, which `openEvents` does.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openSite, useBrowser } from './browser';

useBrowser();

const configOf = (customer: number, system: number) =>
  `/app/customers/${customer}/control_systems/${system}/panels/${system}/report-config`;
/** A section moves until it is open, so this waits for that. */
async function openEvents(page: Page): Promise<void> {
  await page.getByText('Events by Date Range Report').click();
  // `visible` leaves out the content of closed sections. A trial click makes the checks of a real
  // one, among them that the element stands still, but presses nothing.
  await page.locator('.q-expansion-item__content').filter({ visible: true }).click({ trial: true });
}

test("a report holds the events of one user in one area, between two times of the panel's own clock", async () => {
  // With the browser set to Tokyo, mixing up its clock with the panel's would show in the hours
  // checked below.
  const page = await openSite('admin@example.com', configOf(2001, 5001), { timezoneId: 'Asia/Tokyo' });
  const choose = async (field: string, entry: string) => {
    await page.getByLabel(field).click();
    await page.getByRole('option', { name: entry, exact: true }).click();
    await page.keyboard.press('Escape');
  };
  const times = () => page.locator('tbody td:last-child').allInnerTexts();
  const create = async () => {
    await page.getByRole('button', { name: 'Create Report' }).click();
    await page.getByRole('heading', { name: 'Events Report for Main Lodge' }).waitFor();
    await page.getByText('Showing').waitFor();
  };

  await openEvents(page);
  await choose('Select Event', 'Opening');
  await choose('Select Areas', 'Area 3');
  await choose('Select Users', 'User 10');
  await create();
  // Rows come newest first. The text before the first space of a time is its date, which is split
  // off further down.
  const [newest, next] = await times();
  expect(newest).toMatch(/ 10:00 AM$/);
  expect(Date.parse(newest)).toBeGreaterThan(Date.parse(next));

  // "Back" leads to the form as it was filled in.
  await page.getByRole('link', { name: 'Back' }).click();
  const [day] = next.split(' ');
  await page.getByLabel('Start Date').fill(day);
  await page.getByLabel('End Date').fill(day);
  // One minute on either side of 10:00 AM on the day of `next`. The newest event has the same hour
  // on a later day, so it drops out and one row remains.
  await page.getByLabel('Start Time').fill('9:59 AM');
  await page.getByLabel('End Time').fill('10:01 AM');
  await create();
  expect(await times()).toEqual([next]);
});

test('a report of one system is never shown under the name of another', async () => {
  const page = await openSite('admin@example.com', configOf(2001, 5001));
  const run = async () => {
    await openEvents(page);
    await page.getByRole('button', { name: 'Create Report' }).click();
    await page.getByText('Showing').waitFor();
  };
  const heading = (name: string) => page.getByRole('heading', { name }).waitFor();
  await heading('Reports for Main Lodge');
  await run();
  // The hash is passed as an argument because the function runs in the page and can't see the
  // variables of the test. The site stays loaded, so anything it remembers of the first system is
  // still there.
  await page.evaluate((hash) => (location.hash = hash), configOf(2002, 5013));
  await heading("Reports for O'Neil Home");
  await expect.poll(() => page.getByText('Profiles Report').count()).toBe(0);
  await run();
  await page.goBack();
  await heading("Reports for O'Neil Home");
  await page.goBack();
  await heading('Reports for Main Lodge');
});
