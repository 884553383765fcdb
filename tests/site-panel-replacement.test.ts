/*
 * Starts the replacement of a panel or a change of its serial number, then disturbs it by leaving
 * the page, reloading it or using a serial number that is refused. Where the moment matters, a
 * request is held open so that the disturbance falls at a known step. The messages that follow
 * show whether the work was dropped, went on or can be taken up again.
 */
import { expect, test } from 'vitest';
import { flip, hold, openSite, useBrowser } from './browser';

useBrowser();

const SYSTEM = '/app/customers/2002/control_systems/5013';

/**
 * Fills in the dialog and stops at the question about the initial connection, where nothing is
 * confirmed yet; the caller answers it or leaves.
 */
async function openDialog(serial: string) {
  const page = await openSite('admin@example.com', `${SYSTEM}/edit`);
  await flip('speed', { factor: 0 });
  // Several buttons may share a name, such as one on the page and one in a dialog; last() takes
  // the later one in the document.
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click();
  await press('Replace Panel');
  const dialog = page.getByRole('dialog', { name: 'Replace Panel' });
  await dialog.getByLabel('Serial Number').fill(serial);
  await dialog.getByLabel('Data Source').click();
  await page.getByRole('option', { name: 'Most Recent Programming' }).click();
  await press('Send to System');
  await page.getByText('Perform Initial Connection?').waitFor();
  return { page, press, dialog };
}

test('who leaves before confirming a panel replacement still has the old panel', async () => {
  const { page, press } = await openDialog('00A0BEEF');
  // Setting the hash moves within the running app, where a reload would end its scripts.
  await page.evaluate((hash) => void (location.hash = hash), SYSTEM);
  await press('Discard');
  await page.getByText('Panel Replacement Cancelled').waitFor();
  await page.getByText('00A05013').waitFor();
});

test('who leaves while the new serial number is being saved stays away, and the replacement goes on', async () => {
  const { page, press } = await openDialog('00A0BEEF');
  // The hold has to be in place before the click that leads to the request. Awaiting "begun" then
  // makes sure that the page is left while the PUT is unanswered.
  const saving = await hold(page, 'control_systems/5013', 'PUT');
  await press('Yes');
  await saving.begun;
  await page.evaluate(() => void (location.hash = '/app/customers/2001/control_systems/5001'));
  await page.getByRole('heading', { name: 'Main Lodge' }).waitFor();
  await saving.release();
  await page.getByText("O'Neil Home: The panel has its programming").waitFor();
  expect(page.url()).toContain('5001');
});

test('a message never covers the question whether to send everything', async () => {
  const page = await openSite('admin@example.com', `${SYSTEM}/edit`);
  await flip('speed', { factor: 0 });
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click();
  await page.getByLabel('Serial Number').fill('00A0BEEF');
  await press('Save');
  await page.getByText('Full Programming Sends It').waitFor();
  await page.evaluate((hash) => void (location.hash = hash), `${SYSTEM}/panels/5013/programming/programming_full`);
  await press('Send All Programming');
  await press('Send');
  await page.getByText('Perform Initial Connection?').waitFor();
});

test('a refused serial number is reported at its field, and the chosen data source stays', async () => {
  const { press, dialog } = await openDialog('00A05001');
  await press('Yes');
  await dialog.getByText('Has Already Been Taken').waitFor();
  await dialog.getByText('Most Recent Programming').waitFor();
});

test('a panel replacement that a reload has interrupted is offered again, and continues on any page', async () => {
  const { page, press } = await openDialog('00A0BEEF');
  // A question that the browser asks before the reload is accepted; once there is a listener, a
  // dialog left unanswered would block the page.
  page.on('dialog', (question) => question.accept());
  const connecting = await hold(page, 'InitialConnection/5013', 'GET');
  await press('Yes');
  await connecting.begun;
  await page.reload();
  await page.getByText('The new panel is not connected').waitFor();

  const sending = await hold(page, 'system_options', 'PUT');
  await press('Try Again');
  await sending.begun;
  await page.evaluate(() => void (location.hash = '/app/customers/2001/control_systems/5001'));
  await page.getByRole('heading', { name: 'Main Lodge' }).waitFor();
  const done = page.getByText("O'Neil Home: The panel has its programming, but lacks the favorites of these schedules");
  // The PUT is still held, so the message must not be there yet; it may come only after the
  // release.
  expect(await done.count()).toBe(0);
  await sending.release();
  await done.waitFor();
});
