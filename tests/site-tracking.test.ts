import { expect, test } from 'vitest';
import { flip, openSite, useBrowser } from './browser';

useBrowser();

test('the map goes with a technician until somebody drags it, and shows one bubble at a time', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/track-my-tech');
  await page.getByText('SHOW SYSTEMS').click();
  const tess = page.getByTitle('Tess Lindgren');
  await tess.click();
  await page.getByText('Last Update').waitFor();
  const marker = await tess.elementHandle();
  const place = () => marker!.evaluate((element: HTMLElement) => element.style.transform);
  const middle = async () => Math.round((await marker!.boundingBox())!.x);

  const [before, x] = [await place(), await middle()];
  await flip('clock', { now: String(Date.now() + 300_000) });
  await expect.poll(place).not.toBe(before);
  await expect.poll(async () => Math.abs((await middle()) - x)).toBeLessThan(3);

  await page.locator('.leaflet-marker-pane .pin:not(.many)').last().dispatchEvent('click');
  await page.getByText('Last Update').waitFor({ state: 'detached' });
  await page.locator('.leaflet-popup').getByRole('link').waitFor();

  await page.mouse.move(900, 600);
  await page.mouse.down();
  await page.mouse.move(1000, 640, { steps: 5 });
  await page.mouse.up();
  await page.getByRole('button', { name: 'Recenter' }).click();
  await expect.poll(async () => Math.abs((await middle()) - x)).toBeLessThan(3);
});
