/*
 * Plays through the invoice page of one dealer: paying, keeping a typed amount, exchanging and
 * deleting a card, and saving invoices as files. Most steps are taken as the administrator, the
 * last ones as an accountant with fewer rights. Trouble is arranged with flip before the step that
 * has to meet it, and the outcome is read from the page or from the downloaded bytes.
 */
import { readFile } from 'node:fs/promises';
import { unzipSync } from 'fflate';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { addCard, flip, openSite, signInSite, useBrowser } from './browser';

useBrowser();
const INVOICES = '/app/dealers/741/invoices';
/** Clicks twice, as some people do everywhere. */
const twice = { clickCount: 2, delay: 60 };
/**
 * Finds the entry of a description list by the text in it and reads its value; the name has to fit
 * one entry only, as innerText refuses several matches.
 */
const figure = (page: Page, name: string) => page.locator('dl > div', { hasText: name }).locator('dd').innerText();

test('a payment whose answer is lost is made once, however often it is confirmed', async () => {
  const page = await openSite('admin@example.com', INVOICES);
  await flip('calls', { path: 'payments/orbipay', status: 0, done: true });
  await page.getByRole('button', { name: 'Make A Payment' }).click();
  await page.getByLabel('Amount').click({ trial: true }); // waits until the dialog no longer moves
  // The second half of a double click, whose first half opened the dialog. It falls on whatever
  // now lies under the pointer and must not disturb the dialog.
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  await page.getByLabel('Amount').pressSequentially('19.99');
  await page.getByRole('button', { name: 'Confirm Payment' }).click(twice);
  // The question names 0.30 more than the 19.99 typed, and the message and the pending list have
  // to repeat that same sum.
  await page.getByRole('alertdialog', { name: 'Pay $20.29' }).waitFor();
  // Without exact, the name would also match "Confirm Payment".
  await page.getByRole('button', { name: 'Confirm', exact: true }).dblclick();
  await page.getByText('Successfully Made Payment of $20.29.').waitFor();
  expect(await figure(page, 'Total Account Balance')).toBe('$5.76');
  // Compares the whole list, so a second payment of the same sum would fail as ['$20.29',
  // '$20.29'].
  await expect
    .poll(() => page.getByRole('region', { name: 'Pending Payments' }).getByText('$').allInnerTexts())
    .toEqual(['$20.29']);
});

test('the amount typed for a payment is still there after a new sign-in', async () => {
  const email = 'admin@example.com';
  const page = await openSite(email, INVOICES);
  // A locator is looked up anew at each use, so this one also finds the field that appears after
  // the sign-in.
  const amount = page.getByLabel('Amount');
  await page.getByRole('button', { name: 'Make A Payment' }).click();
  await flip('session', { email, action: 'revoke' });
  await amount.fill('12.34');
  // The old field has to be gone first, or the check at the end could read it instead of the
  // restored one.
  await amount.waitFor({ state: 'detached' });
  await signInSite(page, email);
  await expect.poll(() => amount.inputValue()).toBe('$12.34');
});

test('a new card replaces the old one, and can be deleted', async () => {
  const page = await openSite('admin@example.com', INVOICES);
  const options = page.getByRole('button', { name: 'Manage Payment Options' });
  const listed = page.getByRole('region', { name: 'Payment Options' });
  await addCard(page);
  // One masked number in all: a card added beside the old one would make it two.
  await expect.poll(() => listed.getByText('****').count()).toBe(1);
  await page.getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('dialog', { name: 'Confirm Delete' }).getByRole('button', { name: 'Delete' }).click();
  await listed.waitFor({ state: 'detached' });
  await options.click();
  await page.getByText('No Credit or ACH accounts configured.').waitFor();
});

test('an accountant, who may not pay, gets the invoices as files named by their number', async () => {
  const page = await openSite('books@example.com', INVOICES);
  const save = async (form: string) => {
    // Starts listening before the click and is awaited after it. Listening later could miss the
    // event, and awaiting it here would block the click.
    const download = page.waitForEvent('download');
    await page.getByRole('button', { name: form }).first().click();
    const file = await download;
    return { name: file.suggestedFilename(), content: await readFile(await file.path()) };
  };
  // The saves run one after the other, so each download event belongs to its own click.
  const [pdf, zip] = [await save('PDF'), await save('CSV')];
  expect([pdf.name, zip.name]).toEqual(['141014.pdf', '141014.zip']);
  expect(pdf.content.subarray(0, 5).toString()).toBe('%PDF-');
  expect(Object.keys(unzipSync(zip.content))).toEqual(['141014.csv']);
  // Stands after the downloads, when the page is known to have loaded; on a page still empty the
  // count would be 0 as well.
  await expect.poll(() => page.getByText('Total Account Balance').count()).toBe(0);
});
