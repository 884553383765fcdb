/*
 * Drives the phone and the site side by side on the same service request, so that a note saved in
 * one is read in the other. The phone opens the request first, which means it read it before the
 * note existed.
 */
import { expect, test } from 'vitest';
import { openPhone, openSite, useBrowser } from './browser';

useBrowser();

test('the office’s note reads the same on the phone, and survives a change to an old copy there', async () => {
  const phone = await openPhone();
  await phone.getByText('My Service Requests').click();
  await phone.getByText('Service Request ID 102001').click();
  await phone.getByRole('button', { name: 'Close Request' }).waitFor();

  const site = await openSite('admin@example.com', '/app/dealers/741/service-request-dashboard');
  await site.getByRole('button', { name: 'Actions for request 102001' }).click();
  await site.getByText('Edit', { exact: true }).click();
  await site.getByLabel('Add Notes').fill('5 < 6 & <gate 2>\nRing twice');
  await site.getByRole('button', { name: 'Save' }).click();
  await site.getByText('Success Adding Notes').waitFor();

  // This change starts from what the phone read before the note was saved. If closing wrote that
  // whole copy back, the note would be lost.
  await phone.getByRole('button', { name: 'Close Request' }).click();
  await phone.getByText('Show Recently Closed').click();
  await phone.getByText('Service Request ID 102001').click();
  await expect.poll(() => phone.locator('.request-notes').innerText()).toContain('5 < 6 & <gate 2>\nRing twice');
  await phone.getByRole('button', { name: 'Reopen Request' }).waitFor();
});
