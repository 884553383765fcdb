/*
 * Drives the customer and system screens of the phone app in a browser and checks what stays on
 * screen when answers are late, refused or missing. A test opens a phone, acts through the small
 * locators at the top, and waits for a heading, row or text as proof that a step has ended, so the
 * order of the awaits is the order of events. For a race, a call is held before the user acts and
 * released once the screen has moved on. To jump to another screen, the part of the URL after the
 * # is replaced.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { flip, hold, leaveAndReturn, openPhone, takeTroubles, useBrowser } from './browser';

useBrowser();

/**
 * The path comes without a #: customer(2002, 'edit') gives /dealer/741/customer/2002/edit, which
 * openPhone takes as it is, while a caller of page.goto must put the # before it.
 */
const customer = (id: number, screen: string) => `/dealer/741/customer/${id}/${screen}`;
/**
 * Without exact, Playwright accepts part of a name in any case, so a short name such as 'Claim'
 * could match several buttons.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * Screen titles are headings of level 1. The name of an opened customer is waited for at level 2,
 * so the two are not mistaken for each other.
 */
const atScreen = (page: Page, name: string) => page.getByRole('heading', { name, level: 1, exact: true }).waitFor();
/**
 * hasText matches part of a row and ignores case, and first() settles for the topmost match: 'Unit
 * 1' would also fit a row named Unit 10.
 */
const row = (page: Page, name: string) => page.locator('.q-item').filter({ hasText: name }).first();
/**
 * Reads at once, without waiting for anything, so a row of the expected list has to be awaited
 * before.
 */
const rows = (page: Page) => page.locator('.q-page .q-item').allInnerTexts();
const search = (page: Page, text: string) => page.getByLabel('Search for a Customer').fill(text);
/** Collects the records that the page reads from now on. */
function listen(page: Page): string[] {
  // Returned empty and filled later by the listener: call listen before the steps to watch, and
  // read the array after them.
  const asked: string[] = [];
  page.on('request', (request) => {
    const [path, query = ''] = decodeURIComponent(request.url()).split('?');
    // An entry is the path plus its filter, so two reads of one path with different filters do not
    // count as a repetition.
    if (/\/(apiUrl|reportsApiUrl)\//.test(path)) asked.push(`${path} ${/filter=([^&]*)/.exec(query)?.[1] ?? ''}`);
  });
  return asked;
}

test('of two searches only the last one counts, and its customer is loaded once', async () => {
  const page = await openPhone();
  await press(page, 'Search');
  // Must stand before the first search is typed, or that call could be answered before it is held.
  const first = await hold(page, 'GetDetailedPanelMapData');
  await search(page, "O'N");
  await first.begun;
  await search(page, 'Smith');
  await row(page, 'John Smith').waitFor();
  // The older answer arrives after the newer list is drawn, the one order in which it could
  // overwrite that list.
  await first.release();
  expect(await rows(page)).toEqual([expect.stringContaining('John Smith'), expect.stringContaining('John Smith')]);

  const asked = listen(page);
  await row(page, 'John Smith').click();
  // The counts in both rows have to be drawn before the calls are compared, so that the reads
  // behind them are already in the array.
  await row(page, 'Systems (1)').waitFor();
  await row(page, 'App Users (0)').waitFor();
  // A Set drops repeats: calls a, b, b would be compared with a, b and fail. Sorting makes the
  // order in which the calls went out irrelevant.
  expect(asked.toSorted()).toEqual([...new Set(asked)].toSorted());

  await row(page, 'Systems').click();
  await row(page, 'Smith Home').waitFor();
  await page.goBack();
  await atScreen(page, 'Customer Summary');
  await page.goBack();
  await atScreen(page, 'Customer Search');
  await row(page, 'Smith').click(); // it is offered as a recent search
  await row(page, 'John Smith').waitFor();
  await press(page, 'Cancel');
  await atScreen(page, 'Dealer Home');
});

test('if a customer can not be loaded, the screen before stays, and no other customer opens', async () => {
  const page = await openPhone();
  await press(page, 'Search');
  await search(page, "O'Neil");
  await row(page, "O'Neil").click();
  await page.getByRole('heading', { name: "O'Neil", level: 2 }).waitFor();
  await page.goBack();
  await search(page, 'Pine');
  // Fails one call: the second click on the same row opens the customer with no further flip.
  await flip('calls', { path: '/v2/customers/2001', status: 503 });
  await row(page, 'Pine Lake').click();
  await page.getByRole('alert').waitFor();
  await atScreen(page, 'Customer Search');
  await row(page, 'Pine Lake').click();
  await page.getByRole('heading', { name: 'Pine Lake Resort', level: 2 }).waitFor();
  takeTroubles();
});

test('who stops waiting for a customer stays on the screen, and no customer opens later', async () => {
  const page = await openPhone();
  await press(page, 'Search');
  await search(page, 'Pine');
  const customerCall = await hold(page, '/v2/customers/2001');
  await row(page, 'Pine Lake').click();
  // The held call keeps this message up, so Close is pressed while the customer is certainly still
  // loading.
  await page.getByText('Loading...').waitFor();
  await press(page, 'Close');
  await search(page, "O'Neil");
  // The answer comes when the user is already searching for someone else, and must not open its
  // customer over that search.
  await customerCall.release();
  await atScreen(page, 'Customer Search');
  await row(page, "O'Neil").waitFor();
});

test('without a signal, "Back" goes back only one step', async () => {
  const page = await openPhone(undefined, customer(2002, 'systems-list'));
  await row(page, "O'Neil Home").click();
  await atScreen(page, "O'Neil Home");
  // The system is opened while there is still a signal, so the way back is the first step that
  // lacks one.
  await page.context().setOffline(true);
  await page.goBack();
  // This message belongs to the list, one step back; a second step would have led past it.
  await page.getByText('The systems could not be loaded').waitFor();
  await page.context().setOffline(false);
  await press(page, 'Try Again');
  await row(page, "O'Neil Home").waitFor();
  takeTroubles();
});

test('a technician who must claim systems is asked on every way to a system, and only once', async () => {
  const page = await openPhone('van+3@example.com');
  await expect.poll(() => page.getByText('Find Nearest Customer').count()).toBe(0);
  const home = page.url();
  // The claim is left once by its button and once through the browser's history. Both ways must
  // end at home, not at the system behind the question.
  for (const leave of [() => press(page, 'Cancel'), () => page.goBack()]) {
    // Everything from the # on is replaced, so the browser changes the route without loading the
    // page anew.
    await page.goto(home.replace(/#.*/, `#${customer(2002, 'controlsystem/5014/summary')}`));
    await atScreen(page, 'Claim System');
    await leave();
    await atScreen(page, 'Dealer Home');
    await page.waitForURL(home);
  }

  await page.goto(page.url().replace(/#.*/, `#${customer(2002, 'systems-list')}`));
  await row(page, "O'Neil Home").click();
  await press(page, 'Claim');
  await page.getByText('Already claimed').waitFor();
  await press(page, 'Cancel');
  await row(page, "O'Neil Garage").click();
  await press(page, 'Claim');
  await page.waitForURL(/5014\/summary/);
  await page.goBack();
  // Claim is not pressed this time: the claim made above has to let the user through to the
  // summary.
  await row(page, "O'Neil Garage").click();
  await page.waitForURL(/5014\/summary/);
});

test('after the end of a claim the first refused call asks for a new one, if the system is still open', async () => {
  const page = await openPhone('van+3@example.com');
  await flip('claim', { id: 5014, email: 'van+3@example.com' });
  await page.goto(page.url().replace(/#.*/, `#${customer(2002, 'controlsystem/5014/summary')}`));
  await row(page, 'Zones').waitFor();
  // 3,600,000 ms are one hour, so the cloud's clock goes nine hours ahead, past the end of the
  // claim set above.
  await flip('clock', { now: new Date(Date.now() + 9 * 3_600_000).toISOString() });
  await row(page, 'Zones').click();
  await atScreen(page, 'Claim System');
  await press(page, 'Claim');
  await atScreen(page, 'Zones');
  await page.getByText('No zones have been added').waitFor(); // the refused call was repeated
  await expect.poll(() => page.getByRole('alert').allTextContents()).toEqual([]);

  // Counted from the real time again: 18 hours ahead is nine hours after the claim that was made
  // at plus nine, so that one has ended too.
  await flip('clock', { now: new Date(Date.now() + 18 * 3_600_000).toISOString() });
  const claims = await hold(page, '/panels/claims');
  await press(page, 'Refresh');
  await press(page, 'List');
  // The user may leave once the request for a new claim is under way; its late answer must then
  // neither open a dialog nor move the screen.
  await claims.begun;
  await page.goto(page.url().replace(/#.*/, '#/dealer/741/home'));
  await atScreen(page, 'Dealer Home');
  await claims.release();
  await atScreen(page, 'Dealer Home');
  await expect.poll(() => page.getByRole('dialog').count()).toBe(0);
});

test('a save does not seem to go on once a new claim is declined', async () => {
  const page = await openPhone('van+3@example.com');
  await flip('claim', { id: 5006, email: 'van+3@example.com' });
  await page.goto(page.url().replace(/#.*/, `#${customer(2001, 'controlsystem/5006/programming/5006/sensors')}`));
  await page.getByText('ZONE 1', { exact: true }).click();
  await page.getByLabel('Name').fill('STAIRS');
  // The claim passes to another user while the text is typed but not sent, so Send is what meets
  // the refusal.
  await flip('claim', { id: 5006, email: 'print@example.com' });
  await press(page, 'Send');
  await page.getByRole('dialog', { name: 'Claim System' }).getByRole('button', { name: 'Cancel' }).click();
  await page.getByText('What you changed here is not saved yet.').waitFor();
});

test('a long list of systems is searched, narrowed and shortened, and its map follows', async () => {
  const page = await openPhone('admin@example.com', customer(2007, 'systems-list'));
  await row(page, 'Unit 1').waitFor();
  // The customer has 149 systems, yet fewer than 50 may be drawn at once. count() does not wait,
  // hence the poll.
  await expect.poll(() => page.locator('.place').count()).toBeLessThan(50);
  await press(page, 'Filters: None');
  await row(page, 'Poor Cell Signal').click();
  await page.getByText('Poor Cell Signal: 4 of 149 systems').waitFor();
  // The search works within the filter that is already set: 4 of 149 becomes 1 of 149.
  await page.getByLabel('Search', { exact: true }).fill('unit 45');
  await page.getByText('1 of 149').waitFor();
  await expect.poll(() => page.locator('.map .pin').count()).toBe(1);

  await page.getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  // Filter and search outlive the deletion of their last match, so the list stays empty until they
  // are cleared.
  await page.getByText('No Systems were returned with the applied filter.').waitFor();
  await expect.poll(() => page.locator('.map .pin').count()).toBe(0);
  await press(page, 'Clear filters');
  await row(page, 'Unit 1').waitFor();
});

test('a customer is changed and added; what the cloud refuses stands at its field', async () => {
  const page = await openPhone('tech@example.com', customer(2002, 'summary'));
  await press(page, 'Edit');
  await page.getByLabel('City').fill('Gresham');
  await press(page, 'Back');
  await press(page, 'Keep Editing');
  // The question has to be gone before Cancel is pressed, or the dialog could still cover the
  // form.
  await page.getByText('Discard Changes?').waitFor({ state: 'detached' });
  await press(page, 'Cancel');
  await page.getByText('Portland, OR').waitFor();
  await press(page, 'Edit');
  await page.getByLabel('City').fill('Gresham');
  await press(page, 'Save');
  await page.getByText('Gresham, OR').waitFor();

  await page.goto(page.url().replace(/#.*/, '#/dealer/741/customers/new'));
  await page.getByLabel('Name').fill('Zed Zander');
  await press(page, 'Save');
  await atScreen(page, 'New Customer Northstar Alarm');
  await page.getByLabel('Email').fill('zed@home.example.com');
  // Three hundred digits are more than the cloud accepts, which brings a refusal that belongs to
  // one field.
  await page.getByLabel('Postal Code').fill('9'.repeat(300));
  await press(page, 'Save');
  await page.getByText('has more than').waitFor();
  await expect.poll(() => page.locator('.q-notification').count()).toBe(0); // a message there would cover the fields
  await page.getByLabel('Postal Code').fill('97301');
  await press(page, 'Save');
  await page.getByRole('heading', { name: 'Zed Zander', level: 2 }).waitFor();
  await row(page, 'Systems (none)').waitFor();
  takeTroubles();
});

test('who has left the form stays where they are when its save ends', async () => {
  const page = await openPhone('tech@example.com', customer(2002, 'edit'));
  await page.getByLabel('City').fill('Gresham');
  // The method limits the hold to the save, since the customer is read from the same path.
  const save = await hold(page, '/v2/customers/2002', 'PUT');
  await press(page, 'Save');
  await page.goto(page.url().replace(/#.*/, '#/dealer/741/customer/find'));
  await press(page, 'Leave');
  await atScreen(page, 'Customer Search');
  await save.release();
  await atScreen(page, 'Customer Search');
});

test('an app user is deleted only after a yes, and the list says when none is left', async () => {
  const page = await openPhone('tech@example.com', customer(2321, 'app-user-list'));
  const remove = async (reply: string) => {
    // This is the locator's own press, which sends the Delete key to the row, and not the helper
    // above that clicks a button by its name.
    await row(page, 'u2321@home.example.com').press('Delete');
    await page.getByRole('dialog').getByRole('button', { name: reply }).click();
    await page.getByRole('dialog').waitFor({ state: 'hidden' });
  };
  await remove('Cancel');
  await row(page, 'u2321@home.example.com').waitFor();
  await remove('Delete');
  await page.getByText('No app users have been added').waitFor();
  // A reload drops what the page has in memory, so the empty list must come from the cloud.
  await page.reload();
  await page.getByText('No app users have been added').waitFor();
});

test('a system that a colleague has deleted does not block the way back to earlier screens', async () => {
  const page = await openPhone('admin@example.com', customer(2002, 'systems-list'));
  await row(page, "O'Neil Garage").click();
  await atScreen(page, "O'Neil Garage");
  await press(page, 'Menu');
  await press(page, 'About');
  await page.waitForURL(/about/);
  // Set while another screen is open, so that going back has to load the system again and finds it
  // gone.
  await flip('calls', { path: 'control_systems/5014', status: 404 });
  await page.goBack();
  await page.getByText('The system could not be loaded').waitFor();
  await atScreen(page, 'Dealer Home');
  // The list lies behind the deleted system in the history; reaching it shows that the user is not
  // sent home again and again.
  await page.goBack();
  await row(page, "O'Neil Home").waitFor();
  takeTroubles();
});

test('a recent system that was deleted leaves the list, one that could not be reached stays', async () => {
  const page = await openPhone('admin@example.com', customer(2002, 'controlsystem/5014/summary'));
  await atScreen(page, "O'Neil Garage");
  const openRecent = async () => {
    await page.goto(page.url().replace(/#.*/, '#/dealer/741/home'));
    await page.getByText('Recent Systems').click();
    await page.getByRole('dialog').getByText("O'Neil Garage").click();
    await page.getByText('Error Retrieving System').first().waitFor();
  };
  // The order matters: the second openRecent finds its entry only because the 503 left it in the
  // list, and the 404 then removes it.
  await flip('calls', { path: 'control_systems/5014', status: 503 });
  await openRecent();
  await flip('calls', { path: 'control_systems/5014', status: 404 });
  await openRecent();
  await expect.poll(() => page.getByText('Recent Systems').count()).toBe(0);
  takeTroubles();
});

test('a phone that was in a pocket shows the address that the office has changed; without a signal, the last one', async () => {
  const page = await openPhone('tech@example.com', customer(2002, 'summary'));
  await page.getByText('1522 SE Salmon Street').waitFor();
  const office = await openPhone('admin@example.com', customer(2002, 'edit'));
  await office.getByLabel('Address 1').fill('7 New Street');
  await press(office, 'Save');
  await office.getByText('7 New Street').waitFor();
  await flip('calls', { path: '/v2/customers/2002', status: 503 });
  // The first return meets the 503 and keeps the old address; the second one gets an answer and
  // shows the new.
  await leaveAndReturn(page);
  await page.getByText('1522 SE Salmon Street').waitFor();
  await leaveAndReturn(page);
  await page.getByText('7 New Street').waitFor();
  takeTroubles();
});

test('a system near the phone bears the name of its customer, even of the last of many', async () => {
  const page = await openPhone();
  // The string is evaluated inside the page, where simulator is a global. The position has to be
  // set before the search for the nearest customer starts.
  await page.evaluate('Object.assign(simulator, { latitude: 45.35, longitude: -122.51 })');
  await page.getByText('Find Nearest Customer').click();
  await page.getByRole('dialog').getByText('Wes Novak').waitFor();
});
