/*
 * Runs, saves and edits reports on one page, where the form can hold a new report or a stored one.
 * The tests follow which of the two a save goes to: after a run of a stored report it creates a
 * new one, after Edit it changes the old one, and after a colleague's deletion it has to create
 * one again. Two of them also check that typed text survives when another report is opened or a
 * save fails.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openSite, useBrowser } from './browser';

useBrowser();

async function choose(page: Page, field: string, option: string): Promise<void> {
  await page.getByRole('combobox', { name: field }).click();
  await page.getByRole('option', { name: option, exact: true }).click();
}

test('a report is run in a tab of its own, and saved with its schedule, once', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/dealer-reports');
  const saved = page.getByRole('region', { name: 'Saved Reports' }).getByRole('row');
  const run = page.getByRole('button', { name: 'Run Report', exact: true }).first();
  // No report is chosen yet, so the form has to mark the missing field.
  await run.click();
  await page.getByText('This field is required').waitFor();

  await choose(page, 'Report', 'New Systems');
  await choose(page, 'System Type', 'ZN40');
  // Both start together, because a wait begun after the click could miss the popup.
  const [tab] = await Promise.all([page.waitForEvent('popup'), run.click()]);
  await tab.getByRole('cell', { name: 'ZN40' }).first().waitFor();
  await tab.close();

  await page.getByRole('button', { name: 'Save Report' }).click();
  await page.getByLabel('Report Title').fill('New ZN40');
  await page.getByLabel('Email Report To').fill('admin@example.com, owner@northstar.example.com');
  await choose(page, 'Every', 'Week');
  await choose(page, 'Day of the week', 'Monday');
  const save = page.getByRole('button', { name: 'Save', exact: true });
  await save.click();
  await page.getByRole('cell', { name: 'Every Monday at 1:00 AM' }).waitFor();
  await page.getByRole('button', { name: 'Edit Report New ZN40' }).click();
  await choose(page, 'AM or PM', 'PM');
  // This save changes the stored schedule from AM to PM. A second copy of the report would make
  // four rows below instead of three.
  await save.click();
  await page.getByRole('cell', { name: 'Every Monday at 1:00 PM' }).waitFor();
  await expect.poll(() => saved.count()).toBe(3); // the table's head, the report that was there before, and the new one

  // Opening another report asks before typed text is lost.
  await page.getByRole('button', { name: 'Edit Report New ZN40' }).click();
  await page.getByLabel('Report Title').fill('Typed');
  await page.getByRole('button', { name: 'Monthly Troubles', exact: true }).click();
  await page.getByRole('button', { name: 'Keep Editing' }).click();
  await expect.poll(() => page.getByLabel('Report Title').inputValue()).toBe('Typed');
});

test('saving after a run of a stored report, or after another save, creates a new one and changes none', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/dealer-reports');
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  const title = page.getByLabel('Report Title');
  const [tab] = await Promise.all([page.waitForEvent('popup'), press('Run Report Monthly Troubles')]);
  await tab.close();
  await page.getByRole('checkbox', { name: 'AC Power Failure' }).check(); // from the stored report
  // The first round saves after a run of the stored report, the second after the first save. The
  // empty title shows that the form has kept the name of neither.
  for (const name of ['Power', 'Services']) {
    await press('Save Report');
    expect(await title.inputValue()).toBe('');
    await title.fill(name);
    await press('Save');
    await page.getByRole('button', { name, exact: true }).waitFor();
    // The title field has to be gone before the next report is chosen, so that the second round
    // doesn't start in the form that is still being saved.
    await title.waitFor({ state: 'detached' });
    await choose(page, 'Report', 'Hearthview Services');
  }
  // The stored report still has its name, so neither save has renamed it.
  await page.getByRole('button', { name: 'Monthly Troubles', exact: true }).waitFor();
});

test('a report whose save failed after the user had left is opened again, as it was typed', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/dealer-reports');
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  const title = page.getByLabel('Report Title');
  await press('Edit Report Monthly Troubles');
  await title.fill('Troubles of the month');
  // Requests with other methods pass. The PUT gets its error 500 only once the news page is in
  // sight, which makes the failure arrive after the user has left.
  await page.route(/SchedulerJobReports/, async (route) => {
    if (route.request().method() !== 'PUT') return route.continue();
    await page.getByRole('heading', { name: 'Current News Items' }).waitFor();
    return route.fulfill({ status: 500 });
  });
  await press('Save');
  await page.getByRole('link', { name: 'News Items' }).click();
  await press('Leave');
  // "Show" leads from the news page back to the form, which must have the typed title and not the
  // stored one.
  await press('Show');
  await expect.poll(() => title.inputValue()).toBe('Troubles of the month');
});

test('an edited report that a colleague deletes meanwhile can be saved as a new one', async () => {
  const place = '/app/dealers/741/dealer-reports';
  const [page, other] = [await openSite('admin@example.com', place), await openSite('admin@example.com', place)];
  const report = (on: Page) => on.getByRole('button', { name: 'Monthly Troubles', exact: true });
  await report(page).click();
  await page.getByLabel('Report Title').fill('All Troubles');
  await other.getByRole('button', { name: 'Delete Report Monthly Troubles' }).click();
  await other.getByRole('button', { name: 'OK', exact: true }).click();
  await report(other).waitFor({ state: 'detached' });
  const save = page.getByRole('button', { name: 'Save', exact: true });
  // This save finds the report gone and says so, but the form stays; the next one creates All
  // Troubles from it.
  await save.click();
  await page.getByText('A Colleague Has Deleted This Report Meanwhile').waitFor();
  await report(page).waitFor({ state: 'detached' });
  await save.click();
  await page.getByRole('button', { name: 'All Troubles', exact: true }).waitFor();
});
