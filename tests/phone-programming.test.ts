import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { flip, openPhone, useBrowser } from './browser';

useBrowser();

const zonesOf = (customer: number, id: number) =>
  `/dealer/741/customer/${customer}/controlsystem/${id}/programming/${id}/sensors`;
const row = (page: Page, name: string) => page.locator('.q-item').filter({ hasText: name }).first();
async function rename(page: Page, from: string, to: string): Promise<void> {
  await row(page, from).click();
  await page.getByLabel('Name').fill(to);
}
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

test('a zone is renamed on the panel; a second change that the panel never took can be taken back', async () => {
  await flip('speed', { factor: 0 });
  const page = await openPhone('tech@example.com', zonesOf(2002, 5013));
  await rename(page, 'KITCHEN DOOR', 'SUN PORCH');
  await press(page, 'Send');
  await row(page, 'SUN PORCH').waitFor();

  await flip('jobs', { id: 5013, result: 'error', message: 'Panel hung up' });
  await rename(page, 'SUN PORCH', 'NEVER THERE');
  await press(page, 'Send');
  await page.getByText('Panel Hung Up').waitFor();
  expect(await page.getByLabel('Name').inputValue()).toBe('NEVER THERE');
  await press(page, 'Cancel');
  await row(page, 'SUN PORCH').waitFor();

  await page.reload();
  await row(page, 'SUN PORCH').waitFor();
});

test('on an offline panel Save closes at once, and the change is kept for the panel', async () => {
  const page = await openPhone('tech@example.com', zonesOf(2001, 5005));
  await rename(page, 'COLD ROOM', 'LARDER');
  await press(page, 'Save');
  await page.getByRole('heading', { name: 'Zones', level: 1 }).waitFor();
  await row(page, 'LARDER').waitFor();
  await page.reload();
  await row(page, 'LARDER').waitFor();
});

test('what was scanned and typed stays while there is no network', async () => {
  await flip('speed', { factor: 0 });
  const page = await openPhone('tech@example.com', zonesOf(2002, 5013));
  await press(page, 'New Zone');
  await press(page, 'Scan');
  await expect.poll(() => page.getByLabel('Serial Number').inputValue()).toHaveLength(8);
  await page.getByLabel('Name').fill('BACK GATE');
  await page.context().setOffline(true);
  await press(page, 'Send');
  await page.getByText('Error Saving Zone').waitFor();
  await page.context().setOffline(false);
  expect(await page.getByLabel('Name').inputValue()).toBe('BACK GATE');
  await press(page, 'Send');
  await row(page, 'BACK GATE').waitFor();
});
