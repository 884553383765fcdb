/*
 * Follows the firmware update of a panel from two sides: a technician starts it on the phone and
 * sees it fail, and a parent dealer on the site can read the version but has no button. The first
 * test slows the work down, looks at the page while it runs, and then ends it.
 */
import { expect, test } from 'vitest';
import { endWork, openPhone, openSite, slowDown, useBrowser } from './browser';

useBrowser();

test('a technician updates a panel from the phone, reads why it failed, and can try again', async () => {
  const phone = await openPhone('tech@example.com', '/dealer/741/customer/2001/controlsystem/5006/summary');
  await phone.getByText('Remote Update').click();
  await phone.getByText('Version ZN40 214 (06-13-22)').waitFor();
  await slowDown();
  const update = phone.getByRole('button', { name: 'Update System' });
  await update.click();
  await phone.getByText('Remote update will').waitFor();
  // The button is blocked while the update runs, so that it can not be started twice. It is free
  // again below, once the failure is shown.
  await expect.poll(() => update.isDisabled()).toBe(true);
  await endWork();
  await phone.getByText('Battery Too Low').waitFor();
  await phone.getByText('New Update Available').waitFor();
  await expect.poll(() => update.isEnabled()).toBe(true);
});

test('a parent dealer sees the firmware of a child’s panel, and does not update it', async () => {
  const site = await openSite('parent@example.net', '/app/customers/2001/control_systems/5001/remote_update');
  await site.getByRole('heading', { name: 'Main Lodge - Current Firmware Version: 212 (10-04-21)' }).waitFor();
  await site.getByText('New Update Available').waitFor();
  await expect.poll(() => site.getByRole('button', { name: 'Update System' }).count()).toBe(0);
});
