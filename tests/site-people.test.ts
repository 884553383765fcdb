/*
 * Changes users and custom roles in the browser and checks what comes of it, in one test also in a
 * second session of the user concerned. The steps within a test build on each other: a role has to
 * be given before its limits can be seen or it can be taken away. Some saves are refused first, so
 * that going on from an error is tested along with the result.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { flip, openSite, useBrowser } from './browser';

useBrowser();

const PEOPLE = '/app/dealers/741/personnel';
const ROLES = `${PEOPLE}/custom-roles`;
const rowOf = (page: Page, text: string) => page.getByRole('row').filter({ hasText: text });
async function choose(page: Page, field: Locator, option: string): Promise<void> {
  await field.click();
  await page.getByRole('option', { name: option, exact: true }).click();
}

test('a user gets the limits of their custom role, and a chosen other role when it is taken from them', async () => {
  const ada = await openSite('admin@example.com', PEOPLE);
  await ada.getByRole('link', { name: 'sales@example.com' }).click();
  // This address belongs to another user. The save is refused, and the same field, now found by
  // its error, gets the old address back.
  await ada.getByLabel('Email').fill('tech@example.com');
  await ada.getByRole('button', { name: 'Save' }).click();
  await ada
    .locator('.q-field')
    .filter({ hasText: 'Has Already Been Taken' })
    .getByLabel('Email')
    .fill('sales@example.com');
  await choose(ada, ada.getByLabel('Role'), 'View Only');
  await ada.getByRole('button', { name: 'Save' }).click();
  await rowOf(ada, 'sales@example.com').getByText('View Only').waitFor();

  const sal = await openSite('sales@example.com', PEOPLE);
  await rowOf(sal, 'tech@example.com').waitFor();
  // The row awaited above shows that the list has loaded; an empty page would have no such buttons
  // either.
  await expect.poll(() => sal.getByRole('button', { name: /Add|Reset|Delete/ }).count()).toBe(0);

  await ada.goto(ada.url().replace(PEOPLE, `${ROLES}/1105/edit`));
  // The click takes the role away from its user, so saving opens a dialog that asks for another
  // role.
  await ada.getByLabel('Assign to sales@example.com').click();
  await ada.getByRole('button', { name: 'Save' }).click();
  await choose(ada, ada.getByRole('dialog').getByRole('combobox'), 'Sales Manager');
  await ada.getByRole('button', { name: 'Continue' }).click();
  await ada.getByRole('button', { name: 'Add Role' }).waitFor();
  await ada.goto(ada.url().replace(/#.*/, `#${PEOPLE}`));
  await rowOf(ada, 'sales@example.com').getByText('Sales Manager').waitFor();
});

test('a new role is not created twice, neither after a lost answer nor if some users could not get it', async () => {
  const page = await openSite('admin@example.com', `${ROLES}/new`);
  const save = page.getByRole('button', { name: 'Save' });
  await page.getByLabel('Name').fill('Night');
  await page.getByLabel('Start Time').fill('10 pm');
  await page.getByLabel('End Time').fill('6 am');
  await page.getByLabel('Every Day').click();
  await page.getByRole('checkbox', { name: 'Tradewell', exact: true }).click();
  await page.getByLabel('Assign to tech@example.com').click();
  // 6 am comes before 10 pm on the same day, so this span over midnight is refused; 11 pm passes.
  await save.click();
  await page.getByText('Must be later than the start time').waitFor();

  await page.getByLabel('End Time').fill('11 pm');
  // The POST ends with status 0, the lost answer of the title. The page reports that it couldn't
  // create the role, and saving again must not add a second Night.
  await flip('calls', { path: '741/roles', method: 'POST', status: 0, done: true });
  await save.click();
  await page.getByText('Unable to Create Role: Night').waitFor();
  // Now adding the user fails, and the page names who was not changed. The last save has to finish
  // this as an update of the role.
  await flip('calls', { path: 'add/users', status: 500 });
  await save.click();
  await page.getByText('Not Changed: tech@example.com').waitFor();
  await save.click();
  await page.getByText('Updated Role: Night').waitFor();
  await page.getByRole('button', { name: 'Add Role' }).waitFor();
  await expect.poll(() => page.getByRole('link', { name: 'Night' }).count()).toBe(1);
});

test('who may not see the list of personnel returns from their own settings to the page before', async () => {
  const page = await openSite('operator@example.com', '/app/dealers/741/customers/2002');
  await page.getByRole('button', { name: 'Your account' }).click();
  await page.getByRole('menu').getByText('Settings').click();
  await page.getByRole('heading', { name: 'operator@example.com' }).waitFor();
  // Back leads to the customer from which the settings were opened, as the list of personnel is
  // closed to this user.
  await page.getByRole('main').getByRole('button', { name: 'Back' }).click();
  await page.getByRole('heading', { name: "O'Neil" }).waitFor();
});

test('an administrator with a custom role can add another one only with such a role', async () => {
  const olga = await openSite('office@example.com', `${PEOPLE}/new`);
  await olga.getByLabel('First Name').fill('Nia');
  await olga.getByLabel('Last Name').fill('Coe');
  await olga.getByLabel('Email').fill('nia@example.com');
  await olga.getByLabel('Role').click();
  // Administrator stays in the list but can't be chosen, while the custom role Office can.
  await expect
    .poll(() => olga.getByRole('option', { name: 'Administrator' }).getAttribute('aria-disabled'))
    .toBe('true');
  await olga.getByRole('option', { name: 'Office', exact: true }).click();
  await olga.getByRole('button', { name: 'Save' }).click();
  await rowOf(olga, 'nia@example.com').getByText('Office').waitFor();
});
