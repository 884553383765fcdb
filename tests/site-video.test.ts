/*
 * Adds a camera to a system and assigns it to a zone, going through the video section of the
 * system's page. A refused identifier is tried first, and the same dialog must then accept a
 * correct one.
 */
import { expect, test } from 'vitest';
import { openSite, useBrowser } from './browser';

useBrowser();

test('a camera is added by the address on its label, and can then be assigned to a zone', async () => {
  const page = await openSite('admin@example.com', '/app/customers/2008/control_systems/5022');
  const section = page.getByRole('region', { name: 'Video', exact: true });
  // The search is limited to the dialog, so a button of the same name on the page behind isn't
  // pressed.
  const press = (name: string) => page.getByRole('dialog').getByRole('button', { name }).click();
  const identifier = page.getByLabel('Serial Number or MAC Address');

  await section.getByRole('button', { name: 'Camera', exact: true }).first().click();
  await identifier.fill('NVR100300');
  await press('Next');
  await page.getByText('Unsupported Device Type').waitFor();
  // Typed with colons, the address must be listed without them, as 001F54AA0001.
  await identifier.fill('00:1F:54:AA:00:01');
  await press('Next');
  await section.getByText('001F54AA0001').waitFor();
  await page.getByRole('heading', { name: 'Editing Camera Camera' }).waitFor();

  await page.goBack();
  await section.getByText('The maximum number of cameras has been added.').waitFor();
  await section.getByRole('button', { name: 'Assign Cameras To Zones' }).click();
  const choice = page.getByRole('button', { name: 'Cameras of ZONE 3' });
  await choice.click();
  await page.getByRole('checkbox', { name: 'Camera', exact: true }).click();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Zones and Cameras Assigned').waitFor();
  // Opened again after saving, so that the assignment is shown anew. The button is found by its
  // accessible name, while its text lists the cameras of the zone.
  await section.getByRole('button', { name: 'Assign Cameras To Zones' }).click();
  await expect.poll(() => choice.textContent()).toBe('Camera');
});
