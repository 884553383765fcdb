/*
 * Adds and deletes cameras and recorders on the video page of a system. `video` builds the address
 * of that page, using one id for both the system and its panel. Each test has a system of its own:
 * one that already has a recorder, one with room for a single further camera, and one whose
 * services are altered on the way to the page. Apart from that last case, the data comes as the
 * service gives it.
 */
import { expect, test } from 'vitest';
import { flip, openPhone, useBrowser } from './browser';

useBrowser();
const video = (customer: number, id: number) =>
  `/dealer/741/customer/${customer}/controlsystem/${id}/programming/${id}/video`;

test('a recorder of another maker is connected once its login is right, and leaves the others as they are', async () => {
  await flip('speed', { factor: 0 });
  const page = await openPhone('tech@example.com', video(2009, 5023));
  await page.getByRole('button', { name: 'Add Device' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('Username').fill('gallery');
  await dialog.getByLabel('Password', { exact: true }).fill('wrong');
  await dialog.getByLabel('Network Address').fill('203.0.113.52');
  await dialog.getByLabel('HTTP Port').fill('80');
  await dialog.getByLabel('RTSP Port').fill('554');
  await dialog.getByRole('button', { name: 'Connect' }).click();
  await dialog.getByText('Error: The recorder refused the login.').waitFor();
  // The dialog is still open after the refusal, and only the password is typed again. The address
  // and both ports have to be kept for the second attempt.
  await dialog.getByLabel('Password', { exact: true }).fill('demo-pass-1');
  await dialog.getByRole('button', { name: 'Connect' }).click();

  await page.getByText('Stockroom, Yard').waitFor();
  await page.getByText('Gallery Recorder').click();
  // The new recorder was given 203.0.113.52. The one that was there before still has to show .51,
  // which would fail if the new login had been stored over it.
  await expect.poll(() => dialog.getByLabel('Network Address').inputValue()).toBe('203.0.113.51');
});

test('a camera is found by its label and opens at once; then the system is full, until something is deleted', async () => {
  await flip('speed', { factor: 0 });
  const page = await openPhone('admin@example.com', video(2008, 5022));
  await page.getByRole('button', { name: 'Add Device' }).click();
  await page.getByText('Camera', { exact: true }).click();
  const dialog = page.getByRole('dialog', { name: 'Add New Camera' });
  await dialog.getByLabel('Serial Number').fill('NVR100300');
  await dialog.getByRole('button', { name: 'Next' }).click();
  await dialog.getByText('Unsupported Device Type').waitFor();
  // The serial number of a recorder was refused, and the same field takes the next attempt without
  // the dialog being opened again.
  await dialog.getByLabel('Serial Number').fill('CAM100200');
  await dialog.getByRole('button', { name: 'Next' }).click();
  // The id in the address is new and not known beforehand, so any digits will do.
  await page.waitForURL(/\/camera\/\d+\/edit/);

  await page.getByRole('button', { name: 'Back' }).click();
  // This camera was the last one that fits. The page says so and takes the "Add Device" button
  // away, instead of letting the user fail later.
  await page.getByText('The maximum number of cameras has been added.').waitFor();
  await expect.poll(() => page.getByRole('button', { name: 'Add Device' }).count()).toBe(0);
  const recorder = page.getByRole('listitem').filter({ hasText: 'Office Recorder' });
  // The key is pressed while a button inside the row has the focus, so it has to be noticed by the
  // row around it.
  await recorder.getByRole('button').last().focus();
  await page.keyboard.press('Delete');
  await page.getByText('Only Delete the NVR from Tradewell').click();
  // With one recorder less the system has room again, and the button has to return without the
  // page being loaded anew.
  await page.getByRole('button', { name: 'Add Device' }).waitFor();
  await expect.poll(() => recorder.count()).toBe(0);
});

test('a recorder is still listed when the video service was turned off, and another one is on', async () => {
  const page = await openPhone('tech@example.com');
  // The route is set up before the system is opened, because the answer is changed while it
  // passes. Its data stays real except for the two switches.
  await page.route('**/control_systems/5002/edit?*', async (route) => {
    const response = await route.fetch();
    const json = await response.json();
    // Changes the nested object in place, so `json` below already contains both switches.
    Object.assign(json.control_system.services_manager, { premium_video_enabled: false, open_eye_enabled: true });
    await route.fulfill({ response, json });
  });
  await page.goto(page.url().replace(/#.*/, `#${video(2001, 5002)}`));
  await page.getByText('OpenEye®').waitFor();
  // The recorder belongs to the service that is now off. A page that listed just the devices of
  // the active service would leave it out.
  await page.getByText('Hall Recorder').waitFor();
});
