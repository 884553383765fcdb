/*
 * Edits zones, user codes and outputs on the phone and checks that no text is lost and no unsent
 * change passes for a sent one. Most cases rename an item, send or save it, and look for the new
 * name in the list, often again after a reload, which rules out that it lived only in the page.
 * Failures are brought about by refused jobs, refused calls, a lost network or requests held back
 * until the page is in the state to be tested.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { endWork, flip, leaveAndReturn, openPhone, slowDown, useBrowser } from './browser';

useBrowser();

const listOf = (customer: number, id: number, list: string) =>
  `/dealer/741/customer/${customer}/controlsystem/${id}/programming/${id}/${list}`;
const zonesOf = (customer: number, id: number) => listOf(customer, id, 'sensors');
const row = (page: Page, name: string) => page.locator('.q-item').filter({ hasText: name }).first();
/**
 * Leaves the editor open with the new name unsent; the caller decides between Send and Save.
 */
async function rename(page: Page, from: string, to: string): Promise<void> {
  await row(page, from).click();
  await page.getByLabel('Name').fill(to);
}
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

test('a zone is renamed on the panel; a second change that the panel never accepted can be discarded', async () => {
  await flip('speed', { factor: 0 });
  const page = await openPhone('tech@example.com', zonesOf(2002, 5013));
  await rename(page, 'KITCHEN DOOR', 'SUN PORCH');
  await press(page, 'Send');
  await row(page, 'SUN PORCH').waitFor();
  // The message is meant for the status region and need not be visible, so being attached is
  // enough.
  await page.getByRole('status').getByText('Zone 002 SUN PORCH sent').waitFor({ state: 'attached' });

  // Set after the first change has arrived, so that only the second one fails.
  await flip('jobs', { id: 5013, result: 'error', message: 'Panel hung up' });
  await rename(page, 'SUN PORCH', 'NEVER THERE');
  await press(page, 'Send');
  await page.getByText('Panel Hung Up').waitFor();
  await expect.poll(() => page.getByLabel('Name').inputValue()).toBe('NEVER THERE');
  // Cancel has to go back to the name the panel accepted last, not to the one it refused.
  await press(page, 'Cancel');
  await row(page, 'SUN PORCH').waitFor();

  // Reads the zone anew, to show that the refused name was not stored either.
  await page.reload();
  await row(page, 'SUN PORCH').waitFor();
});

test('whoever returns to the app sees what was programmed meanwhile, behind an open zone once that is closed', async () => {
  await flip('speed', { factor: 0 });
  const page = await openPhone('tech@example.com', zonesOf(2002, 5013));
  await row(page, 'BEDROOM').waitFor();
  // A second app on the same zones makes the changes that the first page has to find out about.
  const elsewhere = await openPhone('tech@example.com', zonesOf(2002, 5013));
  const change = async (from: string, to: string) => {
    await rename(elsewhere, from, to);
    await press(elsewhere, 'Send');
    await row(elsewhere, to).waitFor();
  };
  await change('LIVING ROOM', 'LIBRARY');
  await leaveAndReturn(page);
  await row(page, 'LIBRARY').waitFor();

  // This zone is open but unedited while the other page renames it. The new name may show up only
  // after closing, in the list behind it.
  await row(page, 'BEDROOM').click();
  await change('BEDROOM', 'NURSERY');
  await leaveAndReturn(page);
  await press(page, 'Cancel');
  await row(page, 'NURSERY').waitFor();
});

test('on an offline panel Save closes at once, and the change is kept for the panel', async () => {
  const page = await openPhone('tech@example.com', zonesOf(2001, 5005));
  await rename(page, 'COLD ROOM', 'LARDER');
  await press(page, 'Save');
  // The heading of the list shows that the editor has closed without waiting for the panel.
  await page.getByRole('heading', { name: 'Zones', level: 1 }).waitFor();
  await row(page, 'LARDER').waitFor();
  await page.reload();
  await row(page, 'LARDER').waitFor();
});

test('a system without a panel can have user codes added and deleted', async () => {
  const page = await openPhone('tech@example.com', listOf(2006, 5018, 'usercodes'));
  await press(page, 'New User Code');
  await page.getByLabel('User Name').fill('LARA');
  await page.getByRole('textbox', { name: 'User Code' }).fill('4718');
  await press(page, 'Save');
  await page.getByText('LARA saved').waitFor({ state: 'attached' });
  await row(page, 'LARA').press('Delete');
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await row(page, 'LARA').waitFor({ state: 'detached' });
  await page.reload();
  // The count below does not wait, so the list must be loaded first. On an empty page LARA would
  // be missing for the wrong reason.
  await row(page, 'USER 1').waitFor();
  expect(await row(page, 'LARA').count()).toBe(0);
});

test('what was scanned and typed stays while there is no network', async () => {
  await flip('speed', { factor: 0 });
  const page = await openPhone('tech@example.com', zonesOf(2002, 5013));
  await press(page, 'New Zone');
  await press(page, 'Scan');
  // A scan fills the field with eight characters. Waiting for them makes sure the serial number is
  // part of what the failed send must preserve.
  await expect.poll(() => page.getByLabel('Serial Number').inputValue()).toHaveLength(8);
  await page.getByLabel('Name').fill('BACK GATE');
  await page.context().setOffline(true);
  await press(page, 'Send');
  await page.getByText('Error Saving Zone').waitFor();
  // The network is back before the field is read, and the same editor is sent again without typing
  // anything twice.
  await page.context().setOffline(false);
  await expect.poll(() => page.getByLabel('Name').inputValue()).toBe('BACK GATE');
  await press(page, 'Send');
  await row(page, 'BACK GATE').waitFor();
});

/** Holds back these calls until the returned function is called. */
async function hold(page: Page, calls: string): Promise<() => void> {
  // A promise runs its function at once, so the variable is set before it is returned. The
  // exclamation mark tells the compiler so.
  let letThrough!: () => void;
  const isFree = new Promise<void>((done) => (letThrough = done));
  // The route stays in place after the release, but the promise is then settled, so later calls
  // pass without delay. Await this function before the step that causes the call, or that call may
  // slip through.
  await page.route(calls, async (route) => {
    await isFree;
    await route.continue();
  });
  return letThrough;
}

test('an editor opened while the list is read, or another item is sent, keeps its text and sends it', async () => {
  await flip('speed', { factor: 0 });
  const page = await openPhone('tech@example.com', listOf(2002, 5013, 'outputs'));
  const rows = page.locator('.q-virtual-scroll .q-item');
  const name = page.getByLabel('Name');
  // Start this wait before releasing the held call and await it afterwards, or the answer might
  // arrive unnoticed.
  const readAgain = () => page.waitForResponse('**/5013/output_informations?*');
  await rows.first().waitFor();

  const read = await hold(page, '**/5013/output_informations?*');
  await press(page, 'Refresh');
  await press(page, 'Close');
  // The editor opens while the reading of the list is still held back. Its answer comes after the
  // text was typed and must not overwrite it.
  await rows.nth(0).click();
  await name.fill('FIRST ONE');
  let isRead = readAgain();
  read();
  await isRead;

  // Holds the write of a single output, which has a further path segment, unlike the list read
  // above.
  const send = await hold(page, '**/5013/output_informations/*');
  await press(page, 'Send');
  await press(page, 'Close');
  // A change that is on its way can no longer be cancelled, but the user may still leave the
  // screen while it continues.
  expect(await page.getByRole('button', { name: 'Cancel' }).isDisabled()).toBe(true);
  await page.keyboard.press('Escape');
  await press(page, 'Leave');
  await row(page, 'FIRST ONE').waitFor();
  await rows.nth(1).click();
  await name.fill('SECOND ONE');
  // Sending the first output makes the app read the list again. Both happen while the second
  // output is open with unsent text.
  isRead = readAgain();
  send();
  await isRead;
  await expect.poll(() => name.inputValue()).toBe('SECOND ONE');
  await page.getByRole('dialog').getByRole('button', { name: 'Back' }).click();
  // Going back with unsent text asks first, and this answer must return to the editor with the
  // text intact, since it is sent next.
  await press(page, 'Keep Editing');
  await press(page, 'Send');
  await name.waitFor({ state: 'hidden' });
  await page.reload();
  await row(page, 'FIRST ONE').waitFor();
  await row(page, 'SECOND ONE').waitFor();
});

test('a refused value of an open zone is reported at its field only', async () => {
  await flip('speed', { factor: 0 });
  const page = await openPhone('tech@example.com', zonesOf(2002, 5013));
  await rename(page, 'KITCHEN DOOR', 'SUN PORCH');
  // The refusal is to meet the first Send only. The second one repeats the same name and must
  // succeed.
  await flip('calls', {
    path: 'zone_informations',
    method: 'PUT',
    status: 422,
    body: { errors: { name: ['is taken'] } },
  });
  await press(page, 'Send');
  await page.getByText('Is Taken', { exact: true }).waitFor();
  // The message at the field is enough; a notification would tell the same thing twice.
  expect(await page.locator('.q-notification').count()).toBe(0);
  await press(page, 'Send');
  await row(page, 'SUN PORCH').waitFor();
});

test('a save for an offline panel that fails opens its zone again, with the text and the reason', async () => {
  const page = await openPhone('tech@example.com', zonesOf(2001, 5005));
  await rename(page, 'COLD ROOM', 'LARDER');
  // Answers within the browser, so the write does not reach the server. It applies to each such
  // call until the route is removed below.
  await page.route('**/zone_informations/*', (route) =>
    route.fulfill({ status: 422, json: { errors: { name: ['is taken'] } } }),
  );
  await press(page, 'Save');
  await page.getByText(/Zone \d+ LARDER - Name Is Taken/i).waitFor();
  // Nobody opens the zone here: saving had closed it, and the failure brings it back with the
  // typed name.
  await expect.poll(() => page.getByLabel('Name').inputValue()).toBe('LARDER');
  await page.unroute('**/zone_informations/*');
  await press(page, 'Save');
  await row(page, 'LARDER').waitFor();
});

test('a failure to send a zone covers no other screen, and its message leads back to the zone', async () => {
  const page = await openPhone('tech@example.com', zonesOf(2002, 5013));
  await rename(page, 'KITCHEN DOOR', 'SUN PORCH');
  // Keeps the send pending, so that the user can move to another screen before its outcome is
  // known.
  const send = await hold(page, '**/5013/zone_informations/*');
  await press(page, 'Send');
  await page.getByText('Saving Zone...').waitFor();
  // Only the part after the hash changes, so the app is not loaded anew and the pending send lives
  // on.
  await page.goto(page.url().replace(/#.*/, '#/dealer/741/home'));
  await press(page, 'Leave');
  await page.getByText('My Service Requests').waitFor();
  // The progress display belongs to the zone and must not stay on top of the home screen.
  await page.getByText('Saving Zone...').waitFor({ state: 'detached' });
  // Has to be set before the held call is released, because that call is the one meant to fail.
  await flip('calls', { path: '5013/zone_informations', method: 'PUT', status: 503 });
  send();
  // The user is elsewhere by now, so the message must name both the zone and its system.
  await page.getByText("Zone 002 SUN PORCH of O'Neil Home").waitFor();
  await press(page, 'Show');
  await expect.poll(() => page.getByLabel('Name').inputValue()).toBe('SUN PORCH');
});

test('a system that was prepared without a panel is connected from its page once it has a serial number', async () => {
  await flip('speed', { factor: 0 });
  const page = await openPhone('tech@example.com', '/dealer/741/customer/2006/controlsystem/5018/edit');
  await page.getByLabel('Serial Number').fill('00A0BEEF');
  await press(page, 'Save Changes');
  await press(page, 'Connect');
  // The user is told, before agreeing, that the connection also sends what was prepared.
  await page.getByText('After that all saved programming is sent').waitFor();
  await press(page, 'Yes');
  await page.getByText('Connection Succeeded').waitFor();
  await press(page, 'Close');
  // Names match as parts here, so no button with Connect in its name may be left once the panel is
  // connected.
  await page.getByRole('button', { name: 'Connect' }).waitFor({ state: 'detached' });
  await page.getByText('Pre-Programming').waitFor({ state: 'detached' });
});

test('a first connection is still followed after a reload, and then its zones are shown', async () => {
  const page = await openPhone('tech@example.com', zonesOf(2002, 5014));
  await press(page, 'Connect Panel');
  // Called before the connection is confirmed, so that it is still running when the page is
  // reloaded. It is let go with endWork once the dialog is back.
  await slowDown();
  await press(page, 'Yes');
  await page.getByText('Attempting Connection').waitFor();
  await page.reload();
  // The reload wiped the state of the page, so the dialog can return only if the app finds the
  // running connection again.
  await page.getByRole('dialog', { name: 'Initial Connection' }).waitFor();
  await endWork();
  await page.getByText('Connection Succeeded').waitFor();
  await press(page, 'Close');
  await row(page, 'ZONE 1').waitFor();
  await page.getByRole('button', { name: 'New Zone' }).waitFor();
});
