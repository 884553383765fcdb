/*
 * Exercises the system list of a dealer with its search, pages, map filters and export. The footer
 * counter, such as "652 of 1,014", is the main sign that the list has settled, and most steps poll
 * it before they go on. The locators are looked up anew each time, so they stay valid when rows
 * are replaced or the page is reloaded.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { openSite, useBrowser } from './browser';

useBrowser();
const open = () => openSite('admin@example.com', '/app/dealers/741/dashboard');

test('a search and the page of its results are still there after a look at a system', async () => {
  const page = await open();
  const counter = page.locator('footer [role=status]');
  const rows = page.locator('tbody tr');
  await page.getByRole('searchbox').fill('97214');
  await expect.poll(() => rows.allTextContents()).toHaveLength(2);
  await page.getByRole('searchbox').fill('!portland');
  await expect.poll(() => counter.textContent()).toContain('652 of 1,014');
  await page.getByRole('button', { name: '3', exact: true }).click();
  // Waits for a row of page 3, since the rows copied next would otherwise still be those of the
  // first page.
  await expect.poll(() => rows.first().textContent()).toContain('1-6385');
  const before = await rows.allTextContents();
  await rows.first().getByRole('link').first().click();
  await page.getByRole('heading', { name: 'Garage' }).first().waitFor();
  await page.goBack();
  // Equal rows show that both the search and the page number came back; the first page would hold
  // other rows.
  await expect.poll(() => rows.allTextContents()).toEqual(before);
  await expect.poll(() => page.getByRole('searchbox').inputValue()).toBe('!portland');
});

test('a customer who has no system yet is found from a search without a result', async () => {
  const page = await open();
  await page.getByRole('searchbox').fill('harper');
  await page.getByRole('link', { name: 'Search All Customers' }).click();
  await page.getByRole('link', { name: 'Harper, Quinn' }).waitFor();
});

test('a filter of the map holds for the table and its file, and is named when the map is hidden', async () => {
  const page = await open();
  await page.getByRole('button', { name: 'Show Map' }).click();
  await page.getByRole('button', { name: 'Filters', exact: true }).click();
  await page.getByRole('tab', { name: 'Status' }).click();
  const box = page.getByRole('checkbox', { name: 'Low Battery' });
  // Noted before the click, to compare with the place of the same checkbox once the filter is on.
  const place = await box.boundingBox();
  await box.click();
  const counter = page.locator('footer [role=status]');
  await expect.poll(() => counter.textContent()).toContain('Showing: 26 of 1,014');
  await page.getByText(/Mapped Systems: 26 of/).waitFor();
  // Neither the next checkbox moves away from the pointer, nor does a system lie under the panel with the filters.
  expect(await box.boundingBox()).toEqual(place);
  // Gives the left edge of the leftmost match, in pixels of the window. If nothing matches,
  // Math.min yields Infinity, so call it when the elements are there.
  const leftOf = (what: string) =>
    page.locator(what).evaluateAll((all) => Math.min(...all.map((one) => one.getBoundingClientRect().left)));
  expect(await leftOf('.leaflet-marker-icon')).toBeGreaterThan(await leftOf('.sliding-menu > .q-btn'));
  // Listens before the button is clicked, as the download could otherwise begin unnoticed.
  const file = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Export to CSV' }).click();
  // One heading line and the 26 filtered systems make 27. Without trim, a line break at the end
  // would count as one line more.
  expect(
    readFileSync(await (await file).path(), 'utf8')
      .trim()
      .split('\r\n'),
  ).toHaveLength(27);
  await page.getByRole('button', { name: 'Hide Map' }).click();
  // With the map gone, the footer is where the filter in force can still be read.
  await page.locator('footer').getByText('Low Battery').waitFor();
  await page.getByRole('button', { name: 'Clear Filters' }).click();
  await expect.poll(() => counter.textContent()).toContain('1,014 of 1,014');
});

test('a list that was read only in part says so, and can be completed', async () => {
  const page = await open();
  const counter = page.locator('footer [role=status]');
  await expect.poll(() => counter.textContent()).toContain('1,014 of 1,014');
  // Fails one part of the list a single time, so that "Try Again" gets it. It is set after the
  // first full load, which leaves the failure for the reload.
  await page.route(/skip=300&/, (route) => route.fulfill({ status: 500 }), { times: 1 });
  await page.reload();
  await page.getByText('others could not be loaded').waitFor();
  await page.getByRole('button', { name: 'Try Again' }).click();
  await expect.poll(() => counter.textContent()).toContain('1,014 of 1,014');
});
