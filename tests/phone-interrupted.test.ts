/*
 * Breaks off work on the phone at awkward moments and checks what the user is told and what
 * survives. One test ends the session while a user code is being sent and closes the page, then
 * picks the entry up in a second page through the local storage both share. The other two disturb
 * the first connection of a panel, by ending the session or by refusing its programming, and both
 * expect no additional notifications.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { endSession, flip, openPhone, signIn, takeTroubles, useBrowser } from './browser';

useBrowser();

const listOf = (customer: number, system: number, list: string) =>
  `/dealer/741/customer/${customer}/controlsystem/${system}/programming/${system}/${list}`;
/**
 * Takes the last match in the document, which matters when a dialog adds a button whose name also
 * fits one on the page behind it.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last();
const reason = (page: Page) => page.getByText('Your session has ended');

/** Begins the first connection of a prepared panel. */
async function connect(page: Page): Promise<void> {
  await button(page, 'Connect Panel').click();
  await button(page, 'Yes').click();
}

test('a new user outlasts the end of the session, even if the app is closed then, but for the code', async () => {
  const page = await openPhone('tech@example.com', listOf(2002, 5013, 'usercodes'));
  await button(page, 'New User Code').click();
  await page.getByLabel('User Name').fill('INES PARK');
  await page.getByRole('textbox', { name: 'User Code' }).fill('4711');
  await endSession('tech@example.com', button(page, 'Send'));
  await reason(page).waitFor();
  const isStored = () => page.evaluate(() => localStorage.getItem('typed') !== null);
  // The page may be closed only once the entry is stored, or the next page would have nothing to
  // restore.
  await expect.poll(isStored).toBe(true);

  // Opened in the same context, since that is what shares the local storage. A new context would
  // begin empty.
  const next = await page.context().newPage();
  // Cuts off the route after the hash, so the app starts at its front address and must find the
  // way back to the unfinished user by itself.
  const start = page.url().replace(/#.*/, '');
  await page.close();
  await next.goto(start);
  await reason(next).waitFor();
  await signIn(next);
  await expect.poll(() => next.getByLabel('User Name').inputValue()).toBe('INES PARK');
  // The name returns but the code must be typed again, and the message below tells the user so.
  expect(await next.getByRole('textbox', { name: 'User Code' }).inputValue()).toBe('');
  await next.getByText('What you typed here was not kept').waitFor();
  // Once restored, the entry is removed from the storage, so it cannot turn up a second time.
  expect(await next.evaluate(() => localStorage.getItem('typed'))).toBeNull();
});

test('if the session ends during a first connection, the sign-in page says just that', async () => {
  await flip('panel', { id: 5018, state: 'new' });
  const page = await openPhone('tech@example.com', listOf(2006, 5018, 'sensors'));
  await connect(page);
  await page.getByText('Attempting to Connect').waitFor();
  // Revoked only after the connection has visibly begun. Earlier, the test would merely show an
  // ordinary sign-in.
  await flip('session', { email: 'tech@example.com', action: 'revoke' });
  await reason(page).waitFor();
  await page.waitForTimeout(2000); // the work ends a moment later
  expect(await page.locator('.q-notification').allTextContents()).toEqual([]);
  takeTroubles();
});

test('if a new panel does not get all its programming, one message says so and offers to send it again', async () => {
  await flip('panel', { id: 5018, state: 'new' });
  const page = await openPhone('tech@example.com', listOf(2006, 5018, 'sensors'));
  await connect(page);
  await page.getByText('Preparing the Panel').waitFor();
  await page.getByText('You can close this: the sending goes on.').waitFor();
  // Set once the preparation is under way, so the connection itself is past. The high count of 99
  // makes repeated attempts fail as well.
  for (const method of ['PUT', 'POST']) await flip('calls', { path: 'panels/5018/', method, times: 99, status: 503 });
  await flip('calls', { path: 'panels/5018/area_informations', method: 'GET', times: 99, status: 503 });
  // The progress dialog is closed before the failure is known, so the message has to reach the
  // user without it.
  await button(page, 'Close').click();
  await page.getByText('The Panel Did Not Take All That Was Prepared').waitFor();
  await button(page, 'Send Again').waitFor();
  await page.waitForTimeout(1000); // the list is read again
  expect(await page.locator('.q-notification').allTextContents()).toEqual([]);
});
