/*
 * Follows a technician's marker on the map by comparing its position on the screen with the middle
 * of the uncovered map, while the clock is moved, another pin is clicked and the map is dragged.
 */
import { expect, test } from 'vitest';
import { flip, openSite, useBrowser } from './browser';

useBrowser();

test('the map follows a technician until somebody drags it, and shows one bubble at a time', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/track-my-tech');
  await page.getByText('SHOW SYSTEMS').click();
  const tess = page.getByTitle('Tess Lindgren');
  await tess.click();
  await page.locator('[aria-live]').getByText('Last Update').waitFor(); // for screen readers
  const marker = (await tess.elementHandle())!;
  const place = () => marker.evaluate((element: HTMLElement) => element.style.transform);
  const map = (await page.locator('.leaflet-container').boundingBox())!;
  const list = (await page.locator('.sliding-menu').boundingBox())!;
  /** How far the technician is from the middle of the part of the map that the list doesn't cover. */
  const offCentre = async () => {
    const { x, width } = (await marker.boundingBox())!;
    // With a list from 0 to 400 and a map from 0 to 1280, the middle is (400 + 1280) / 2 = 840. A
    // marker 20 wide at x = 830 is then 0 away.
    return Math.abs(x + width / 2 - (list.x + list.width + map.x + map.width) / 2);
  };
  await expect.poll(offCentre).toBeLessThan(3);

  const before = await place();
  const midnight = new Date().setHours(24, 0, 0, 0); // the map shows today's ways
  // Five minutes ahead, but at most one second before midnight: at 23:58 the clock goes to
  // 23:59:59, not to 00:03 of the next day.
  await flip('clock', { now: String(Math.min(Date.now() + 300_000, midnight - 1000)) });
  await expect.poll(place).not.toBe(before);
  await expect.poll(offCentre).toBeLessThan(3);

  // A dispatched event reaches the pin even where another marker covers it.
  await page.locator('.leaflet-marker-pane .pin:not(.many)').last().dispatchEvent('click');
  await page.getByText('Last Update').waitFor({ state: 'detached' });
  await page.locator('.leaflet-popup').getByRole('link').waitFor();

  await page.mouse.move(900, 600);
  await page.mouse.down();
  await page.mouse.move(1000, 640, { steps: 5 });
  await page.mouse.up();
  await page.getByRole('button', { name: 'Recenter' }).click();
  await expect.poll(offCentre).toBeLessThan(3);
});
