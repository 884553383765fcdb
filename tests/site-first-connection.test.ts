/*
 * Follows a new panel through its first connection, once with the page kept open and once with it
 * left halfway. The pace of the work is set before the connection starts, and the tests then wait
 * for the messages that mark its progress.
 */
import { test } from 'vitest';
import { endWork, flip, openSite, slowDown, useBrowser } from './browser';

useBrowser();

test('once a new panel has connected, its page offers arming and backups', async () => {
  const page = await openSite('admin@example.com', '/app/customers/2002/control_systems/5014');
  await flip('speed', { factor: 0 });
  // Takes the last button with that label, so one in an open dialog comes before one earlier in
  // the page.
  const press = (label: string) => page.getByRole('button', { name: label, exact: true }).last().click();
  await press('Test Connection');
  await press('Yes');
  await press('Close');
  await page.getByText('Panel Connected').waitFor();
  await press('Done');
  await page.getByRole('button', { name: 'DISARM ALL' }).waitFor();
  await page.getByRole('button', { name: 'Backup Now' }).waitFor();
});

test('what was prepared for a new panel reaches it, though its page is left while it connects', async () => {
  const system = '/app/customers/2006/control_systems/5018';
  const page = await openSite('admin@example.com', system);
  // Adds a second step to the history, so that going back later leads to the page of the system.
  await page.goto(`${page.url()}/panels/5018/programming/programming_full`);
  const press = (label: string) => page.getByRole('button', { name: label, exact: true }).last().click();
  // Must precede the sending, so that there is time to leave while the connection is still being
  // made.
  await slowDown();
  await press('Send Programming');
  await press('Yes');
  await page.getByLabel('Serial Number').last().fill('00A0F018');
  await press('Save');
  await page.getByText('Attempting Connection').waitFor();
  await page.goBack();
  // Ends the work only after the page was left; the message that follows therefore appears on
  // another page than the one that sent.
  await endWork();
  await page.getByText('Programming Changes Successfully Sent to the System').waitFor();
});
