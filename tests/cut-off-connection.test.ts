/*
 * Interrupts the first connection of panel 5018 and checks which window brings it to an end.
 * beginConnecting() stops at "Preparing..." and hands over the working page, an empty second page
 * of the same browser context, and the address without its hash. The tests then close the first
 * page, or let both live side by side.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { endWork, flip, openPhone, signIn, slowDown, useBrowser } from './browser';

useBrowser();

const SYSTEM = '/dealer/741/customer/2006/controlsystem/5018/summary';
const openZones = (page: Page) => page.getByText('Zones', { exact: true }).click();

/** Begins to connect a prepared panel, and opens another window. */
async function beginConnecting() {
  await flip('panel', { id: 5018, state: 'new' });
  const page = await openPhone('tech@example.com', SYSTEM);
  await openZones(page);
  await page.getByRole('button', { name: 'Connect Panel' }).click();
  // Comes before "Yes", since the tests need the connection to be still under way when the second
  // window acts.
  await slowDown();
  await page.getByRole('button', { name: 'Yes' }).click();
  await page.getByText('Preparing...').waitFor();
  return { page, next: await page.context().newPage(), start: page.url().replace(/#.*/, '') };
}

test('if the phone closes the app during a first connection, the next sign-in gives the panel all that was prepared', async () => {
  const { page, next, start } = await beginConnecting();
  await page.close();
  await endWork();
  await next.goto(start);
  await signIn(next);
  await next.getByText('It may have only a part of what was to be sent').waitFor();
  await next.getByRole('button', { name: 'Send Again' }).click();
  // The first button opens a dialog whose own button has the same name, hence the search inside
  // the dialog.
  await next.getByRole('dialog').getByRole('button', { name: 'Send Again' }).click();
  await next.getByText('Successfully Sent to the System').waitFor();
  await openZones(next);
  await next.getByText('Reception · 8').waitFor();
});

test('a panel that is opened in a second window during its first connection is programmed by the first one only', async () => {
  const { page, next, start } = await beginConnecting();
  await next.goto(start);
  await signIn(next);
  await next.getByRole('button', { name: 'Menu' }).waitFor();
  await next.goto(`${start}#${SYSTEM}`);
  await openZones(next);
  await next.getByText('Preparing...').waitFor();
  await endWork();
  await page.bringToFront();
  await page.getByText('Successfully Sent to the System').waitFor();
  // count() looks once, so it has to follow the success in the first window. An error in the
  // second one would mean that it had tried to send as well.
  expect(await next.getByText('Error Sending').count()).toBe(0);
});
