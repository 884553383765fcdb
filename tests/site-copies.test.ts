/*
 * Changes user codes on two systems at once, starting from the Staff House and ticking the Main
 * Lodge as the second. The first test follows a new user from the queue to the list, with the
 * clock moved on in between; the second reads the question that precedes a deletion.
 */
import { expect, test } from 'vitest';
import { flip, openSite, useBrowser } from './browser';

useBrowser();

const STAFF_HOUSE = '/app/customers/2001/control_systems/5003/panels/5003/programming/user_codes';

test('a new user of two systems is pending until it arrives, and the system that refused it is named', async () => {
  const page = await openSite('admin@example.com', `${STAFF_HOUSE}/new/credentials/0`);
  await page.getByRole('checkbox', { name: 'Main Lodge', exact: true }).check();
  await expect.poll(() => page.getByText('Kitchen', { exact: true }).count()).toBe(0); // the system is offline
  await page.getByLabel('User Name').fill('NEW TENANT');
  await page.getByRole('textbox', { name: 'User Code' }).fill('1007'); // user 7 of the lodge has this code
  await page.getByRole('button', { name: 'Send', exact: true }).click();

  await page.getByText('1 scheduled job is currently running.').waitFor();
  // The name must be seen while the job still runs, so this wait comes before the clock is moved.
  await page.getByText('NEW TENANT').waitFor();
  // Puts the clock 60,000 ms, one minute, ahead, so the test need not wait that long for the job
  // to end.
  await flip('clock', { now: String(Date.now() + 60_000) });
  // One send has two outcomes: here the user has a number, while the lodge refuses the code.
  await page.getByRole('row', { name: '0005 NEW TENANT' }).waitFor();
  await page.getByText('Add User Code NEW TENANT: Not done on Main Lodge (Code Is in Use)').waitFor();
});

test('before a user is deleted on two systems, the question says which number they have there', async () => {
  const page = await openSite('admin@example.com', `${STAFF_HOUSE}/0003/edit`);
  await page.getByRole('checkbox', { name: 'Main Lodge', exact: true }).check();
  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  const question = page.getByRole('dialog', { name: 'Delete User' });
  // The number is given per system, since a user need not have the same one on both.
  await question.getByText('USER 3 is deleted on Main Lodge (0003), Staff House (0003).').waitFor();
  await question.getByRole('button', { name: 'Delete' }).click();
  await page.getByText('User Code changes have been queued up.').waitFor();
});
