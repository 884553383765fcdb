/*
 * The Sedona settings of a dealer are tested from both sides. In the first test the maker's page
 * must switch the integration on before the dealer's page opens, because the dealer fills in
 * fields that belong to it. A wrong password, a wrong part code and a lost session are met on the
 * way, and a reload at the end shows what was really saved. The second test covers a required
 * field.
 */
import { expect, test } from 'vitest';
import { endSession, openSite, signInSite, takeTroubles, useBrowser } from './browser';

useBrowser();

test('the maker links a dealer to Sedona; the dealer connects, assigns an item, and finds both again', async () => {
  const maker = await openSite('kvr.admin@example.org', '/app/dealers/741/integrations/edit');
  await maker.getByLabel('Enable Sedona Integration').click();
  await maker.getByRole('button', { name: 'Save All Changes' }).click();
  // The return of the "Edit" button is the sign that saving is done; the second page is opened
  // only after that.
  await maker.getByRole('button', { name: 'Edit' }).waitFor();

  const page = await openSite('admin@example.com', '/app/dealers/741/integrations/edit');
  const button = (name: string) => page.getByRole('button', { name });
  await page.getByLabel('Email').fill('books@example.com');
  await page.getByLabel('API URL').fill('https://sedona.example.com/api');
  async function signIn(password: string): Promise<void> {
    await button('Update').click();
    const dialog = page.getByRole('dialog');
    await dialog.getByLabel('User').fill('sedona');
    await dialog.getByLabel('Password', { exact: true }).fill(password);
    await dialog.getByLabel('Confirm Password').fill(password);
    await dialog.getByRole('button', { name: 'Save' }).click();
    // The dialog has to be gone before the connection is tested, so that the test uses the
    // password just entered.
    await dialog.waitFor({ state: 'detached' });
    await button('Test Sedona Settings').click();
  }
  await signIn('a guess');
  await page.getByText('Error Connecting to Sedona').waitFor();
  await signIn('demo-pass-1');
  await page.getByText('Sedona Connection Successful!').waitFor();
  await button('Save All Changes').click();

  // The choices have been loaded by now.
  await button('Edit').click();
  await page.getByLabel('Branch Code').click();
  await page.getByRole('option', { name: 'SLM' }).click();
  await page.getByRole('tab', { name: 'Items' }).click();
  await page.getByText('Keypads').click();
  const part = page.getByLabel('Sedona Part of KP-7000');
  // Typed in lower case the code counts as invalid; picking the option puts "SED-007" into the
  // field and removes the message.
  await part.fill('sed-007');
  await page.getByText('Invalid Part Code').waitFor();
  await page.getByRole('option', { name: 'SED-007' }).click();
  await page.getByText('Invalid Part Code').waitFor({ state: 'detached' });
  // The session ends around this save, so it is pressed again after the sign-in, and the part
  // chosen before must still be in the form.
  await endSession('admin@example.com', button('Save All Changes'));
  await signInSite(page, 'admin@example.com');
  await button('Save All Changes').click(); // with the part on the tab that is closed now
  await button('Edit').waitFor();

  await page.reload();
  await expect.poll(() => page.getByLabel('Branch Code').inputValue()).toBe('SLM');
  await page.getByRole('tab', { name: 'Items' }).click();
  await page.getByText('Keypads').click();
  await expect.poll(() => part.inputValue()).toBe('SED-007');
  takeTroubles(); // the wrong password is logged
});

test('an address that Sedona needs can not be emptied', async () => {
  const page = await openSite('admin@example.net', '/app/dealers/381/integrations/edit');
  const email = page.getByLabel('Email');
  const before = await email.inputValue();
  await email.fill('');
  await page.getByRole('button', { name: 'Save All Changes' }).click();
  await page.getByText('This field is required').first().waitFor();
  await email.fill(before);
  await page.getByRole('button', { name: 'Save All Changes' }).click();
  await page.getByRole('button', { name: 'Edit' }).waitFor();
});
