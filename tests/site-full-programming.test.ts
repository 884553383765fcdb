/*
 * Edits the full programming of a panel and checks what is sent, what stays on the screen and
 * where the focus goes. A test opens a page built by pageOf, finds its card with cardOf, edits
 * entries, then clicks send and waits for sent. Where the requests themselves matter, noteWrites
 * has to be called before the edits, as it sees only what follows. The sign-in tests also show
 * which edits outlive a session and how a session passed in the address is used.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { endSession, openPage, openSite, signInSite, useBrowser } from './browser';

useBrowser();

/**
 * The number of the system stands in the address twice, the second time as that of the panel.
 */
const pageOf = (customer: number, system: number) =>
  `/app/customers/${customer}/control_systems/${system}/panels/${system}/programming/programming_full`;
const MAIN_LODGE = pageOf(2001, 5001);
const ONEIL_HOME = pageOf(2002, 5013);

const cardOf = (page: Page, concept: string) => page.locator(`#${concept}_panel`);
const send = (page: Page) => page.getByRole('button', { name: 'Send Programming', exact: true });
/**
 * Waits for the message of success, so await it before comparing the collected writes.
 */
const sent = (page: Page) => page.getByText('Programming Changes Successfully Sent to the System').waitFor();

/** Collects what the page writes to the panel from now on. */
function noteWrites(page: Page): string[] {
  const writes: string[] = [];
  page.on('request', (request) => {
    // Keeps what follows the number of the panel, up to a question mark:
    // ".../panels/5001/zone_informations/005?a=1" gives "zone_informations/005". Other addresses
    // do not match, and the empty array then leaves path undefined.
    const [, path] = /\/panels\/\d+\/([^?]+)/.exec(request.url()) ?? [];
    // Reading does not count, nor does a request to refresh, though it may use one of these
    // methods.
    if (path && ['PUT', 'POST', 'DELETE'].includes(request.method()) && !path.includes('refresh'))
      writes.push(`${request.method()} ${path}`);
  });
  // The caller gets the very array the listener goes on filling, so it grows after the return.
  return writes;
}

test('what is changed in one zone is one write, and stays while the pages of its list are turned', async () => {
  const page = await openSite('admin@example.com', MAIN_LODGE);
  const writes = noteWrites(page);
  const zones = cardOf(page, 'zone_informations');
  await zones.getByRole('button', { name: '#005' }).click();
  await zones.getByLabel('Name', { exact: true }).fill('WINE CELLAR');
  // Turning the page takes the entry out of sight; the new name on its button afterwards shows
  // that the edit was not kept by the field alone.
  await zones.getByRole('button', { name: 'Next page' }).click();
  await zones.getByRole('button', { name: '#006' }).waitFor();
  await zones.getByRole('button', { name: 'Previous page' }).click();
  await zones.getByRole('button', { name: 'WINE CELLAR' }).waitFor();
  await send(page).click();
  await sent(page);
  // One changed name must not send the other zones, nor the same zone twice.
  expect(writes).toEqual(['PUT zone_informations/005']);

  // The printed sheet bears the time of that.
  await page.goto(page.url().replace('programming_full', 'programming-print'));
  // Reads the value right after the label "Date:". A text that is no date gives NaN, which fails
  // the comparison, so the poll tries again.
  const sentAt = async () => Date.parse(await page.locator('dt:text("Date:") + dd').innerText());
  // 600,000 ms are ten minutes, which leaves room for a slow run and for a time printed without
  // seconds.
  await expect.poll(async () => Date.now() - (await sentAt())).toBeLessThan(600_000);
});

test('the keyboard focus follows a jump, finds a group by its name, and stays on the button that sends', async () => {
  const page = await openSite('admin@example.com', ONEIL_HOME);
  const zones = cardOf(page, 'zone_informations');
  // Polls, as the focus may move a moment after the key was pressed.
  const hasFocus = (button: Locator) => expect.poll(() => button.evaluate((el) => el.matches(':focus'))).toBe(true);
  const ways = page.getByRole('navigation', { name: 'Jump to Selection' });
  await ways.getByRole('button', { name: 'Zone Information' }).press('Enter');
  await hasFocus(zones.getByRole('button', { name: 'Zone Information', exact: true }));
  await zones.getByRole('button', { name: '#002' }).press('Enter');
  await zones.getByRole('group', { name: 'Armed Open', exact: true }).getByLabel('Message').waitFor();
  await zones.getByLabel('Name', { exact: true }).fill('GARDEN DOOR');
  // The button has to be enabled before Enter is pressed on it, since a disabled one would ignore
  // the key.
  await expect.poll(() => send(page).isEnabled()).toBe(true);
  await send(page).press('Enter');
  await sent(page);
  // If the button lost the focus while sending, someone at the keyboard would have to find the way
  // back to it.
  await hasFocus(send(page));
});

test('a zone that was searched for stays in sight while another name is typed', async () => {
  const page = await openSite('admin@example.com', MAIN_LODGE);
  const zones = cardOf(page, 'zone_informations');
  const entries = zones.locator('.entry');
  await zones.getByRole('searchbox').fill('lobby');
  await expect.poll(() => entries.count()).toBe(1);
  await entries.getByRole('button').first().click();
  // The new name no longer fits the search for "lobby", yet the entry has to stay while it is
  // open.
  await zones.getByLabel('Name', { exact: true }).fill('PANTRY');
  // This click closes the entry, and only now does the search apply to it again.
  await zones.getByRole('button', { name: 'PANTRY' }).click();
  await zones.getByText('Nothing found.').waitFor();
});

test('an error in a closed entry keeps all from being sent, and one click leads there', async () => {
  const page = await openSite('admin@example.com', MAIN_LODGE);
  const zones = cardOf(page, 'zone_informations');
  await zones.getByRole('searchbox').fill('021');
  await zones.getByRole('button', { name: '#021' }).click();
  await zones.getByLabel('Serial Number').fill('12');
  // The same button closes the entry, so the faulty field is no longer shown.
  await zones.getByRole('button', { name: '#021' }).click();
  // Clearing the search brings back the beginning of the list, where #021 is not in sight; the
  // jump has to find its page as well.
  await zones.getByRole('searchbox').fill('');
  await zones.getByRole('button', { name: '#001' }).waitFor();
  await expect.poll(() => send(page).isDisabled()).toBe(true);
  await page.getByRole('button', { name: 'Go to the first error' }).click();
  const serial = zones.getByLabel('Serial Number');
  // The jump must open the entry and put the cursor into the faulty field, not merely scroll near
  // it.
  await expect.poll(() => serial.evaluate((field) => field === document.activeElement)).toBe(true);
  await serial.fill('01234567');
  await expect.poll(() => send(page).isEnabled()).toBe(true);
});

test('a new item opens on its page of the list, and goes when it is cancelled', async () => {
  const page = await openSite('admin@example.com', MAIN_LODGE);
  const zones = cardOf(page, 'zone_informations');
  await zones.getByRole('button', { name: 'Add Zone' }).click();
  await zones.getByLabel('Number', { exact: true }).waitFor();
  // Typed without naming a field, so it works only if the new item has put the focus into its
  // number.
  await page.keyboard.type('140');
  await zones.getByRole('button', { name: '#140' }).waitFor();
  await page.getByText('1 changed').first().waitFor();
  await zones.getByRole('button', { name: 'Cancel' }).click();
  // Cancelling has to remove the item from the count of changes too, not just from the list.
  await page.getByText('1 changed').first().waitFor({ state: 'hidden' });
});

test('another way of arming is sent together with its areas, one of them renamed', async () => {
  const page = await openSite('admin@example.com', ONEIL_HOME);
  const areas = cardOf(page, 'area_informations');
  await cardOf(page, 'system_options').getByRole('combobox').first().click();
  await page.getByRole('option', { name: 'Home/Sleep/Away' }).click();
  await areas.getByRole('button', { name: 'BEDROOMS' }).click();
  await areas.getByLabel('Name', { exact: true }).fill('TOWER');
  await send(page).click();
  await sent(page);
  // Loads everything anew, so the names below are those that were stored and not those still in
  // the form.
  await page.reload();
  await areas.getByRole('button', { name: 'TOWER' }).scrollIntoViewIfNeeded();
  // A title is spread over several elements, so line breaks and runs of spaces are reduced to
  // single spaces before comparing.
  const titles = async () =>
    (await areas.locator('.title').allInnerTexts()).map((title) => title.replaceAll(/\s+/g, ' '));
  // The function itself is passed, and the poll calls it until numbers, names and order all agree.
  await expect.poll(titles).toEqual(['#01 PERIMETER', '#02 INTERIOR', '#03 TOWER']);
});

test('after a new sign-in the edits are back, except for a secret key, and can be sent', async () => {
  const page = await openSite('admin@example.com', ONEIL_HOME);
  const writes = noteWrites(page);
  const zones = cardOf(page, 'zone_informations');
  await zones.getByRole('button', { name: '#002' }).click();
  await zones.getByLabel('Name', { exact: true }).fill('GARDEN DOOR');
  await zones.getByRole('button', { name: 'Add Zone' }).click();
  await zones.getByRole('button', { name: '#013' }).waitFor();
  await zones.getByLabel('Name', { exact: true }).fill('ATTIC');
  await cardOf(page, 'remote_options').getByLabel('App Key').fill('SECRET77');
  // Three changes: the renamed zone, the added zone and the key. After the sign-in two are left,
  // since the key is not kept.
  await page.getByText('3 changed').first().waitFor();

  await endSession('admin@example.com', send(page));
  await signInSite(page, 'admin@example.com');
  await page.getByText('2 changed').first().waitFor();
  await page.getByRole('button', { name: 'Leave as it was' }).click();
  // Empties the array in place, because the listener holds on to this same one; a new array would
  // stay empty.
  writes.length = 0;
  await send(page).click();
  await sent(page);
  // Sorted, as the order of the two requests is not what is tested. Nothing is written for the
  // key.
  expect(writes.toSorted()).toEqual(['POST zone_informations', 'PUT zone_informations/002']);
});

test('a technician who comes from the phone sees closed cards, and no links to other pages', async () => {
  const page = await openPage('site', '', { viewport: { width: 390, height: 844 }, hasTouch: true });
  // Fetches the token from within the page, so that the relative address leads to the server the
  // page came from.
  const token = await page.evaluate(async () => {
    const body = JSON.stringify({ user: { email: 'tech@example.com', password: 'demo-pass-1' } });
    const headers = { 'content-type': 'application/json' };
    const answer = await fetch('/cloud/apiUrl/users/sign_in', { method: 'POST', headers, body });
    return (await answer.json()).user.authentication_token as string;
  });
  // The @ has to be written as %40 in a query.
  const session = `headless=true&email=tech%40example.com&auth_token=${token}`;
  // The query stands behind the #, as part of the route, so the old fragment is cut off first and
  // the whole is built anew.
  await page.goto(`${page.url().split('#')[0]}#${ONEIL_HOME}?${session}`);
  await page.getByRole('button', { name: 'Zone Information' }).tap();
  await page.getByRole('button', { name: '#002' }).tap();
  await page.getByLabel('Name', { exact: true }).fill('GARDEN DOOR');
  await send(page).tap();
  await sent(page);
  await expect.poll(() => page.getByText("O'Neil Home - ").count()).toBe(0);
  await expect.poll(() => page.getByText('Jump to Selection').count()).toBe(0);
  // Equal to the width of the window: nothing sticks out, and the page does not scroll sideways.
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(390);
});
