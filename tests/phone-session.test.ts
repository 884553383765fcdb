/*
 * Checks how a session of the phone app starts, ends and comes back, by password, PIN or stored
 * sign-in, and what a role may see and when. Tests that are about signing in begin with openPage
 * and signIn, while openPhone yields a page that is past that step. The running session lives in
 * sessionStorage and is lost in a restart; what must outlive one, such as the count of wrong PINs,
 * is in localStorage. The device is steered through the page's global simulator, and the cloud
 * through flip, before the step that is to meet the change.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { Simulator } from '../src/common/device/simulator';
import {
  endSession,
  flip,
  hold,
  meetOutage,
  openPage,
  openPhone,
  signIn,
  slowDown,
  takeTroubles,
  useBrowser,
} from './browser';

useBrowser();

const atHome = (page: Page) => page.getByRole('heading', { name: 'Dealer Home', level: 1 }).waitFor();
/**
 * The function runs in the browser and sees no variables of the test, so the change is passed as
 * an argument. void keeps the simulator itself from being sent back as a result.
 */
const steer = (page: Page, change: Partial<Simulator>) =>
  page.evaluate((fields) => void Object.assign((globalThis as { simulator?: object }).simulator!, fields), change);
/**
 * This is the back button of the device, which the app answers itself, unlike page.goBack, which
 * steps through the browser's history.
 */
const pressBack = (page: Page) => page.evaluate(() => (globalThis as { simulator?: Simulator }).simulator!.back());
async function choose(page: Page, item: string): Promise<void> {
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByText(item, { exact: true }).click();
}
/**
 * Clicks are awaited one by one to keep the digits in order. There is no key to confirm: the sixth
 * digit submits the PIN.
 */
async function typePin(page: Page, digits: string): Promise<void> {
  for (const digit of digits) await page.getByRole('button', { name: digit, exact: true }).click();
}
/**
 * Leaves the page in My Settings. The switch turns on once the PIN is stored, so waiting for it
 * keeps a restart that follows from coming too early.
 */
const setPin = async (page: Page, digits: string) => {
  await choose(page, 'My Settings');
  await page.getByRole('switch', { name: 'PIN' }).click();
  await typePin(page, digits);
  await expect.poll(() => page.getByRole('switch', { name: 'PIN' }).getAttribute('aria-checked')).toBe('true');
};
/** Closes the app and starts it again: the session is gone, but the stored sign-in stays. */
async function restart(page: Page): Promise<void> {
  await page.evaluate(() => sessionStorage.clear());
  // Changing the part after the # does not load the page, so the reload below is what really
  // starts the app again, here at the login.
  await page.goto(page.url().replace(/#.*/, '#/login'));
  await page.reload();
}

test('users who may not use the phone are told why, and no session stays behind', async () => {
  const page = await openPage('phone');
  for (const [email, words] of [
    ['sales@example.com', 'Invalid user role.'],
    ['una@home.example.com', 'Invalid user type.'],
    ['office@example.com', 'Invalid Role'],
  ]) {
    await signIn(page, email);
    // The three users share one page, and the alert of the one before may still stand there, so
    // the text is polled until it changes.
    await expect.poll(() => page.getByRole('alert').textContent()).toBe(words);
  }
  // Asks for an inner screen directly: a session left over from a refused user would open it
  // instead of the login.
  await page.goto(page.url().replace(/#.*/, '#/dealer/741/settings'));
  await page.getByRole('button', { name: 'Log in' }).waitFor();
});

test('a reload comes back to the same screen, also when the cloud was away for a moment', async () => {
  const page = await openPhone('tech@example.com', '/dealer/741/about');
  await page.getByText('Build Information').or(page.getByText('Build Version')).first().waitFor();
  // The failure is set while the app is running, so the first to meet it is the reload.
  await flip('calls', { path: '/v2/about_me', status: 503 });
  await page.reload();
  await page.getByRole('button', { name: 'Try Again' }).click();
  await page.getByText('Build Version').waitFor();
  takeTroubles();
});

test('a PIN signs its owner in again, but never opens the session of the next user', async () => {
  const page = await openPhone('tech@example.com');
  await setPin(page, '123456');
  await restart(page);
  const passcode = page.getByRole('heading', { name: 'Enter Passcode' });
  await passcode.waitFor();
  // Back leads from the passcode to the login screen, and the PIN button there must lead to the
  // passcode again.
  await pressBack(page);
  await page.getByRole('button', { name: 'PIN' }).click();
  await passcode.waitFor();
  await typePin(page, '111111');
  await page.getByText('Incorrect PIN, please try again').waitFor();
  // The simulated device and the browser's network are separate, so both are switched off here and
  // both on again below.
  await steer(page, { isOnline: false });
  await page.context().setOffline(true);
  // The right PIN without a connection ends in an error, not in a session, and the same PIN has to
  // work once the signal is back.
  await typePin(page, '123456');
  await page.getByText('Connection Error').waitFor();
  await page.context().setOffline(false);
  await steer(page, { isOnline: true });
  await typePin(page, '123456');
  await atHome(page);

  await choose(page, 'Log Out');
  await signIn(page, 'operator@example.com');
  await atHome(page);
  await restart(page);
  // The login screen must be drawn first; before that, a count of zero PIN buttons would say
  // nothing.
  await page.getByRole('button', { name: 'Log in' }).waitFor();
  await expect.poll(() => page.getByRole('button', { name: 'PIN' }).count()).toBe(0);
});

test('who closes the app while a code is being sent reads after the next start that it may not have arrived', async () => {
  const place = '/dealer/741/customer/2002/controlsystem/5013/programming/5013/usercodes';
  const page = await openPhone('tech@example.com', place);
  await page.getByText('CLEANER').click();
  await page.getByRole('dialog').getByLabel('User Code', { exact: true }).fill('1999');
  await slowDown();
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  // The restart has to come after this text, which shows that the code is on its way but not yet
  // confirmed.
  await page.getByText('Saving User Code...').waitFor();
  await restart(page);
  await flip('speed', { factor: 0 });
  await signIn(page);
  await page.getByText("User Code 0003 CLEANER of O'Neil Home May Not Have Been Saved").waitFor();
});

test('a switch or a PIN that the phone can not store does not look stored', async () => {
  const page = await openPhone('tech@example.com');
  await page.evaluate(() => {
    const { setItem } = Storage.prototype;
    // Lasts until the page is loaded again. One key fails and the others reach the original. It is
    // a function and not an arrow because this must stay the storage it was called on, local or
    // session.
    Storage.prototype.setItem = function set(name: string, value: string) {
      if (name === 'simulator:row') throw new Error('The storage is locked');
      setItem.call(this, name, value);
    };
  });
  await choose(page, 'My Settings');
  const keep = page.getByRole('switch', { name: 'Keep Me Signed In' });
  await keep.click();
  await page.getByText('This Could Not Be Stored').waitFor();
  // The click has turned the switch on, so it must go back to off once storing has failed.
  await expect.poll(() => keep.getAttribute('aria-checked')).toBe('false');
  await page.getByRole('switch', { name: 'PIN' }).click();
  await typePin(page, '123456');
  await page.getByText('The PIN could not be stored').waitFor();
  // Zero digits show that the entry was emptied for another try. 'attached' asks for the text to
  // be in the page, not for it to be visible.
  await page.getByText('0 of 6 digits').waitFor({ state: 'attached' });
  takeTroubles();
});

test('a user whose email address is changed by the office keeps the PIN until they log out', async () => {
  const page = await openPhone('tech@example.com');
  await setPin(page, '123456');
  await page.getByRole('switch', { name: 'Keep Me Signed In' }).click();
  // The whole function is sent to the browser, so it has to bring its own helper for the calls.
  // They run beside the user's session, as the office would make them.
  await page.evaluate(async () => {
    const send = async (method: string, path: string, body: object) =>
      (await fetch(`/cloud/apiUrl/v2/${path}`, { method, body: JSON.stringify(body) })).json();
    const [{ user }] = await send('POST', 'authenticate', {
      user: { email: 'admin@example.com', password: 'demo-pass-1' },
    });
    await send('PUT', `users/41003?auth_token=${user.authentication_token}`, { user: { email: 'tess@example.com' } });
  });
  // The first start meets the changed address with a PIN that was set under the old one; the
  // second shows that the PIN still works after that sign-in.
  for (let start = 0; start < 2; start++) {
    await restart(page);
    await typePin(page, '123456');
    await atHome(page);
  }
  // Logging out has to remove the PIN under the new address as well, so the next start offers the
  // password alone.
  await choose(page, 'Log Out');
  await restart(page);
  await page.getByRole('button', { name: 'Log in' }).waitFor();
  await expect.poll(() => page.getByRole('button', { name: 'PIN' }).count()).toBe(0);
});

test('a colleague who signs in and out changes neither the owner’s PIN nor the count of wrong ones', async () => {
  const page = await openPhone('tech@example.com');
  await setPin(page, '123456');
  await pressBack(page);
  await atHome(page);
  await restart(page);
  await typePin(page, '111111');
  await page.getByText('Incorrect PIN, please try again').waitFor();
  // Back from the passcode to the login, where the colleague can use a password without touching
  // the owner's PIN.
  await pressBack(page);
  await signIn(page, 'operator@example.com');
  await atHome(page);
  await choose(page, 'Log Out');
  await page.getByRole('button', { name: 'PIN' }).click();
  // The colleague's sign-in must neither reset the count to 0 nor raise it. Storage holds strings,
  // hence '1'.
  expect(await page.evaluate(() => localStorage.getItem('misses'))).toBe('1');
  await typePin(page, '123456');
  await atHome(page);
});

test('after ten wrong PINs only the password is accepted, also after a restart', async () => {
  const page = await openPhone('tech@example.com');
  await setPin(page, '123456');
  await restart(page);
  // Nine misses here and one after the restart make ten. If the count began anew with each start,
  // the last would be the first miss and nothing would be locked.
  for (let miss = 0; miss < 9; miss++) await typePin(page, '111111');
  await restart(page);
  await typePin(page, '111111');
  await page.getByText('PIN Locked').waitFor();
  await restart(page);
  await page.getByRole('button', { name: 'Log in' }).waitFor();
  await expect.poll(() => page.getByRole('button', { name: 'PIN' }).count()).toBe(0);
  await signIn(page);
  await atHome(page);
});

// Holds the sign-in at three different calls, one per run, so that the late answer arrives at
// different stages of it.
test.each(['/v2/authenticate', '/v2/about_me', '/v2/dealers/741'])(
  'an abandoned sign-in does not replace the next one (slow %s)',
  async (path) => {
    const page = await openPage('phone');
    // Catches the first user's call alone: the second user gets home while this one is still
    // waiting.
    const late = await hold(page, path);
    await signIn(page, 'tech@example.com');
    await late.begun;
    // Going to the forgotten password and back abandons the sign-in under way, and leaves an empty
    // login for the next user.
    await page.getByRole('button', { name: 'Forgot password?' }).click();
    await page.getByRole('button', { name: 'Cancel' }).click();
    await signIn(page, 'operator@example.com');
    await atHome(page);
    await late.release();
    await choose(page, 'My Settings');
    // The reload starts from what is stored, so a late answer that had replaced the session would
    // show up in the address read below.
    await page.reload();
    expect(await page.evaluate(() => sessionStorage.getItem('email'))).toBe('operator@example.com');
  },
);

test('only users who ask for it are kept signed in, and that survives a colleague who uses the phone', async () => {
  const page = await openPage('phone');
  await page.getByRole('switch', { name: 'Keep Me Signed In' }).click();
  await signIn(page, 'tech@example.com');
  await atHome(page);
  await restart(page);
  // Home without a password or a PIN: the stored sign-in was enough.
  await atHome(page);

  // Makes the stored sign-in worthless, so the next start has to ask for the password.
  await flip('session', { email: 'tech@example.com', action: 'revoke' });
  await restart(page);
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  await signIn(page, 'operator@example.com');
  await atHome(page);
  await restart(page);
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  // The switch is not touched again. That the next restart leads straight home shows that this
  // user's choice outlived the colleague's session.
  await signIn(page, 'tech@example.com');
  await atHome(page);
  await restart(page);
  await atHome(page);
});

test('if the password was changed elsewhere, the PIN is refused and the password is asked for', async () => {
  const page = await openPhone('tech@example.com');
  await setPin(page, '123456');
  // Revoked before the restart, so the PIN itself is right and it is the cloud that refuses the
  // sign-in behind it.
  await flip('session', { email: 'tech@example.com', action: 'revoke' });
  await restart(page);
  await typePin(page, '123456');
  await page.getByText('Password has changed!').waitFor();
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  await signIn(page);
  await atHome(page);
});

test('the back button closes the menu, then asks before it leaves the app', async () => {
  const page = await openPhone('tech@example.com');
  await page.getByRole('button', { name: 'Menu' }).click();
  const logOut = page.getByText('Log Out');
  // A trial click makes Playwright's checks without clicking: it waits until the item is visible,
  // still and not covered, so the menu is fully open before back is pressed.
  await logOut.click({ trial: true });
  await pressBack(page);
  await logOut.waitFor({ state: 'hidden' });
  await pressBack(page);
  const question = page.getByText('Are you sure you want to exit Fieldkit?');
  await question.waitFor();
  // A third press answers the question with no: it closes, and the app stays at home.
  await pressBack(page);
  await question.waitFor({ state: 'detached' });
  await atHome(page);
});

test('an outage leads to its message, and home when it is over', async () => {
  const page = await openPhone('tech@example.com');
  await meetOutage(page, 'Fieldkit', ['/dealer/741/settings', '/dealer/741/about']);
  // The outage has to be over before the reload, which then ends at home and not at the screen
  // where the outage was met.
  await flip('outage', { on: false });
  await page.clock.install();
  await page.reload();
  await atHome(page);
});

test('if the session ends while a zone is sent, the next sign-in opens it again, with its text', async () => {
  const zones = '/dealer/741/customer/2002/controlsystem/5013/programming/5013/sensors';
  const page = await openPhone('tech@example.com', zones);
  await page.getByText('Kitchen Door').or(page.getByText('KITCHEN DOOR')).first().click();
  await page.getByLabel('Name').fill('SUN PORCH');
  const send = await hold(page, '/zone_informations', 'PUT');
  await page.getByRole('button', { name: 'Send' }).click();
  // The session is revoked while the save is on its way, so the refusal hits that call and not
  // some later step of the user.
  await send.begun;
  await flip('session', { email: 'tech@example.com', action: 'revoke' });
  await send.release();
  await page.getByText('Your session has ended.').waitFor();
  await signIn(page);
  await expect.poll(() => page.getByLabel('Name').inputValue()).toBe('SUN PORCH');
});

// The first value fills %s in the title, and the callback skips it as _. The others are the route,
// the text that opens the dialog and the field to fill.
test.each([
  ['a video server', '2009/controlsystem/5023/programming/5023/video', 'Blackjack Enabled', 'Network Address'],
  ['an app user of the wizard', '2002/appuser/new', 'una@home.example.com', 'First Name'],
])('after a new sign-in the dialog of %s opens again, with what was typed', async (_, place, opener, field) => {
  const page = await openPhone('tech@example.com', `/dealer/741/customer/${place}`);
  await page.getByText(opener).click();
  // A locator looks its element up at each use, so the same one finds the field in the new dialog
  // after the sign-in.
  const typed = page.getByRole('dialog').getByLabel(field);
  await typed.fill('203.0.113.77');
  await endSession('tech@example.com', page.getByRole('dialog').getByRole('button', { name: 'Save' }));
  await page.getByText('Your session has ended.').waitFor();
  await signIn(page);
  await expect.poll(() => typed.inputValue()).toBe('203.0.113.77');
});

test('if the session ends after ticks alone were changed, the wizard opens that app user again', async () => {
  const page = await openPhone('tech@example.com', '/dealer/741/customer/2001/appuser/new');
  await page.getByText('Lodge Desk').click();
  await page.getByText('System Access').click();
  await page.getByRole('switch', { name: 'Pool' }).click();
  await page.getByRole('button', { name: 'Done' }).click();
  await endSession('tech@example.com', page.getByRole('button', { name: 'Save' }));
  await page.getByText('Your session has ended.').waitFor();
  await signIn(page);
  // Nothing was typed here, so the count is the proof: if the change to the one switch were lost,
  // the button would not show 11 of 12.
  await page.getByRole('button', { name: 'System Access 11 of 12 systems' }).waitFor();
});

test('if the session ends behind the dialog of a camera, its text comes back, and can be cancelled', async () => {
  const recorder = '2008/controlsystem/5022/programming/5022/videonvr/2008/control_systems/5022/nvr/21007/edit';
  const page = await openPhone('tech@example.com', `/dealer/741/customer/${recorder}`);
  await page.getByRole('button', { name: 'More' }).click();
  await page.getByText('Refresh', { exact: true }).click();
  await page.getByRole('button', { name: 'Close' }).click();
  const camera = page.getByRole('button', { name: 'Desk' });
  await camera.click();
  const name = page.getByLabel('Camera Name');
  await name.fill('Front Desk');
  // Nothing is pressed after this, so the end of the session is noticed by a call that the page
  // makes by itself while the dialog is open.
  await flip('session', { email: 'tech@example.com', action: 'revoke' });
  await page.getByText('Your session has ended.').waitFor();
  await signIn(page);
  await expect.poll(() => name.inputValue()).toBe('Front Desk');
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  await camera.click();
  // After Cancel the camera shows its stored name again: the restored text is offered once and
  // must not stick to the dialog.
  await expect.poll(() => name.inputValue()).toBe('Desk');
});

test('who stops waiting for the first screen after a reload gets to the home screen', async () => {
  const page = await openPhone('tech@example.com', '/dealer/741/customer/2002/edit');
  await page.getByLabel('Name').waitFor();
  const customer = await hold(page, '/v2/customers/2002');
  // 'commit' returns as soon as the new page begins to arrive, so the test goes on while the app
  // is still waiting for the customer.
  await page.reload({ waitUntil: 'commit' });
  await page.getByRole('button', { name: 'Close' }).click();
  await atHome(page);
  await customer.release();
  // The same check as before the release, because the late customer must not replace the home
  // screen.
  await atHome(page);
});

test('outside the hours of a role every screen says so, and typed text can be sent afterwards', async () => {
  const page = await openPage('phone');
  await page.clock.install();
  // From tomorrow on, and only forwards: Vue ignores clicks on what it has drawn at a later time.
  const turnTo = async (hour: number) => {
    // Hours count from today's midnight, and setHours carries what exceeds a day: turnTo(16) is
    // 16:30 tomorrow, turnTo(24) is 0:30 the day after, and turnTo(24 + 17) is 17:30 on that same
    // day.
    const time = new Date().setHours(24 + hour, 30);
    await flip('clock', { now: time });
    // Claimed again after the cloud's clock has moved, so that a claim which ran out in the jump
    // is not the reason for a refusal.
    await flip('claim', { id: 5013, email: 'van+3@example.com' });
    await page.clock.setSystemTime(time);
  };
  await turnTo(16);
  // With an end at 17:00, the 16:30 set above lies inside the working hours and the 17:30 of the
  // next turn outside.
  await flip('role', { id: 1101, end: '17:00' });
  await signIn(page, 'van+3@example.com');
  await atHome(page);
  await page.goto(page.url().replace(/#.*/, '#/dealer/741/customer/2002/controlsystem/5013/programming/5013/sensors'));
  await page.getByText('KITCHEN DOOR').click();
  const zone = page.getByRole('dialog');
  await zone.getByLabel('Name').fill('BACK DOOR');

  await turnTo(17);
  await zone.getByText('Your role works from 12:00 AM to 5:00 PM').waitFor();
  await zone.getByRole('button', { name: 'Send' }).click();
  await page.getByText('Error Saving Zone. - Outside Your Working Hours').waitFor();
  // Measured beforehand, because the click further down goes to bare coordinates and no longer to
  // a locator.
  const back = (await zone.getByRole('button', { name: 'Back' }).boundingBox())!;
  // Closes the messages by clicks from within the page, which do not wait for anything to be still
  // or uncovered.
  await page
    .locator('.q-notification button')
    .evaluateAll((all) => all.forEach((close) => (close as HTMLElement).click()));
  // A thumb rests on the button, and doesn't wait until the message has gone.
  const [x, y] = [back.x + back.width / 2, back.y + back.height / 2];
  // Tells which button is topmost at that point. While a closing message still covers it, the
  // answer is another button or none.
  const isReached = () =>
    page.evaluate((at) => document.elementFromPoint(...at)?.closest('button')?.ariaLabel, [x, y] as const);
  await expect.poll(isReached).toBe('Back');
  // A mouse click at coordinates has none of the locator's waiting. The button is held down for
  // 200 ms, as by a thumb.
  await page.mouse.click(x, y, { delay: 200 });
  await page.getByRole('button', { name: 'Keep Editing' }).click();

  // At 0:30 the role works again, since its hours begin at midnight, and the text refused before
  // can be sent from the same dialog.
  await turnTo(24);
  await zone.getByText('Your role works').waitFor({ state: 'detached' });
  await zone.getByRole('button', { name: 'Send' }).click();
  await zone.waitFor({ state: 'detached' });
  await page.getByText('Zone 002 BACK DOOR sent').waitFor();

  await turnTo(24 + 17);
  await page.reload();
  // Outside the hours the reload still reaches home, which then shows the message.
  await atHome(page);
  await page.getByText('Outside Your Working Hours').waitFor();
});

test('what a role does not allow is not offered', async () => {
  const page = await openPage('phone');
  /** Takes rights from the technician's role, as the office would. */
  const forbid = (...keys: string[]) =>
    page.evaluate(async (forbidden) => {
      const send = async (method: string, path: string, body?: object) =>
        (await fetch(`/cloud/${path}`, { method, body: JSON.stringify(body) })).json();
      const user = { email: 'admin@example.com', password: 'demo-pass-1' };
      const [ada] = await send('POST', 'apiUrl/v2/authenticate', { user });
      const path = `dealerApiUrl/api/v1/dealers/741/roles/1101?auth_token=${ada.user.authentication_token}`;
      const role = await send('GET', path);
      // The role was read whole and is sent back whole; apart from the fields set here it keeps
      // its values, so rights taken earlier stay taken.
      for (const key of forbidden) role.user_auth_permissions[key] = false;
      await send('PUT', path, { ...role, limit_entity: false });
    }, keys);
  // Taken before the sign-in, so the session begins with the reduced role.
  await forbid('user_codes_edit');
  await signIn(page, 'van+3@example.com');
  await atHome(page);
  await page.getByRole('button', { name: 'Find Nearest Customer' }).waitFor();
  await page.goto(
    page.url().replace(/#.*/, '#/dealer/741/customer/2002/controlsystem/5013/programming/5013/usercodes'),
  );
  await page.getByText('CLEANER').waitFor();
  // Counts at once, so the code has to be on the screen before; otherwise zero would also fit a
  // list that is not drawn yet.
  expect(await page.getByText(/delete/i).count()).toBe(0);

  await page.goto(page.url().replace(/#.*/, '#/dealer/741/home'));
  await atHome(page);
  // This right is taken while the user is signed in, and the reload makes the app read the role
  // again.
  await forbid('customers_view');
  await page.reload();
  await page.getByText('Add a Customer').waitFor();
  // Compares the whole list, so one more button left on the home page would fail the test.
  expect(await page.locator('.q-page').getByRole('button').allInnerTexts()).toEqual(['Add a Customer']);
});

test('who exits while something is being saved is asked first, and exits when it has arrived', async () => {
  const page = await openPhone('tech@example.com', '/dealer/741/customer/2002/edit');
  await page.getByLabel('City').fill('Troy');
  const save = await hold(page, '/v2/customers/2002', 'PUT');
  await page.getByRole('button', { name: 'Save' }).click();
  await save.begun;
  // Changes the route as a link would, without loading the page, so the save under way goes on and
  // the form asks before it is left.
  await page.evaluate(() => void (location.hash = '#/dealer/741/home'));
  await page.getByRole('button', { name: 'Leave' }).click();
  await atHome(page);
  await page.getByRole('dialog').waitFor({ state: 'detached' }); // the button would close it
  await pressBack(page);
  await page.getByText('Something is still being sent').waitFor();
  // Released while the question is open, so the exit that follows no longer has a save to wait
  // for.
  await save.release();
  await page.getByRole('button', { name: 'Exit' }).click();
  // The simulator records in sent what the app asks of the device; 'exit' in it shows that the app
  // was really left.
  const sent = () => page.evaluate(() => (globalThis as { simulator?: Simulator }).simulator!.sent);
  await expect.poll(sent).toContain('exit');
});
