/*
 * Measures laid-out pages in a browser: whether the focused element can be seen, whether the
 * buttons in the head share a line, whether the focus survives a resize, and what reaches a PDF.
 * Measurements that follow a resize are polled, since the layout may still be settling.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openSite, useBrowser } from './browser';

useBrowser();

const HOME = '/app/customers/2002/control_systems/5013';

/** Moves the keyboard focus through the page, and returns the elements that are then covered or out of sight. */
const coveredOn = (page: Page) =>
  page.locator('main').evaluate((main) => {
    const isSeen = (place: HTMLElement) => {
      // A link that wraps has one rectangle per line. The first with a width is tested, as the
      // centre of the whole box could lie beside the text.
      const [line] = [...place.getClientRects()].filter(({ width }) => width > 0);
      // The rectangle is cut to the window: at a width of 320, a button from 300 to 400 is probed
      // at 310. One wholly outside ends with left >= right or top >= bottom and counts as unseen.
      const [left, right] = [Math.max(0, line.left), Math.min(innerWidth, line.right)];
      const [top, bottom] = [Math.max(0, line.top), Math.min(innerHeight, line.bottom)];
      const hit = document.elementFromPoint((left + right) / 2, (top + bottom) / 2);
      // A hit on a child counts, and so does one on the label around an input, since other content
      // of the label may lie over the input.
      return left < right && top < bottom && (place.contains(hit) || hit?.closest('label')?.contains(place));
    };
    const places = [...main.querySelectorAll<HTMLElement>('a[href], button, input, [tabindex="0"]')];
    return places.flatMap((place) => {
      place.focus();
      // A disabled button doesn't take the focus and an element that isn't rendered has no
      // rectangle; both are skipped instead of being reported as covered.
      const isThere = document.activeElement === place && place.getClientRects().length > 0;
      return isThere && !isSeen(place) ? [place.ariaLabel ?? place.innerText] : [];
    });
  });

test.each([
  ['Customers', '/app/dealers/741/dashboard', 'cell'],
  ["O'Neil", '/app/dealers/741/customers/2002', 'cell'],
  ["O'Neil Home", HOME, 'cell'],
  ["O'Neil Home - Full Programming", `${HOME}/panels/5013/programming/programming_full`, 'button'],
  ['User Codes', `${HOME}/panels/5013/programming/user_codes`, 'cell'],
  ['Personnel List', '/app/dealers/741/personnel', 'cell'],
  ['Invoices for Velsor Account #70741', '/app/dealers/741/invoices', 'cell'],
  ['Reporting & Analytics', '/app/dealers/741/dealer-reports', 'link'],
  ['Reports Management Dashboard', '/app/dealers/741/reports_management', 'cell'],
  ['Northstar Alarm Modems', '/app/dealers/741/modem-reports', 'cell'],
] as const)(
  '%s: nothing covers the element with the focus, at a zoom of 400 % and on a normal screen',
  async (title, path, content) => {
    const page = await openSite('admin@example.com', path, { viewport: { width: 320, height: 200 } });
    const main = page.getByRole('main');
    await main.getByRole('heading', { name: title, exact: true }).waitFor();
    await main.getByRole(content).first().waitFor();
    await page.keyboard.press('Tab'); // only the keyboard needs this, as whoever clicks sees the element already
    // A window of 1280 by 800 at a zoom of 400 % has 320 by 200 left for its layout.
    for (const size of [
      { width: 320, height: 200 },
      { width: 1100, height: 700 },
    ]) {
      await page.setViewportSize(size);
      await expect.poll(() => coveredOn(page)).toEqual([]);
    }
    await page.setViewportSize({ width: 320, height: 200 });
    await page.evaluate(() => scrollTo(0, document.body.scrollHeight / 2));
    const isOpen = () => document.elementFromPoint(innerWidth / 2, 4)?.closest('main, footer') !== null;
    await expect.poll(() => page.evaluate(isOpen)).toBe(true);
  },
);

test.each([
  ['New Customer', '/app/dealers/741/dashboard'],
  ['New User Code', `${HOME}/panels/5013/programming/user_codes`],
  ['Test Connection', HOME],
])('"%s" and the buttons beside it fit into one line', async (last, path) => {
  const page = await openSite('admin@example.com', path);
  const buttons = page.locator('.head .q-btn');
  await buttons.filter({ hasText: last }).waitFor();
  // Buttons on one line have the same top, so the size of the set is the number of lines; rounding
  // evens out tiny differences.
  const lines = () =>
    buttons.evaluateAll((all) => new Set(all.map((one) => Math.round(one.getBoundingClientRect().top))).size);
  for (const width of [1280, 1100, 1040]) {
    await page.setViewportSize({ width, height: 700 });
    await expect.poll(lines).toBe(1);
  }
});

test('zooming while typing leaves the focus in the field', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/customers/new');
  const name = page.getByLabel('Customer Name');
  await name.fill('Ann');
  await page.setViewportSize({ width: 640, height: 400 });
  await page.getByRole('button', { name: 'Menu' }).waitFor();
  // Unlike fill(), these keys go to whatever has the focus, so they reach the field only if the
  // new layout hasn't taken it away.
  await page.keyboard.type(' Lee');
  await expect.poll(() => name.inputValue()).toBe('Ann Lee');
});

test('the programming sheet of a large panel fills its pages from column to column', async () => {
  const page = await openSite(
    'admin@example.com',
    '/app/customers/2001/control_systems/5001/panels/5001/programming/programming-print',
  );
  await page.getByRole('heading', { name: 'Key Fob 003' }).waitFor();
  const file = await page.pdf({ format: 'Letter' });
  // The \b leaves out the /Pages nodes of the PDF's page tree, so that only single pages are
  // counted.
  const pages = file.toString('latin1').match(/\/Type \/Page\b/g);
  expect(pages?.length).toBeLessThan(11);
});

test('a printed dashboard has the charts that were never in sight', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/dealer-dashboard');
  const charts = page.locator('.chart-view [role=img]:visible');
  const undrawn = charts.filter({ hasNot: page.locator('svg') });
  await charts.nth(3).waitFor({ state: 'attached' });
  await charts.first().locator('svg').waitFor();
  // Without an undrawn chart before printing, the zero at the end would prove nothing. The locator
  // is evaluated anew at each count.
  expect(await undrawn.count()).toBeGreaterThan(0);
  await page.pdf({ format: 'Letter' });
  expect(await undrawn.count()).toBe(0);
});
