/*
 * Changes the account number of a system from its edit form and follows the change to its result.
 * The first test stays on the form and checks that other typed values survive, the second leaves
 * the page while the change is running, and the third loses its session meanwhile. Panel state,
 * pace and session are set through the helpers from './browser', and a silent panel has to be set
 * before the change is confirmed, since its answer decides the result.
 */
import { expect, test } from 'vitest';
import { flip, openSite, passed, signInSite, slowDown, takeTroubles, useBrowser } from './browser';

useBrowser();

test('a new account number appears in the form, and everything typed there stays', async () => {
  const page = await openSite('admin@example.com', '/app/customers/2002/control_systems/5013/edit/');
  await flip('speed', { factor: 0 });
  const name = page.getByLabel('System Name');
  const number = page.getByLabel('Account Number');
  const dialog = page.getByRole('dialog', { name: 'Change Account Number' });
  // The button that opens the dialog and the one that submits it have the same label. `last` takes
  // the match latest in the document, so one helper serves for both.
  const press = (label: string) => page.getByRole('button', { name: label, exact: true }).last().click();
  await name.fill('Typed');
  await press('Change Account Number');
  await dialog.getByLabel('Account Number').fill('5113');
  await dialog.getByRole('combobox', { name: 'Receiver' }).click();
  await page.getByRole('option', { name: 'CS 2' }).click();
  await press('Change Account Number');
  await page.getByText('Change Connection Info?').waitFor();
  await press('Cancel');
  await expect.poll(() => dialog.getByLabel('Account Number').inputValue()).toBe('5113');
  // The open dialog has a field with this label as well, so `first` is needed to read the one in
  // the form. It must still show 5013, because the change was cancelled at the confirmation.
  await expect.poll(() => number.first().inputValue()).toBe('5013');

  await press('Change Account Number');
  await press('Yes');
  await page.getByText('Connection Succeeded').waitFor();
  await page.getByRole('dialog').last().getByRole('button', { name: 'Close' }).click();
  // The next line reads `number` without `first`. Were the dialog still there, several matches
  // would make Playwright throw.
  await dialog.waitFor({ state: 'hidden' });
  expect([await name.inputValue(), await number.inputValue()]).toEqual(['Typed', '5113']);
  await expect.poll(() => page.getByRole('combobox', { name: 'Receiver' }).inputValue()).toBe('CS 2');

  // Only the name is sent.
  await press('Save');
  // Receiver 'CS 2' and number 5113 are shown joined as 2-5113. The tests below don't touch the
  // receiver and see 1-5113.
  await page.getByText('2-5113').waitFor();
  await page.getByRole('heading', { name: 'Typed' }).waitFor();
});

test('who leaves a change of account number is told the result, and can return to a refused number', async () => {
  const page = await openSite('admin@example.com', '/app/customers/2002/control_systems/5013/edit/');
  const number = page.getByRole('dialog', { name: 'Change Account Number' }).getByLabel('Account Number');
  const press = (label: string) => page.getByRole('button', { name: label, exact: true }).last().click();
  // Expects the dialog to be closed, since the first press opens it. It returns once the change is
  // confirmed, without waiting for the result, so that the caller can leave while the change is
  // running.
  async function change(to: string): Promise<void> {
    await press('Change Account Number');
    await number.fill(to);
    await press('Change Account Number');
    await press('Yes');
  }
  await slowDown();
  await change('5113');
  await passed(11); // the panel is connected
  await press('Leave');
  await page.getByText('Being changed to 1-5113').waitFor();
  await page.getByRole('link', { name: 'Dealer Dashboard' }).click();
  await passed(20);
  // The result arrives on a page that isn't about this system, so the message has to name the
  // system too.
  await page.getByText("O'Neil Home: The account number is now 1-5113").waitFor();

  await page.goBack();
  await flip('panel', { id: 5013, state: 'silent' });
  // The number differs from the 5113 used before, so finding 5213 in the dialog at the end proves
  // that it came from this refused attempt.
  await change('5213');
  await page.getByText('Attempting Connection').waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('link', { name: 'Dealer Dashboard' }).click();
  await passed(40);
  await press('Show');
  await expect.poll(() => number.inputValue()).toBe('5213');
});

test('a change of account number outlasts the session, and only a refused number is typed again', async () => {
  const page = await openSite('admin@example.com', '/app/customers/2002/control_systems/5013/edit/');
  const dialog = page.getByRole('dialog', { name: 'Change Account Number' });
  const press = (label: string) => page.getByRole('button', { name: label, exact: true }).last().click();
  await slowDown();
  await flip('panel', { id: 5013, state: 'silent' });
  await press('Change Account Number');
  await dialog.getByLabel('Account Number').fill('5113');
  await press('Change Account Number');
  await press('Yes');
  await page.getByText('Attempting Connection').waitFor();
  // The session ends only after the attempt is visibly under way, so there is a change for the new
  // session to find.
  await flip('session', { email: 'admin@example.com', action: 'revoke' });
  await page.getByText('Your session has ended.').waitFor();
  await signInSite(page, 'admin@example.com');
  await page.getByText('Being changed to 1-5113').waitFor();
  // As long as the result is open, the dialog must not come back by itself. It returns through
  // 'Show', after the refusal.
  expect(await dialog.count()).toBe(0);
  await passed(20);
  await press('Show');
  await expect.poll(() => dialog.getByLabel('Account Number').inputValue()).toBe('5113');
  takeTroubles(); // the last look at the change before the session had ended
});
