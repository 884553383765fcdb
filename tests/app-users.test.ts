/*
 * Walks administrators and a technician through adding, editing and reading the app users of
 * customer 2001, on the site and on the phone. Every test opens its page through a helper that
 * takes the user and the address, works on labels and roles as a user would, and then reads the
 * result back from the screen that lists or shows the person. Waiting for a text or element
 * between steps is what keeps the order, because count() and inputValue() tell how things are at
 * that moment.
 */
import { expect, test } from 'vitest';
import { endSession, openPhone, openSite, signInSite, useBrowser } from './browser';

useBrowser();

test('an administrator who is added as an app user on the site has exactly the rights that were ticked', async () => {
  const page = await openSite('admin@example.com', '/app/customers/2001/users/new');
  await page.getByLabel('Email').first().fill('ann@home.example.com');
  await page.getByLabel('First Name').fill('Ann');
  await page.getByLabel('Last Name').fill('Lee');
  await page.getByRole('combobox', { name: 'Authority Level' }).click();
  await page.getByRole('option', { name: 'Administrator' }).click();
  await page.getByRole('checkbox', { name: 'System Access, Pool' }).click();
  await page.getByRole('button', { name: 'Arming: All' }).click();
  // One system was ticked, so the summary has to count 1 of 12. Waiting for it makes sure that the
  // ticks have arrived in the form before Save is pressed.
  await page.getByText('Access to 1 of 12 systems').waitFor();
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('link', { name: 'ann@home.example.com' }).click();
  await page.getByText('Email Clips').waitFor();
  const row = page.getByRole('row').filter({ hasText: 'Pool' });
  await expect.poll(() => row.getByRole('img', { name: 'Yes' }).count()).toBe(2);
  // The row of Pool has two marks and the whole page has the same two, so no other system was
  // given a right by mistake.
  await expect.poll(() => page.getByRole('img', { name: 'Yes' }).count()).toBe(2);
});

test('a chosen existing person is still chosen after a new sign-in, and can then be added', async () => {
  const page = await openSite('admin@example.com', '/app/customers/2001/users/new');
  const email = page.getByRole('combobox', { name: 'Email' });
  const lastName = page.getByLabel('Last Name');
  const save = page.getByRole('button', { name: 'Save' });
  await page.getByRole('radio', { name: 'Existing' }).click();
  await email.fill('example.com');
  // This person is already an app user of the customer, as the tests below show, so the entry is
  // listed but disabled. The selector on the next line skips such entries and takes the first one
  // that can be chosen.
  await page.getByRole('option', { name: 'lodge@home.example.com', disabled: true }).waitFor();
  await page.locator('[role=option]:not([aria-disabled=true])').first().click();
  const chosen = await email.inputValue();
  await lastName.fill('Office');
  await endSession('admin@example.com', save);
  // The old form has to be gone before the new sign-in, or the checks below could read the field
  // that was filled before the session ended.
  await email.waitFor({ state: 'detached' });
  await signInSite(page, 'admin@example.com');
  await expect.poll(() => email.inputValue()).toBe(chosen);
  expect(await lastName.inputValue()).toBe('Office');
  await save.click();
  await page.getByRole('cell', { name: chosen }).first().waitFor();
});

test('the wizard edits an existing app user, and "Back" does not lead to the wizard again', async () => {
  const page = await openPhone('tech@example.com', '/dealer/741/customer/2001/summary');
  await page.getByText('App Users').click();
  await page.getByText('Swipe left to delete').waitFor();
  // Counted once the hint of the list is visible, since count() does not wait. The same number has
  // to stand in "App Users (n)" at the end, which shows that the wizard changed a person and added
  // none.
  const users = await page.getByRole('listitem').count();
  await page.goBack();
  await page.evaluate(() => {
    location.hash = '#/dealer/741/customer/2001/appuser/new';
  });
  await page.getByRole('button', { name: 'Finished' }).waitFor();
  await page.getByText('Lodge Desk').click();
  await page.getByText('System Access').click();
  await page.getByRole('switch', { name: 'Pool' }).click();
  await page.getByRole('button', { name: 'Done' }).click();
  // Pool was the one switch that was flipped, so 11 of the 12 systems remain.
  await page.getByRole('button', { name: 'System Access 11 of 12 systems' }).waitFor();
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
  await page.getByRole('button', { name: 'Finished' }).click();
  await page.getByText(`App Users (${users})`).click();
  await page.getByText('lodge@home.example.com').click();
  await page.getByText('11 of 12 systems').waitFor();
});

test('failing to read an app user’s systems is reported, and a dialog closes with its screen', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/customers/2001');
  const link = page.getByRole('link', { name: 'lodge@home.example.com' });
  await link.waitFor();
  const systems = /GetControlSystems/;
  // Set after the link has appeared and before it is clicked, so that the first reading of the
  // systems fails. The route has to be removed before "Try Again", or the second attempt would get
  // the 503 too.
  await page.route(systems, (route) => route.fulfill({ status: 503 }));
  await link.click();
  await page.getByText('The systems could not be loaded').waitFor();
  await page.unroute(systems);
  await page.getByRole('button', { name: 'Try Again' }).click();
  await page.getByRole('row').filter({ hasText: 'Boat House' }).waitFor();

  await page.getByRole('button', { name: 'Edit' }).click();
  await page.getByRole('button', { name: 'Change Password' }).click();
  await page.getByLabel('Verify your password').fill('demo-pass-1');
  // Going back with a password typed brings up the question first. After "Discard" both the dialog
  // and the edit screen have to be gone, which the text "Email Clips" of the person's own screen
  // confirms.
  await page.goBack();
  await page.getByRole('button', { name: 'Discard' }).click();
  await page.getByLabel('Verify your password').waitFor({ state: 'hidden' });
  await page.getByText('Email Clips').waitFor();
});
