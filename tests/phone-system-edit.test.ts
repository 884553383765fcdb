/*
 * Fills in the form of a control system on the phone the way a technician does, from creating a
 * system to refreshing a list of its panel. The small helpers press, pick and wait by visible
 * names, and `addSystem` leaves the form open with name and type set, so that each test adds the
 * fields it is about. Where the order of an answer and an input matters, `hold` keeps the answer
 * back until the test releases it. The last test signs in by itself, because its user depends on
 * the time of day.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { flip, hold, openPage, openPhone, signIn, useBrowser } from './browser';

useBrowser();

/**
 * The match is exact because names overlap: "Save" alone would otherwise also fit "Save System"
 * and "Save Changes".
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const titled = (page: Page, name: string) => page.getByRole('heading', { name, level: 1, exact: true }).waitFor();
async function pick(page: Page, field: string, choice: string): Promise<void> {
  await page.getByLabel(field).click();
  const option = page.getByRole('option', { name: choice, exact: true });
  await option.click();
  await option.waitFor({ state: 'detached' }); // while the list closes, it still takes the clicks on what lies below
}
async function addSystem(page: Page, name: string, type: string): Promise<void> {
  await press(page, 'New System');
  await titled(page, 'New System');
  await page.getByLabel('System Name').fill(name);
  await pick(page, 'System Type', type);
}

const LIST = '/dealer/741/customer/2002/systems-list';
const HOME = '/dealer/741/customer/2002/controlsystem/5013/edit';
const GARAGE = HOME.replace('5013', '5014');

test('a small communicator is created from its SIM alone, and Back from its page skips the form', async () => {
  const page = await openPhone('tech@example.com', LIST);
  await addSystem(page, 'Boat', 'MicroSkyvane');
  await page.getByLabel('SIM Number').fill('89148000000000078901');
  await press(page, 'Get MEID/SIM Status');
  await page.getByText('SIM Status: Inactive').waitFor();
  // Both fields are filled from the SIM number without any typing: the serial number is its last
  // eight digits, 00078901, and the account number 38901 ends with its last four.
  await expect.poll(() => page.getByLabel('Serial Number').inputValue()).toBe('00078901');
  await expect.poll(() => page.getByLabel('Account Number').inputValue()).toBe('38901');
  await press(page, 'Save System');
  await titled(page, 'Boat');
  await press(page, 'Back');
  await titled(page, "O'Neil Systems");
});

test('a new system begins with the next free account number, which is no edit and replaces none', async () => {
  const page = await openPhone('tech@example.com', LIST);
  await press(page, 'New System');
  const account = page.getByLabel('Account Number');
  await expect.poll(() => account.inputValue()).toBe('7041');
  // The form closes without asking about changes, whereas the test of the unsaved changes below
  // has to press Discard. So the number that was filled in does not count as an edit.
  await press(page, 'Back');
  await titled(page, "O'Neil Systems");

  // The second form asks for a number again. With the answer held back, 77 is typed first, and the
  // late answer must not overwrite it.
  const answer = await hold(page, '/account_number/');
  await press(page, 'New System');
  await account.fill('77');
  await answer.release();
  expect(await account.inputValue()).toBe('77');
});

test('an error of the competitor program is shown at its field, and saving again adds no second system', async () => {
  const page = await openPhone('tech@example.com', LIST);
  await addSystem(page, 'Depot', 'SkyvaneV');
  await page.getByLabel('Account Number').fill('4711');
  await page.getByLabel('SIM Number').fill('89148000000000000002');
  await page.getByText('Competitor Upgrade Program').click();
  await pick(page, 'Competitor Brand', 'DSC');
  await page.getByLabel('Competitor Cell Identifier').fill('5035550199');
  await press(page, 'Save System');
  await page.getByText('The photo of the competitor product is missing').waitFor();
  await press(page, 'Photo of Competitor Product');
  await page.getByText('Take a System Photo').click();
  await press(page, 'Ok');
  await press(page, 'Save System');
  await page.getByText('Duplicate Competitor Cell Identifier', { exact: true }).waitFor();
  await page.getByLabel('Competitor Cell Identifier').fill('5035550777');
  // The button was "Save System" and is now "Save Changes": the system exists since an earlier
  // save, although its competitor data was refused. If this save created a system again, the list
  // at the end would show Depot twice.
  await press(page, 'Save Changes');
  await titled(page, 'Depot');
  await press(page, 'Back');
  await titled(page, "O'Neil Systems");
  await expect.poll(() => page.getByText('Depot', { exact: true }).count()).toBe(1);
});

test('changes that were not saved are gone when the system is opened again', async () => {
  const page = await openPhone('tech@example.com', GARAGE.replace('edit', 'summary'));
  await press(page, 'Edit');
  await page.getByLabel('System Name').fill('Workshop');
  await press(page, 'Back');
  await press(page, 'Discard');
  // The form is opened a second time within the same page, so a name kept in memory from the first
  // time would show up here as "Workshop".
  await press(page, 'Edit');
  await expect.poll(() => page.getByLabel('System Name').inputValue()).toBe("O'Neil Garage");
});

test('a list can be refreshed only if the form has no errors, and otherwise leads to the first one', async () => {
  const page = await openPhone('tech@example.com', GARAGE);
  await page.getByLabel('System Name').fill('');
  await page.getByText('Sensor Activity').click();
  await page.getByText('Enable Sensor Activity').click();
  await press(page, 'Refresh');
  await page.getByText('This field is required').waitFor();
  // The message alone would not show that the user is led to the field, so the focus is checked
  // too. It is polled because it may move after the message appears.
  await expect
    .poll(() => page.getByLabel('System Name').evaluate((field) => field === document.activeElement))
    .toBe(true);
});

test('who may not edit systems can see all their fields, and refresh lists from the panel', async () => {
  const time = new Date();
  // Goes on by at least one day and then past the weekend: `getDay() % 6` is 0 for Sunday (0) and
  // Saturday (6). From a Friday it steps over both days to Monday.
  do time.setDate(time.getDate() + 1);
  while (time.getDay() % 6 === 0);
  time.setHours(10, 0); // the role of this user has its hours on weekdays
  // The same moment goes to `flip` and to the clock of the page, and both before the sign-in, as
  // the hours of the role would otherwise be compared with the real time. This is why the page is
  // opened with `openPage` and signed in separately.
  await flip('clock', { now: time.getTime() });
  const page = await openPage('phone');
  await page.clock.install({ time });
  await signIn(page, 'print@example.com');
  await page.getByRole('button', { name: 'Menu' }).waitFor();
  // Replaces only the part after the #, so the page stays loaded and the user signed in.
  await page.goto(page.url().replace(/#.*/, `#${HOME}`));
  await page.getByLabel('System Name').waitFor();
  await expect.poll(() => page.getByLabel('System Name').isEditable()).toBe(false);
  await expect.poll(() => page.getByRole('button', { name: /^Save/ }).count()).toBe(0);
  await page.getByText('Sensor Activity').click();
  // Without the hold, the lists could arrive before the text about fetching them was ever seen.
  const refresh = await hold(page, 'refresh');
  await press(page, 'Refresh');
  await page.getByText('Fetching Sensors...').waitFor();
  await refresh.release();
  await page.getByText('002 - BACK DOOR').waitFor();
});
