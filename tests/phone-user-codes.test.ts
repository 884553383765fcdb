/*
 * Changes the user codes of a panel on the phone and compares what the screen announces with what
 * the panel holds. `heldBy` reads the panel's own memory, which can differ from the list on the
 * screen while a change is still waiting. The tests depend on the order of steps: a panel that
 * comes online late, a response that has to be listened for before the tap, and a request that is
 * held while the form is changed again.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { flip, hold, leaveAndReturn, openPhone, useBrowser } from './browser';

useBrowser();

const codesOf = (customer: number, id: number) =>
  `/dealer/741/customer/${customer}/controlsystem/${id}/programming/${id}/usercodes`;
/**
 * `hasText` also finds parts of a text, so "USER 2" fits "USER 20" as well. `first()` takes the
 * upper one, which is the lower number as long as the list is in order.
 */
const row = (page: Page, name: string) => page.locator('.q-virtual-scroll .q-item').filter({ hasText: name }).first();
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * Waits for the text to be in the page, not to be visible, so an announcement that is hidden or
 * covered counts too.
 */
const announced = (page: Page, text: string) => page.getByText(text).waitFor({ state: 'attached' });
const codeField = (page: Page) => page.getByRole('textbox', { name: 'User Code' });

/** A user code as the panel itself has stored it. */
async function heldBy(page: Page, panel: number, user: number) {
  const answer = await page.request.get(new URL(`/cloud/console/memory?panel=${panel}`, page.url()).href);
  const held = (await answer.json()) as { concept: string; number: string; fields: object }[];
  // The number is compared as a number, so "0002" fits 2. A code that the panel does not have
  // gives undefined, which no `toMatchObject` accepts.
  return held.find(({ concept, number }) => concept === 'user_codes' && Number(number) === user)?.fields;
}

test('a user renamed while the panel is offline keeps the code, even if it was revealed before', async () => {
  await flip('speed', { factor: 0 });
  const page = await openPhone('admin@example.com', codesOf(2001, 5005));
  await row(page, 'USER 2').click();
  await page.getByLabel('User Name').fill('NIGHT COOK');
  await press(page, 'Show the stored user code');
  // Revealing puts the real code into the field, so the save that follows handles a form with a
  // code that nobody has typed.
  await expect.poll(() => codeField(page).inputValue()).toBe('1002');
  await press(page, 'Save');
  await announced(page, 'User Code 0002 NIGHT COOK saved');

  // The save was confirmed, yet the panel still has the old name, because it is offline. The
  // change arrives only when the panel is switched to online in the next step.
  expect(await heldBy(page, 5005, 2)).toMatchObject({ name: 'USER 2' });
  await flip('panel', { id: 5005, state: 'online' });
  // The rename must take along the code and the PIN as they were. If the save had sent an empty or
  // masked code, 1002 or 9002 would be missing here.
  expect(await heldBy(page, 5005, 2)).toMatchObject({ name: 'NIGHT COOK', code: '1002', user_pin: '9002' });
  await leaveAndReturn(page);
  await row(page, 'NIGHT COOK').click();
  await page.getByRole('button', { name: 'Send', exact: true }).waitFor(); // no longer "Save"
});

test('a user who is managed in the end-user app can not be deleted, even if no user was opened before', async () => {
  const page = await openPhone('tech@example.com', codesOf(2001, 5001));
  // The key is pressed on the row itself, with no form opened first, so the refusal can not rest
  // on data that opening a user would have loaded.
  await row(page, 'USER 20').press('Delete');
  await page.getByText('managed through Hearthview and cannot be deleted').waitFor();
});

test('a new user is a master by default, and gets a login for the app once the panel has the code', async () => {
  await flip('speed', { factor: 0 });
  const page = await openPhone('tech@example.com', codesOf(2002, 5013));
  await press(page, 'New User Code');
  await page.getByLabel('User Name').fill('PLUMBER');
  await codeField(page).fill('4711');
  await page.getByText('Create App User').click();
  await page.getByLabel('Email').fill('plumber@home.example.com');
  await page.getByLabel('First Name').fill('Pete');
  await page.getByLabel('Last Name').fill('Pipe');
  // The waiting begins before the tap, as a response that came earlier would be missed. It is
  // awaited further below, after the panel has been checked.
  const made = page.waitForResponse((answer) => answer.url().includes('/v2/customers/2002/users'));
  await press(page, 'Send');
  await announced(page, 'User Code 0009 PLUMBER sent');
  // No level was chosen in the form, so the 9 is the default that the title speaks of.
  expect(await heldBy(page, 5013, 9)).toMatchObject({ name: 'PLUMBER', code: '4711', user_level: '9' });
  const { user } = (await (await made).json()) as { user: { user_permissions: object[] } };
  expect(user.user_permissions).toMatchObject([{ panel_id: 5013, arming_enabled: true }]);
});

test('a question that belongs to a save is not covered by it', async () => {
  await flip('speed', { factor: 0 });
  const page = await openPhone('tech@example.com', codesOf(2002, 5013));
  await row(page, 'PAT').press('Delete');
  await press(page, 'Delete');
  await row(page, 'PAT').waitFor({ state: 'detached' });
  await press(page, 'New User Code');
  await page.getByLabel('User Name').fill('PLUMBER');
  await codeField(page).fill('4711');
  // PAT had number 2 and is gone from the list, so the new user gets this number. That raises the
  // question, while the save is already under way.
  await press(page, 'Send');
  const question = page.getByRole('dialog', { name: 'Number Still in Use' });
  await question.getByText('will get PLUMBER').waitFor();
  await page.waitForTimeout(300); // by then the save covers the screen
  // Playwright clicks a button only if nothing covers it, and otherwise waits until the time is
  // up. So this click is the proof that the question lies above the save.
  await question.getByRole('button', { name: 'Send' }).click();
  await announced(page, 'User Code 0002 PLUMBER sent');
});

test('a name that is changed again while the user code is being sent can be sent next', async () => {
  const page = await openPhone('tech@example.com', codesOf(2002, 5013));
  await row(page, 'PAT').click();
  const name = page.getByLabel('User Name');
  await name.fill('PATTY');
  const send = await hold(page, '5013/user_codes', 'PUT');
  await press(page, 'Send');
  await press(page, 'Close'); // ends the waiting, not the work
  await name.fill('PATRICIA');
  await send.release();
  await announced(page, 'User Code 0002 PATTY sent');
  // The first save ends with PATTY while the field says PATRICIA. The form must neither take over
  // the saved name nor regard itself as unchanged, or there would be nothing to send.
  await press(page, 'Send');
  await expect.poll(() => heldBy(page, 5013, 2)).toMatchObject({ name: 'PATRICIA', code: '1002' });
});
