/*
 * Signs in through the real forms of both front ends and covers what can go wrong: a refusal, no
 * connection, a second user signing in while the first is still waiting, and a session that the
 * cloud ends. Each case goes on until someone is signed in, so a form that shows the right message
 * but is then stuck fails too.
 */
import { expect, test } from 'vitest';
import { flip, hold, openPage, openPhone, openSite, useBrowser } from './browser';

useBrowser();

const FRONT_ENDS = [
  ['phone', 'tech@example.com', 'Dealer Home'],
  ['site', 'admin@example.com', 'Customers'],
] as const;

test.each(FRONT_ENDS)(
  '%s: a refusal is shown in the form without moving the button, and then %s can sign in',
  async (frontEnd, email, first) => {
    const page = await openPage(frontEnd);
    const logIn = page.getByRole('button', { name: /^(Log in|Sign In)$/ });
    const password = page.getByLabel('Password', { exact: false }).first();
    // Measured before any message is shown. The later comparisons are exact, so a message that
    // pushes the button down even slightly fails the test.
    const place = await logIn.boundingBox();
    await logIn.click();
    await expect.poll(() => password.getAttribute('aria-invalid')).toBe('true');
    expect(await logIn.boundingBox()).toEqual(place);

    await page.getByLabel('Email').fill(email);
    await password.fill('demo-pass-2');
    await password.press('Enter');
    await expect.poll(() => page.getByRole('alert').textContent()).toMatch(/invalid email or password\./i);
    expect(await logIn.boundingBox()).toEqual(place);
    // The refused password stays in the field, so that the user can show it and correct it.
    await expect.poll(() => password.inputValue()).toBe('demo-pass-2');

    await page.getByRole('button', { name: 'Show password' }).click();
    await expect.poll(() => password.getAttribute('type')).toBe('text');
    await password.fill('demo-pass-1');
    await logIn.click();
    await page.getByRole('heading', { name: first }).first().waitFor();
  },
);

test('without an answer the form says so, and works when the cloud is back', async () => {
  const page = await openPage('phone');
  await page.getByLabel('Email').fill('tech@example.com');
  await page.getByLabel('Password*').fill('demo-pass-1');
  // The page is already loaded and filled in, so only the sign-in itself meets the lost
  // connection.
  await page.context().setOffline(true);
  await page.getByRole('button', { name: 'Log in' }).click();
  await expect.poll(() => page.getByRole('alert').textContent()).toBe('Connection Error');
  await page.context().setOffline(false);
  await page.getByRole('button', { name: 'Log in' }).click();
  await page.getByRole('heading', { name: 'Dealer Home', level: 1 }).waitFor();
});

test.each([
  ['site', '/authenticate', 'admin@example.com', 'operator@example.com'],
  ['phone', '/authenticate', 'tech@example.com', 'admin@example.com'],
  ['phone', '/roles/users/', 'tech@example.com', 'admin@example.com'],
] as const)(
  '%s: while %s is slow, signing in as another user replaces the first',
  async (frontEnd, path, one, other) => {
    const page = await openPage(frontEnd);
    const late = await hold(page, path);
    for (const email of [one, other]) {
      await page.getByLabel('Email').fill(email);
      await page.getByLabel('Password').first().fill('demo-pass-1');
      await page.keyboard.press('Enter');
      // The first sign-in must have reached the slow request before the form is filled in again,
      // or there would be no late answer to deal with.
      await late.begun;
    }
    await page.getByRole('banner').waitFor();
    // The banner shows that someone is signed in while the slow request is still held. Releasing
    // it only now makes its answer come last, when it could wrongly put the first user back.
    await late.release();
    if (frontEnd === 'phone') await page.getByRole('button', { name: 'Menu' }).click();
    await expect.poll(() => page.locator('body').innerText()).toContain(other);
  },
);

test.each([
  ['phone', openPhone, 'tech@example.com', '/dealer/741/about', '/dealer/741/customer/2002/systems-list'],
  ['site', openSite, 'admin@example.com', '/app/dealers/741/personnel', '/app/customers/2002/control_systems/5013'],
] as const)(
  '%s: after the cloud has ended a session, signing in again leads back to the same page',
  async (_, open, email, before, place) => {
    const page = await open(email, before);
    // Only the part after # changes, so the page is not loaded anew and the app keeps what it has
    // in memory when it meets the ended session.
    const move = (hash: string) => page.goto(page.url().replace(/#.*/, `#${hash}`));
    await expect.poll(() => page.url()).toContain(before);
    await flip('session', { email, action: 'revoke' });
    await move(place);
    await page.getByText('Your session has ended.').waitFor();
    await expect.poll(() => page.getByLabel('Email').inputValue()).toBe(email);
    // The ended session is told as a notice, and must not show up as an error in the form as well.
    await expect.poll(() => page.getByRole('alert').allTextContents()).toEqual([]);
    await page.getByLabel('Password').first().fill('demo-pass-1');
    await page.keyboard.press('Enter');
    // The way back leads to the page that was asked for after the session ended, not to the one
    // that was open before.
    await expect.poll(() => page.url()).toContain(place);
  },
);
