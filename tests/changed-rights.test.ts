/*
 * Changes the role or the rights of a signed-in user from outside, and checks how the open front
 * end follows. A test enters as a user, lets office() change something in the cloud with a second
 * login, and moves the clock of the page on by six minutes so that the program's timers fall due.
 * The order matters: a change has to be complete before the clock moves, and the effect has to be
 * seen before the next step. Text that was typed earlier is the thing most tests look for
 * afterwards.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { flip, hold, openPage, signIn, signInSite, useBrowser } from './browser';

useBrowser();

/** What the office can change while the program is open. */
async function office(page: Page) {
  // Requests go out through Playwright and not through the program, so the page learns nothing of
  // them by itself. The path is resolved against the address of the page, and the answer has to be
  // JSON, or the call fails.
  const call = async (method: string, path: string, data?: object) =>
    (await page.request.fetch(new URL(`/cloud/${path}`, page.url()).href, { method, data })).json();
  const login = { email: 'kvr.admin@example.org', password: 'demo-pass-1' };
  const [{ user }] = await call('POST', 'apiUrl/v2/authenticate', { user: login });
  // The token brings its own "?", so it has to follow directly on a path that has no query yet.
  const token = `?auth_token=${user.authentication_token}`;
  const role = (id: number) => `dealerApiUrl/api/v1/dealers/741/roles/${id}`;
  return {
    setRole: (person: number, name: string) =>
      call('PUT', `apiUrl/v2/users/${person}${token}`, { user: { role: name } }),
    give: (id: number, person: number) =>
      call('PUT', `${role(id)}/add/users${token}`, [{ user: { id: person } }] as object),
    // Reads the whole role, lays the given rights over it and sends everything back. Rights that
    // are not named keep their values: { personnel_edit: false } leaves personnel_view as it was
    // read.
    async permit(id: number, rights: Record<string, boolean>): Promise<void> {
      const known = await call('GET', role(id) + token);
      Object.assign(known.user_auth_permissions, rights);
      await call('PUT', role(id) + token, known);
    },
  };
}

/** Opens a front end whose clock can be moved on. */
async function enter(frontEnd: 'site' | 'phone', email: string, hash: string): Promise<Page> {
  const page = await openPage(frontEnd);
  // Installed before the sign-in, so that the timers which the program starts from then on obey
  // fastForward.
  await page.clock.install();
  await (frontEnd === 'site' ? signInSite : signIn)(page, email);
  // The sign-in is over when the password field has gone. Moving to another address earlier could
  // disturb it.
  await page.getByLabel('Password').first().waitFor({ state: 'detached' });
  await move(page, hash);
  return page;
}
/**
 * Replaces all from the "#" on. As the rest of the address stays the same, the browser does not
 * load the program again, and what it holds in memory survives. An address without "#" would stay
 * unchanged.
 */
const move = (page: Page, hash: string) => page.goto(page.url().replace(/#.*/, `#${hash}`));
/**
 * Jumps 6 × 60,000 = 360,000 ms ahead without waiting. A timer that falls due several times in
 * this span fires once.
 */
const someMinutesLater = (page: Page) => page.clock.fastForward(6 * 60_000);

test('a page that the user may not open any more is left, and its text returns with the right', async () => {
  const address = '/app/dealers/741/personnel/custom-roles/new';
  const page = await enter('site', 'office@example.com', address);
  await page.getByLabel('Name').fill('Night Shift');
  const { permit } = await office(page);
  await permit(1103, { personnel_view: false, personnel_edit: false });
  await someMinutesLater(page);
  await page.getByText('You may not open "Add New Custom Role" any more').waitFor();
  await page.getByRole('heading', { name: 'Customers' }).waitFor();
  const menu = page.getByRole('navigation').getByRole('button', { name: 'Personnel' });
  // count() does not wait, so this stands after the heading of the page to which the user was led.
  expect(await menu.count()).toBe(0);

  await permit(1103, { personnel_view: true, personnel_edit: true });
  await someMinutesLater(page);
  // The menu entry coming back shows that the program knows the new rights. Opening the address
  // before that would be refused again.
  await menu.waitFor();
  await move(page, address);
  await expect.poll(() => page.getByLabel('Name').inputValue()).toBe('Night Shift');
});

test('text of a page on which the user may only look now returns with the right to edit', async () => {
  const address = '/app/dealers/741/personnel/41003/edit';
  const page = await enter('site', 'office@example.com', address);
  const name = page.getByLabel('First Name');
  await name.fill('Tessa');
  const { permit } = await office(page);
  await permit(1103, { personnel_edit: false });
  await someMinutesLater(page);
  await page.getByText('What You Typed Is Kept').waitFor();
  // The locked field shows the stored name "Tess", not the typed "Tessa". The typed text is kept
  // apart, and comes back below once the right to edit does.
  expect([await name.isEditable(), await name.inputValue()]).toEqual([false, 'Tess']);
  await move(page, '/app/dealers/741/dashboard');
  await page.getByRole('heading', { name: 'Customers' }).waitFor();

  await permit(1103, { personnel_edit: true });
  await someMinutesLater(page);
  await move(page, address);
  await expect.poll(() => name.inputValue()).toBe('Tessa');
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Saved Personnel').waitFor();
});

test('who goes elsewhere while a page opens anew gets there unasked, and finds the text later', async () => {
  const page = await enter('site', 'office@example.com', '/app/dealers/741/customers/2002');
  const address = '/app/customers/2002/users/41201/edit';
  await move(page, address);
  const name = page.getByLabel('First Name');
  await name.fill('Tessa');
  const { permit } = await office(page);
  await permit(1103, { arming: false });
  // The hold has to be in place before the clock moves, so that the reading of the customer gets
  // stuck while the page opens anew. The user goes back in this gap, and the answer is let through
  // after the page has been left.
  const reload = await hold(page, 'customers/2002');
  await someMinutesLater(page);
  await reload.begun;
  await page.goBack();
  // The field disappears without an answer to any question, which is what "unasked" in the title
  // means.
  await name.waitFor({ state: 'detached' });
  await page.getByText('What You Typed Is Kept').waitFor();
  await reload.release();
  await move(page, address);
  await expect.poll(() => name.inputValue()).toBe('Tessa');
});

test('who is no video verifier any more does not go on waiting for alarms', async () => {
  const page = await enter('site', 'verify@example.com', '/page/vvhold');
  await page.getByRole('button', { name: 'Sign Out' }).waitFor();
  const { setRole } = await office(page);
  await setRole(41011, 'operator');
  await someMinutesLater(page);
  await page.getByRole('heading', { name: 'Customers' }).waitFor();
});

test('a page that stays allowed keeps its text, and offers what the new role allows', async () => {
  const page = await enter('site', 'admin@example.com', '/app/customers/2002/control_systems/5013');
  await page.getByRole('button', { name: 'Perimeter' }).waitFor();
  await page.getByRole('button', { name: 'Service Request' }).click();
  const notes = page.getByRole('dialog').getByLabel('Notes');
  await notes.fill('Bring a ladder');
  const { permit, give } = await office(page);
  // The role loses its right before the person gets it, so that the program can not meet the role
  // half changed.
  await permit(1106, { arming: false });
  await give(1106, 41001);
  await someMinutesLater(page);
  // With the "Perimeter" button gone the new role is known to be in force. Checking the notes
  // earlier would prove nothing about the change.
  await page.getByRole('button', { name: 'Perimeter' }).waitFor({ state: 'detached' });
  await expect.poll(() => notes.inputValue()).toBe('Bring a ladder');
});

test('a technician whose new role wants claims is asked for one, also while a system is open', async () => {
  const page = await enter('phone', 'tech@example.com', '/dealer/741/customer/2002/controlsystem/5013/summary');
  await page.getByRole('button', { name: 'Edit' }).waitFor();
  const { give } = await office(page);
  await give(1101, 41003);
  // The new role and the state of the claim are both set before the clock moves, so one check by
  // the program finds them together. Declining the claim then has to lead away from the open
  // system.
  await flip('claim', { id: 5013, email: 'print@example.com' });
  await someMinutesLater(page);
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  await page.getByRole('heading', { name: 'Dealer Home' }).waitFor();
});

test('who may not use the app any more is led to the sign-in', async () => {
  const page = await enter('phone', 'tech@example.com', '/dealer/741/home');
  await page.getByRole('heading', { name: 'Dealer Home' }).waitFor();
  const { setRole } = await office(page);
  await setRole(41003, 'accountant');
  await someMinutesLater(page);
  await page.getByText('You may not work here any more').waitFor();
  await page.getByRole('button', { name: 'Log in' }).waitFor();
});
