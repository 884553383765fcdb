/*
 * Layout, scrolling and focus of the full programming page are tested in windows of a fixed size.
 * The same panel is opened each time, and positions are measured in pixels from the top of the
 * window, so the sizes given to `openIn` are part of what is tested. Measurements are polled where
 * scrolling or an animation may still be going on.
 */
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { openSite, useBrowser } from './browser';

useBrowser();

const MAIN_LODGE = '/app/customers/2001/control_systems/5001/panels/5001/programming/programming_full';
const openIn = (width: number, height: number) =>
  openSite('admin@example.com', MAIN_LODGE, { viewport: { width, height } });
/**
 * Counted from the top of the visible window, so it changes with scrolling, and a larger value is
 * lower down. Rounding hides fractions of a pixel. An element that is not visible has no box, and
 * the call then fails.
 */
const topOf = async (element: Locator) => Math.round((await element.boundingBox())!.y);
const hasFocus = (element: Locator) => expect.poll(() => element.evaluate((el) => el.matches(':focus'))).toBe(true);

test('the list of cards scrolls by itself, down to its last entry above the bar', async () => {
  const page = await openIn(1366, 657);
  const ways = page.getByRole('navigation', { name: 'Jump to Selection' });
  const last = ways.getByRole('button', { name: 'Feature Keys' });
  const bar = page.locator('.foot-bar');
  await last.waitFor();
  // At first the entry lies below the top edge of the bar. After the wheel has turned over the
  // list, it must be more than 30 pixels above that edge, while the page itself has not moved.
  expect(await topOf(last)).toBeGreaterThan(await topOf(bar));
  await ways.hover();
  await page.mouse.wheel(0, 400);
  await expect.poll(async () => (await topOf(bar)) - (await topOf(last))).toBeGreaterThan(30);
  expect(await page.evaluate(() => scrollY)).toBe(0);
});

test('an entry stays under the mouse while the one above it closes', async () => {
  const page = await openIn(1366, 657);
  for (const [concept, above, below] of [
    ['zone_informations', '#001', '#004'],
    ['keyfobs', '#001', '#003'],
  ]) {
    const card = page.locator(`#${concept}_panel`);
    const clicked = card.getByRole('button', { name: below });
    await card.getByRole('button', { name: above }).click();
    // The upper entry must have its contents before anything is measured, since it is their height
    // that vanishes when it closes and would pull the clicked entry upwards.
    await card.locator('.entry.open .prop').first().waitFor();
    await clicked.evaluate((el) => el.scrollIntoView({ block: 'center' }));
    const before = await topOf(clicked);
    await clicked.click();
    await card.locator('.entry.open', { hasText: below }).locator('.prop').first().waitFor();
    await expect.poll(() => topOf(clicked)).toBe(before);
  }
});

test('the button that names the errors leads to one on another page of its list, and to one that a search hides', async () => {
  const page = await openIn(1366, 657);
  const zones = page.locator('#zone_informations_panel');
  await zones.getByRole('button', { name: 'Next page' }).click();
  await zones.getByRole('button', { name: '#008' }).click();
  const output = zones.getByTestId('zone_informations.do_out_num');
  await output.fill('XYZ');
  // Two ways to remove the wrong field from the page: turning back from its list page, and a
  // search that does not match it. Each time the button must bring it back, focused and still with
  // "XYZ".
  for (const turnAway of [
    () => zones.getByRole('button', { name: 'Previous page' }).click(),
    () => zones.getByRole('searchbox').fill('lobby'),
  ]) {
    await turnAway();
    await output.waitFor({ state: 'detached' });
    await page.getByRole('button', { name: /^1 error/ }).click();
    await hasFocus(output);
    expect(await output.inputValue()).toBe('XYZ');
  }
});

test('in a narrow window, the focus goes from the menu of cards to the chosen one', async () => {
  const page = await openIn(900, 657);
  await page.getByRole('button', { name: 'Jump to Selection' }).click();
  const menu = page.locator('.q-menu');
  await menu.getByText('Zone Information').click();
  // A closing menu may give the focus back to the button that opened it, so the focus is checked
  // only after the menu is gone.
  await menu.waitFor({ state: 'detached' });
  await hasFocus(
    page.locator('#zone_informations_panel').getByRole('button', { name: 'Zone Information', exact: true }),
  );
});
