/*
 * Changes and runs stored reports from the page that manages them. One test checks the change in a
 * second session, as the colleague who has the report; the other runs two reports side by side and
 * reloads the first.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openSite, useBrowser } from './browser';

useBrowser();

const MANAGEMENT = '/app/dealers/741/reports_management';
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

test('the recipients of a colleague’s report are changed, and the colleague sees it', async () => {
  const ada = await openSite('admin@example.com', MANAGEMENT);
  await press(ada, 'New Systems');
  const recipients = ada.getByLabel('Email Report To');
  await recipients.fill('boss@example');
  await press(ada, 'Save');
  const refusal = ada.getByText('"boss@example" is no email address');
  await refusal.waitFor();
  // The Tab key reaches the button that clears the field before it reaches "Save".
  await recipients.press('Tab');
  await ada.getByRole('button', { name: 'Clear all recipients' }).press('Tab');
  // Save is pressed again with the address unchanged, so the refusal has to hold after the focus
  // has left the field as well.
  await press(ada, 'Save');
  await refusal.waitFor();
  await recipients.fill('boss@example.com'); // and directly to "Save"
  await press(ada, 'Save');
  await ada.getByText('Report Schedule Saved Successfully').waitFor();

  const omar = await openSite('operator@example.com', '/app/dealers/741/dealer-reports');
  await press(omar, 'Edit Report New Systems');
  // The new address joins the two that were there, and the value of the field separates them with
  // spaces.
  await expect
    .poll(() => omar.getByLabel('Email Report To').inputValue())
    .toBe('operator@example.com owner@northstar.example.com boss@example.com');
});

test('each report runs in a tab of its own, and is still there after a reload', async () => {
  const page = await openSite('admin@example.com', MANAGEMENT);
  const run = async (name: string) => {
    const opened = page.context().waitForEvent('page');
    await page.getByRole('row').filter({ hasText: name }).getByRole('button', { name: 'Run' }).click();
    const tab = await opened;
    await tab.getByText(/^Showing 1 to/).waitFor();
    return tab;
  };
  const services = await run('App Services');
  await run('Monthly Troubles');
  // Another report has been run since, so this tab must come back with its own report and not with
  // the latest.
  await services.reload();
  await services.getByRole('columnheader', { name: 'User Codes Management' }).waitFor();
  await services.getByRole('img', { name: 'Yes' }).first().waitFor();
});
