/*
 * Checks the built site behind the headers of a deployment, where a policy decides what the page
 * may load. The tests therefore open pages that draw on many sources, such as a payment frame,
 * video, map tiles and downloads, and look for proof that the content has really arrived. The last
 * tests look at the licence file and at builds that have to fail.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { addCard, openPage, openSite, signInSite, useBrowser } from './browser';
import { buildSite, deploy } from './deployed';

// If the headers forbid something that the page needs, the page logs an error, which fails the test.
useBrowser(deploy);

const show = (page: Page, hash: string) => page.goto(page.url().replace(/#.*/, `#${hash}`));
/**
 * A video element exists even if nothing can be loaded. A position beyond 0.1 seconds shows that
 * pictures are running. The kind is the scheme of the source: "blob" for the live stream, "http"
 * for the clip.
 */
const plays = (page: Page, kind: string) =>
  expect
    .poll(() => page.locator(`video[src^="${kind}:"]`).evaluate((video: HTMLVideoElement) => video.currentTime))
    .toBeGreaterThan(0.1);
/**
 * naturalWidth stays 0 until the browser has loaded and understood the picture, so a blocked
 * picture fails here although its element is there.
 */
const isThere = (picture: Locator) =>
  expect.poll(() => picture.evaluate((img: HTMLImageElement) => img.naturalWidth)).toBeGreaterThan(0);

test('a payment method goes from the processor’s frame to the cloud, and the page comes back', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/invoices');
  await addCard(page);
});

test('a verifier sees live pictures, streams and clips', async () => {
  const page = await openPage('site', '/page/video/5022');
  await signInSite(page, 'verify@example.com');
  const camera = page.getByRole('region', { name: 'Office Door', exact: true });
  await isThere(camera.locator('.snapshot img').first());
  await camera.getByRole('button', { name: 'View Live Stream' }).click();
  await plays(page, 'blob');
  await page.getByText('Alarm', { exact: true }).click();
  await plays(page, 'http');
});

test('maps, weather, logos and pictures of news are drawn, and lists become files', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/dashboard');
  await isThere(page.getByRole('navigation').locator('img').first());
  await page.getByRole('button', { name: 'Show Map' }).click();
  await page.getByRole('button', { name: 'Weather' }).click();
  await page.getByText('Radar').click();
  for (const kind of ['map', 'weather']) await isThere(page.locator(`.leaflet-tile[src*=${kind}TilesUrl]`).first());

  // The range is wide enough for the item to be current on whatever day the test runs.
  const [start_date, end_date] = ['2020-01-01', '3000-01-01'];
  // The picture comes from a host other than that of the site, so it is drawn only if the policy
  // lets pictures of news come from elsewhere.
  const image_url = `http://anywhere.${new URL(page.url()).host}/cloud/imageApiUrl/Uploads/news/news.png`;
  const item = { id: 1, title: 'Hello', message: 'World', category: 'NewsItem', start_date, end_date, image_url };
  await page.route('**/NewsItems?*', (route) => route.fulfill({ json: [item] }));
  await show(page, '/app/news-items');
  await isThere(page.locator('img[src*=anywhere]').first());

  await show(page, '/app/dealers/741/non-lte-users');
  await page.getByRole('button', { name: 'Export' }).click();
  // Listening begins before the click, or a quick download could be missed.
  await Promise.all([page.waitForEvent('download'), page.getByText('PDF', { exact: true }).click()]);
});

test('the licences of all libraries lie beside the site', async () => {
  const page = await openPage('site');
  await page.goto(new URL('licences.txt', page.url()).href);
  const text = await page.locator('body').innerText();
  // The licences of the router, of a library in a worker, and of the icons, whose module is removed from the build.
  const named = ['Eduardo San Martin Morote', 'James Hall', 'Pictogrammers Free License'];
  // Compares the names that are missing with an empty list, so that a failure tells which licence
  // is not there.
  expect(named.filter((words) => !text.includes(words))).toEqual([]);
});

test.each([
  ['a set that nobody knows', { VITE_SETTINGS: 'prod' }, 'VITE_SETTINGS is "prod". It can be'],
  ['addresses but no set', { VITE_SETTINGS: '', VITE_apiUrl: 'https://cloud.test' }, 'but no VITE_SETTINGS'],
  ['no address of a service', { VITE_apiUrl: '' }, 'The build needs VITE_apiUrl, '],
])('a build with %s stops, and says so', async (_, settings, words) => {
  // These settings are laid over those of a normal build, so each row changes just what it names.
  // When the build exits with an error, the message of the rejection includes what it wrote to the
  // error output, and the words are sought there.
  await expect(buildSite(settings)).rejects.toThrow(words);
});
