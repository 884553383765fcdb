/*
 * Drives the maps of the site and of the phone app through a browser page. On the dashboard the
 * list is filtered first and the map opened after that, so the pins come from the filtered list;
 * numbered pins are then opened until a single system can be clicked. The phone test starts from a
 * list instead and checks which pin is marked. The last test hides the map in the middle of a
 * change and leaves time for a late error to show up.
 */
import { expect, test } from 'vitest';
import { openPhone, openSite, useBrowser } from './browser';

useBrowser();

test('systems on one spot fan out, and each leads to its own page', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/dashboard');
  await page.getByRole('searchbox').fill('city storage');
  // Either total is accepted. Waiting for it ensures that the search has narrowed the list before
  // the map is opened.
  await page.getByText('Showing: 149 of').or(page.getByText('Showing: 150 of')).waitFor();
  await page.getByRole('button', { name: 'Show Map' }).click();
  const unit = page.getByRole('button', { name: 'Unit 7', exact: true });
  const numbers = page.locator('.map .many');
  // The sort compares numbers, so a pin with 15 comes before one with 7, which text order would
  // reverse. With no numbered pin on the map, the optional call does nothing.
  const openLargest = () =>
    numbers.evaluateAll((pins: HTMLElement[]) =>
      pins.sort((a, b) => Number(b.textContent) - Number(a.textContent))[0]?.click(),
    );
  // While no pin for Unit 7 exists the count is 0, so the largest group is opened and the poll
  // gets undefined, which is not 1. It tries again every half second, which gives the map time to
  // redraw between clicks.
  await expect.poll(async () => (await unit.count()) || openLargest(), { interval: 500 }).toBe(1);
  await unit.click();
  await page.getByRole('link', { name: 'Unit 7', exact: true }).last().click();
  await expect.poll(() => page.url()).toMatch(/customers\/2007\/control_systems\/6007$/);
});

test('the phone shows where a system of the list stands, also among others on its spot', async () => {
  const page = await openPhone('admin@example.com', '/dealer/741/customer/2007/systems-list');
  for (const name of ['Unit 3', 'Unit 5']) {
    await page.getByRole('button', { name: `Show ${name} on the map` }).click();
    await expect.poll(() => page.locator('.map .here').getAttribute('title')).toBe(name);
    await page.getByText(`Drive to ${name}`).waitFor();
  }
});

test('a map can be left while it zooms, and just after its size changed', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/dashboard');
  // Clicks through the DOM, so Playwright does not wait for the button to be visible and at rest.
  // That way the click lands while the map is still moving.
  const press = (name: string) => page.getByRole('button', { name }).evaluate((button: HTMLElement) => button.click());
  // Kept as functions so that each change starts only when the loop reaches it, with the map
  // already showing its pins.
  const changes = [() => press('Zoom in'), () => page.setViewportSize({ width: 1100, height: 700 })];
  for (const change of changes) {
    await press('Show Map');
    await page.locator('.map .many').first().waitFor();
    await change();
    await page.waitForTimeout(50); // the change begins
    await press('Hide Map');
    await page.waitForTimeout(500); // an error would come by now, and fail the test
  }
});
