/*
 * Connects a video recorder first with a wrong password and then with the right one, and looks at
 * what the dialogs show after either attempt.
 */
import { expect, test } from 'vitest';
import { flip, openSite, useBrowser } from './browser';

useBrowser();

test('a recorder that refuses its login keeps what was typed; connected, it shows its channels and no password', async () => {
  await flip('speed', { factor: 0 });
  const page = await openSite('admin@example.com', '/app/customers/2009/control_systems/5023/edit/');
  await page.getByRole('button', { name: 'Add Hikvision' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('Username').fill('gallery');
  await dialog.getByLabel('Password', { exact: true }).fill('wrong');
  await dialog.getByLabel('Network Address').fill('203.0.113.52');
  await dialog.getByLabel('HTTP Port').fill('80');
  await dialog.getByLabel('RTSP Port').fill('554');
  await page.keyboard.press('Enter');
  await dialog.getByText('Error: The recorder refused the login.').waitFor();

  // Only the password is typed again, so the channels can appear only if the user name, address
  // and ports have stayed in the form.
  await dialog.getByLabel('Password', { exact: true }).fill('demo-pass-1');
  await page.keyboard.press('Enter');
  await dialog.getByText('Channel 2: Yard').waitFor();
  await dialog.getByRole('region', { name: 'Storage Recorder' }).getByRole('button', { name: 'Edit' }).click();
  const form = page.getByRole('dialog', { name: 'Editing Connection Details' });
  await expect.poll(() => form.getByLabel('Network Address').inputValue()).toBe('203.0.113.52');
  // The address comes back into the form for editing, but the password doesn't.
  await expect.poll(() => form.getByLabel('Password', { exact: true }).inputValue()).toBe('');
});
