/*
 * Covers two lists of a dealer: the receivers, whose numbers must be unique, and the dealers that
 * belong to another dealer, with their pages and search. Both tests compare what is listed with
 * what was typed or clicked.
 */
import { expect, test } from 'vitest';
import { openSite, useBrowser } from './browser';

useBrowser();

test('a new receiver gets the lowest free number, and never that of another', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/receivers/new');
  const number = page.getByLabel('Number');
  // The form suggests a number by itself, so it has to be awaited before another one is typed over
  // it.
  await expect.poll(() => number.inputValue()).toBe('3');
  await page.getByLabel('Name').fill('WEST');
  await page.getByLabel('IP Address').fill('192.0.2.9');
  await page.getByLabel('Port').fill('2001');
  await number.fill('05');
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Number already in use').waitFor();
  // Leading zeros do not count: 06 is listed as 6.
  await number.fill('06');
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('row', { name: '6 WEST 192.0.2.9 2001' }).waitFor();
});

test('who owns other dealers begins with their list', async () => {
  const page = await openSite('parent@example.net', '/app/dealers/241/dealers');
  const dealers = page.locator('tbody tr');
  const search = page.getByRole('searchbox', { name: 'Search' });
  await expect.poll(() => dealers.count()).toBe(25);
  await page.getByRole('button', { name: '2', exact: true }).click();
  // 25 on the first page and 5 on the second make the 30 of the total below.
  await expect.poll(() => dealers.count()).toBe(5);
  await search.fill('north');
  await expect.poll(() => dealers.count()).toBe(1);
  // The total stays at 30 though the search leaves one row.
  await page.getByText('Total Dealers: 30').waitFor();
  await page.getByRole('link', { name: 'Northstar Alarm' }).click();
  await page.waitForURL(/741\/dashboard/);
});
