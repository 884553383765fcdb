import { expect, test } from 'vitest';
import { flip, openSite, useBrowser } from './browser';

useBrowser();

test('another account is read into the form, where all that was typed stays', async () => {
  const page = await openSite('admin@example.com', '/app/customers/2002/control_systems/5013/edit/');
  await flip('speed', { factor: 0 });
  const name = page.getByLabel('System Name');
  const number = page.getByLabel('Account Number');
  const dialog = page.getByRole('dialog', { name: 'Change Account Number' });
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
  await expect.poll(() => number.first().inputValue()).toBe('5013');

  await press('Change Account Number');
  await press('Yes');
  await page.getByText('Connection Succeeded').waitFor();
  await page.getByRole('dialog').last().getByRole('button', { name: 'Close' }).click();
  await dialog.waitFor({ state: 'hidden' });
  expect([await name.inputValue(), await number.inputValue()]).toEqual(['Typed', '5113']);
  await expect.poll(() => page.getByRole('combobox', { name: 'Receiver' }).inputValue()).toBe('CS 2');

  // The save sends the name alone.
  await press('Save');
  await page.getByText('2-5113').waitFor();
  await page.getByRole('heading', { name: 'Typed' }).waitFor();
});
