/*
 * Drives the statistics page of a control system in a real browser. Each step goes through
 * analyticsOf, which signs in and opens the page for one customer and system in a fixed time zone.
 * The steps then find things by role or visible text, and a waitFor or a poll holds them back
 * until the page has caught up.
 */
import { expect, test } from 'vitest';
import { hold, openSite, useBrowser } from './browser';

useBrowser();

const WEST = { timezoneId: 'America/Los_Angeles' };
const analyticsOf = (customer: number, system: number) =>
  openSite('admin@example.com', `/app/customers/${customer}/control_systems/${system}/panelstatistics`, WEST);

test('a click on a day leads to its hours', async () => {
  const page = await analyticsOf(2001, 5001);
  await page.getByRole('heading', { name: /^Current Signal \(dBm\) for/ }).waitFor();
  await page.getByRole('button', { name: 'Week' }).click();
  const chart = page.getByRole('img', { name: 'Current Signal' }).first();
  const { width, height } = (await chart.boundingBox())!;
  // The hover and the click share this point, so the tip that is read belongs to the day that is
  // clicked.
  const position = { x: width * 0.68, y: height / 4 };
  await chart.hover({ position });
  // The part before the first space is the day: a tip "X : -87 dBm" leads to a wait for the
  // heading "for X".
  const tip = await page.getByText(/ : -\d+ dBm$/).innerText();
  await chart.click({ position });
  await page.getByRole('heading', { name: `for ${tip.split(' ')[0]}` }).waitFor();
});

test('the panel can be asked for a new report, and a refusal is shown only once', async () => {
  const page = await analyticsOf(2001, 5001);
  // Has to stand before the click, so that "Retrieving" can be seen before the report is released.
  const report = await hold(page, 'refreshed_panel_statistics');
  await page.getByRole('button', { name: 'Get Real-Time Analytics' }).click();
  await page.getByText('Retrieving').waitFor();
  await report.release();
  await page.getByRole('dialog').getByText('Cellular Retries').waitFor();

  const refused = await analyticsOf(2005, 5017);
  await refused.getByRole('button', { name: 'Get Real-Time Analytics' }).click();
  await refused.getByText('Error Retrieving Real-Time Analytics Data').waitFor();
  await refused.getByText('Retrieving', { exact: true }).waitFor({ state: 'hidden' });
  await expect.poll(() => refused.getByText('Error Retrieving Real-Time Analytics Data').count()).toBe(1);
  await expect.poll(() => refused.getByRole('dialog').count()).toBe(0);
});
