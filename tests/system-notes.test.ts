/*
 * Drives a control system's notes, photos and customer login in a real browser, on the site and on
 * the phone. A test opens its own pages, finds controls by role, label or text as a user would,
 * and waits for visible results instead of sleeping. Where a failure, a delay or a later hour is
 * needed, the test arranges it with flip or hold before the step that should meet it.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { flip, hold, leaveAndReturn, openPhone, openSite, takeTroubles, useBrowser } from './browser';

useBrowser();

/**
 * Holds characters that HTML treats specially and a line break, so text that is escaped twice,
 * parsed as markup or flattened to one line no longer equals it when the site reads it back.
 */
const TEXT = '5 < 6 & <gate 2>\nsecond line';

test('a note survives a failed save, and reads the same on the site as on the phone', async () => {
  const phone = await openPhone('tech@example.com', '/dealer/741/customer/2001/controlsystem/5001/notes');
  await phone.getByRole('button', { name: 'Add Note' }).click();
  await phone.getByLabel('Content').fill(TEXT);
  await flip('calls', { path: 'ControlSystemNotes', method: 'POST', status: 503 });
  await phone.getByRole('button', { name: 'Save' }).click();
  await phone.getByText('error saving note').waitFor();
  takeTroubles();
  // Pressed again without refilling the field, so the note can reach the list only if the failed
  // save left the typed text in place.
  await phone.getByRole('button', { name: 'Save' }).click();
  await phone.getByRole('listitem').filter({ hasText: '<gate 2>' }).waitFor();

  const site = await openSite('admin@example.com', '/app/customers/2001/control_systems/5001');
  await site.getByText(TEXT).click();
  await expect.poll(() => site.getByLabel('Content').inputValue()).toBe(TEXT);
  await site.getByRole('button', { name: 'Delete' }).click();
  await site.getByRole('button', { name: 'Yes' }).click();
  await site.getByText(TEXT).waitFor({ state: 'detached' });
  // The note was deleted on the site, so the phone leaves and comes back before it is expected to
  // be gone there.
  await leaveAndReturn(phone);
  await phone.getByText('<gate 2>').waitFor({ state: 'detached' });
});

test('who opens a note again while it is being saved goes on with what they have just written', async () => {
  const page = await openSite('admin@example.com', '/app/customers/2001/control_systems/5001');
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await page.getByLabel('Content').fill('Key under the mat');
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Key under the mat').click();
  await page.getByLabel('Content').fill('Key under the mat. Dog bites!');
  // Set before Save is pressed, or the PUT could slip past. The note is closed and reopened
  // between begun and release, while the save is still pending.
  const saving = await hold(page, 'ControlSystemNotes', 'PUT');
  await page.getByRole('button', { name: 'Save' }).click();
  await saving.begun;
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Leave' }).click();
  await page.getByText('Key under the mat').click();
  await page.getByText('Saving...').waitFor();
  await saving.release();
  await expect.poll(() => page.getByLabel('Content').inputValue()).toBe('Key under the mat. Dog bites!');
});

test('the third photo opens large, and its download is a picture', async () => {
  const page = await openSite('admin@example.com', '/app/customers/2001/control_systems/5001');
  await page.getByRole('button', { name: 'Photo 3 of 5' }).click();
  await page.getByRole('img', { name: 'Photo 3 of 5' }).waitFor();
  // The wait starts before the click, because a download event that fires with nobody listening is
  // lost.
  const saving = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Download' }).click();
  const file = await saving;
  expect(file.suggestedFilename()).toBe('photo-3.jpg');
  expect(
    readFileSync(await file.path())
      .subarray(0, 3)
      .toString('hex'),
  ).toBe('ffd8ff');
});

test('a login as the customer opens only that system, and ends after an hour', async () => {
  const page = await openSite('admin@example.com', '/app/customers/2002/control_systems/5013');
  await page.getByRole('button', { name: 'Login as Customer' }).click();
  const opening = page.context().waitForEvent('page');
  await page.getByRole('link', { name: 'Open Hearthview' }).click();
  const app = await opening;
  await app.getByRole('heading', { name: "O'Neil Home" }).waitFor();
  await app.goto(app.url().replace('5013', '5014'));
  await app.getByText('This login may not use the system.').waitFor();
  // 3,700,000 ms is 61 minutes 40 seconds, just past the hour that the login lasts.
  await flip('clock', { now: Date.now() + 3_700_000 });
  await app.reload();
  await app.getByText('This login is unknown, or it has ended.').waitFor();
});
