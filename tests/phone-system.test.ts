/*
 * Opens the page of a control system on the phone and follows what leads away from it: its
 * entries, its photos, addresses that fail, and a template that is being sent to the panel.
 * `landing` builds the address of a system, and a test that is already signed in goes there by
 * replacing the part after the # in the current address. Failures are ordered through `flip` just
 * before the step they are meant for. In this file, the tests that cause failures on purpose end
 * by calling `takeTroubles` or call it right after the failure.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { flip, openPhone, passed, slowDown, takeTroubles, useBrowser } from './browser';

useBrowser();

const landing = (customer: number, id: number) => `/dealer/741/customer/${customer}/controlsystem/${id}/summary`;
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const doors = (page: Page) => page.locator('.grid .q-item').allInnerTexts();

// Each row has the heading, the address, the marks next to the camera, and the entries in the
// order in which the page shows them. An entry too many, too few or out of place makes the
// comparison fail.
test.each([
  [
    'Main Lodge',
    landing(2001, 5001),
    'Camera,Serial Number',
    'Devices,Zones,Outputs,User Codes,Full Programming,Remote Update,Video,Profiles,System Analytics,Tech Notes,Tech Tools',
  ],
  [
    'Boat House',
    landing(2001, 5009),
    'Camera,Serial Number',
    'Zones,User Codes,Full Programming,Fast Programming,Remote Update,System Analytics,Tech Notes,Tech Tools',
  ],
  ['Gate House', landing(2001, 5012), '', 'Video'],
  ['Unit 150', landing(2007, 6150), 'Camera', 'Tech Notes'], // has no panel yet
])('the page of %s shows what it can do', async (name, address, marks, expected) => {
  const page = await openPhone('tech@example.com', address);
  await page.getByRole('heading', { name, level: 1 }).waitFor();
  // An entry can have a number on a line of its own, which is cut off: "Zones\n12" counts as
  // "Zones". `join()` puts commas between the entries, as in the table.
  await expect.poll(async () => (await doors(page)).join().replace(/\n\d+/g, '')).toBe(expected);
  // Read once and without polling, since the entries have been waited for already. With neither
  // mark on the page the list is empty and joins to '', as for Gate House.
  expect((await page.getByText(/^(Camera|Serial Number)$/).allInnerTexts()).join()).toBe(marks);
});

test('a new screen begins at its top, however far the previous one was scrolled', async () => {
  // The window is only 500 pixels high so that the page is taller than it. The check that
  // `scrollY` is above 0 makes sure of this, or the last check would pass without proving
  // anything.
  const page = await openPhone('tech@example.com', landing(2001, 5001), { viewport: { width: 390, height: 500 } });
  const door = page.getByText('User Codes');
  await door.waitFor();
  await page.evaluate(() => scrollTo(0, document.body.scrollHeight));
  expect(await page.evaluate(() => scrollY)).toBeGreaterThan(0);
  await door.click();
  await page.getByText('USER 1', { exact: true }).waitFor();
  expect(await page.evaluate(() => scrollY)).toBe(0);
});

test('a system that can not be loaded is reported, and the previous one stays under its own address', async () => {
  const page = await openPhone('tech@example.com', landing(2002, 5013));
  await page.getByRole('heading', { name: "O'Neil Home" }).waitFor();
  await page.goto(page.url().replace(/#.*/, '#/dealer/741/customer/2002/systems-list'));
  // The failure is meant for one call: the second tap on the same system opens it, with nothing
  // reset in between.
  await flip('calls', { path: 'control_systems/5014', status: 503 });
  await page.getByText("O'Neil Garage").click();
  await page.getByRole('alert').waitFor();
  await page.getByRole('heading', { name: "O'Neil Systems" }).waitFor();
  await page.getByText("O'Neil Garage").click();
  await page.getByRole('heading', { name: "O'Neil Garage" }).waitFor();
  // Here the address changes before the load fails, unlike with a tap in the list. So the router
  // has to put the address of 5014 back, next to the heading that never left.
  await page.goto(page.url().replace(/#.*/, `#${landing(2001, 4999)}`));
  await page.getByText(/The System Could Not Be Loaded.*Not Found/).waitFor();
  await page.waitForURL(/5014\/summary/); // the address of the system that is still open
  await page.getByRole('heading', { name: "O'Neil Garage" }).waitFor();
  takeTroubles();
});

test('an address whose panel belongs to another system opens neither system', async () => {
  // The address names system 5001 of customer 2001, but panel 5013, which belongs to customer
  // 2002. Showing it would put the zones of one customer under the name of another.
  const zones = landing(2001, 5001).replace('summary', 'programming/5013/sensors');
  const page = await openPhone('tech@example.com', landing(2001, 5001));
  await page.getByRole('heading', { name: 'Main Lodge' }).waitFor();
  await page.goto(page.url().replace(/#.*/, `#${zones}`));
  await page.getByRole('alert').waitFor();
  await expect.poll(() => page.getByRole('heading', { name: 'Zones' }).count()).toBe(0);
  takeTroubles();
});

test('a photo is taken, kept until it is uploaded, and deleted', async () => {
  const page = await openPhone('tech@example.com', landing(2002, 5014));
  await page.getByText('No photos yet').waitFor();
  await press(page, 'Camera');
  // The choices are open at this point, so the missing entry means that there is nothing to delete
  // yet, and not that the list has not appeared.
  await expect.poll(() => page.getByText('Delete Current').count()).toBe(0);
  // The upload fails once. "Try Again" then has to send the picture that was already taken, as the
  // camera is not used a second time.
  await flip('calls', { path: 'ControlSystems/5014', method: 'POST', status: 503 });
  await page.getByText('Take a System Photo').click();
  await press(page, 'Try Again');
  takeTroubles();
  await page.getByText('Photo 1 of 1').waitFor();
  await press(page, 'Camera');
  await page.getByText('Delete Current').click();
  await press(page, 'Delete');
  await page.getByText('No photos yet').waitFor();
});

test('a template on its way to the panel is watched and can be stopped', async () => {
  const page = await openPhone();
  await slowDown();
  // The order is placed with calls of its own and with the token of an admin, while the page
  // belongs to another sign-in. The page therefore can not know of the order from its own actions
  // and has to find it when the system is opened.
  await page.evaluate(async () => {
    const post = (path: string, body: object) =>
      fetch(`/cloud/${path}`, { method: 'POST', body: JSON.stringify(body) });
    const signedIn = await post('apiUrl/v2/authenticate', {
      user: { email: 'admin@example.com', password: 'demo-pass-1' },
    });
    const [{ user }] = (await signedIn.json()) as [{ user: { authentication_token: string } }];
    const order = `dealerApiUrl/api/v1/dealers/741/AutoActivate?auth_token=${user.authentication_token}`;
    await post(order, { PanelId: 5013, TemplateName: 'Home Standard', OrderType: 'AUTO', Status: 'new' });
  });
  await page.goto(page.url().replace(/#.*/, `#${landing(2002, 5013)}`));
  await page.getByText('Auto Programming Initiated').waitFor();
  await passed(12);
  await page.getByText('Auto Programming In Progress').waitFor();
  // The first cancelling fails, and the button has to stay usable: the same press succeeds right
  // after it.
  await flip('calls', { path: 'Abort', status: 500 });
  await press(page, 'Cancel');
  await page.getByText('Error Canceling Auto Programming').waitFor();
  await press(page, 'Cancel');
  await page.getByText('Auto Programming Canceled').waitFor();
  takeTroubles();
});
