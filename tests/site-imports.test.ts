/*
 * Uploads 52 data rows as user codes, then leaves first the upload dialog and then the list while
 * the import is under way. The form for a new user code has to show the message about the two
 * refused rows, and the list must have the other fifty on return.
 */
import { expect, test } from 'vitest';
import { flip, openSite, useBrowser } from './browser';

useBrowser();

const USERS = '/app/customers/2009/control_systems/5023/panels/5023/programming/user_codes';
const GUESTS = Array.from({ length: 50 }, (_, row) => `GUEST ${row},${50_000 + row},1,,,,`);
/**
 * The heading is row 1 and the guests are rows 2 to 51, so the nameless entry is row 52 and TWICE
 * is row 53. Code 50003 already belongs to GUEST 3, whose code is 50000 + 3.
 */
const FILE = ['User Name,User Code', ...GUESTS, ',60001,1,,,,', 'TWICE,50003,1,,,,'].join('\r\n');

test('an import goes on when its dialog and the list are left, and tells what did not go in', async () => {
  const page = await openSite('admin@example.com', USERS);
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  await button('CSV Import').click();
  await page.getByRole('combobox', { name: 'Import from' }).click();
  await page.getByRole('option', { name: 'CSV File' }).click();
  // Waiting starts before the click, as the event could be missed otherwise.
  const chooser = page.waitForEvent('filechooser');
  await button('Upload CSV File').click();
  await (await chooser).setFiles({ name: 'guests.csv', mimeType: 'text/csv', buffer: Buffer.from(FILE) });
  const upload = page.getByRole('dialog').filter({ hasText: 'Uploading...' });
  await upload.getByRole('button', { name: 'Close' }).click();
  await expect.poll(() => button('CSV Import').isDisabled()).toBe(true);
  await page.getByText(/User Code Import is running/).waitFor();

  await button('New User Code').click();
  await page.getByLabel('User Name').waitFor();
  await flip('clock', { now: String(Date.now() + 60_000) });
  const told = page.getByRole('alert').filter({ hasText: 'guests.csv' });
  await told.waitFor();
  await expect.poll(() => told.textContent()).toMatch(/Row 52: Name Is Missing; Row 53, TWICE: Code Is in Use/);
  await page.goBack();
  await page.getByText('of 62').waitFor(); // before the import there were twelve
  await expect.poll(() => told.isVisible()).toBe(true);
  await button('Details').click();
  const details = page.getByRole('dialog').filter({ hasText: 'Row 53, TWICE' });
  await details.getByRole('button', { name: 'Close' }).click();
  await button('Details').waitFor({ state: 'detached' });
});
