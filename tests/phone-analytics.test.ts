/*
 * Checks the analytics of a panel on the phone: one report takes the place of another after a
 * refresh, and the hourly signal is listed from newest to oldest. A second panel shows the way out
 * when its firmware does not support the feature.
 */
import { expect, test } from 'vitest';
import { openPhone, useBrowser } from './browser';

useBrowser();

const analyticsOf = (panel: number) =>
  `/dealer/741/customer/2001/controlsystem/${panel}/tech-tools/${panel}/system-analytics`;

test('each report replaces the one before, and the signal of the last hours begins with the newest', async () => {
  const page = await openPhone('tech@example.com', analyticsOf(5007), { timezoneId: 'America/Los_Angeles' });
  await page.getByText('12.1 V').waitFor();
  await page.getByRole('button', { name: 'Refresh' }).click();
  await page.getByText('14 V').waitFor();
  // The new value alone would not prove a replacement, so a label of the earlier report must be
  // gone too.
  await expect.poll(() => page.getByText('Battery Voltage').count()).toBe(0);

  await page.getByText('Hourly Cell Signal').click();
  const hours = page.getByRole('dialog').getByRole('listitem');
  await hours.first().waitFor();
  // The first two lines of an entry together make up its date and time. They are parsed in the
  // time zone of the test process, not that of the page, which is fine because only their order is
  // compared.
  const times = (await hours.allInnerTexts()).map((text) => Date.parse(text.split('\n').slice(0, 2).join(' ')));
  expect(times).toHaveLength(24);
  // toSorted returns a copy. With sort the list itself would be reordered and the comparison would
  // hold for any order.
  expect(times).toEqual(times.toSorted((one, other) => other - one));
});

test('a panel whose firmware is too old says so and leads back', async () => {
  const page = await openPhone('tech@example.com', '/dealer/741/customer/2001/controlsystem/5004/summary');
  await page.getByText('System Analytics').click();
  await page.getByText('A firmware update is required').waitFor();
  await page.getByRole('button', { name: 'Close' }).click();
  await page.getByText('Tech Tools').waitFor();
});
