/*
 * Searches are run here for three kinds of user, each starting from an address that names the
 * category and sometimes the text. The tests follow a result to its page, go back, and check what
 * the search page shows then.
 */
import { expect, test } from 'vitest';
import { openSite, useBrowser } from './browser';

useBrowser();

test('the keyboard alone leads to a customer, and Back to the search as it was left', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/search/Systems/');
  const text = page.getByRole('main').getByRole('searchbox');
  // The focus may arrive after the box is shown, so it is polled.
  await expect.poll(() => text.evaluate((it) => it === document.activeElement)).toBe(true);
  await page.getByRole('main').getByRole('combobox', { name: 'Category' }).click();
  await page.getByRole('option', { name: 'Customers' }).click();
  await text.fill('smith');
  await text.press('Enter');
  await page.getByRole('link', { name: 'John Smith' }).first().waitFor();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  // Two customers have this name, so either number is right.
  await page.waitForURL(/\/customers\/200[34]$/);

  await page.goBack();
  await page.getByText('Searched for "smith" in Customers').waitFor();
  await expect.poll(() => text.inputValue()).toBe('smith');
  await expect.poll(() => page.getByRole('link', { name: 'John Smith' }).count()).toBe(2);
});

test('for the maker’s staff a result selects its dealer, and Back searches all dealers again', async () => {
  const page = await openSite('kvr.admin@example.org', '/app/dealers/1/search/Users/ann%20lee');
  await page.getByRole('link', { name: 'u2321@home.example.com' }).click();
  await page.getByRole('banner').getByText('Northstar Alarm').waitFor();
  // Back makes sense only after the search page was left, hence this wait.
  await expect.poll(() => page.url()).not.toContain('search');
  await page.goBack();
  await page.getByText('No dealer selected.').waitFor();
  await page.getByRole('columnheader', { name: 'Type' }).waitFor();
});

test('customer support finds systems, without links to what they may not open', async () => {
  const page = await openSite('kvr.support@example.org', '/app/dealers/1/search/Systems/smith');
  await page.getByRole('cell', { name: 'Smith Ranch' }).waitFor();
  // `count` does not wait. Without the cell above, zero links would also be found on a page that
  // is still empty.
  expect(await page.getByRole('main').getByRole('link').count()).toBe(0);
});
