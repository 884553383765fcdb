/*
 * Runs the system tests of a panel from the phone. Each case enters through the list of tests,
 * because the state shown there matters as much as the test's own screen: a running test must
 * remain visible and block the others. Zone events are fed in from outside while a walk test runs.
 * The communication test is compared on two panels that differ in how many paths they can test
 * together.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { endWork, flip, openPhone, slowDown, useBrowser } from './browser';

useBrowser();

const TESTS = 'System Tests';
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const openTest = (page: Page, name: string) => page.getByText(name, { exact: true }).click();
/**
 * Looks only inside the page body and takes the first item containing the text, so equal texts
 * elsewhere do not count.
 */
const row = (page: Page, name: string) => page.locator('.q-page .q-item').filter({ hasText: name }).first();

async function openTests(customer: number, id: number): Promise<Page> {
  const page = await openPhone(
    'tech@example.com',
    `/dealer/741/customer/${customer}/controlsystem/${id}/tech-tools/${id}`,
  );
  await openTest(page, TESTS);
  return page;
}

test('a wireless test goes on while its screen is closed, locks the others, and ends with its last zone', async () => {
  const page = await openTests(2002, 5013);
  await openTest(page, 'Wireless Test');
  await press(page, 'Start Test');
  await page.getByRole('button', { name: 'End Test' }).waitFor();
  // Called while the test is running and before its screen is closed, so that the list can be seen
  // with a test in progress. The matching endWork comes after the screen is open again.
  await slowDown();
  await press(page, 'Back');
  await row(page, 'Wireless Test').getByText('Testing').waitFor();
  await expect.poll(() => row(page, 'Standard Walk Test').getAttribute('aria-disabled')).toBe('true');
  await openTest(page, 'Wireless Test');
  await endWork();
  await page.getByText('6 of 6').waitFor();
  // The start button returns without End Test having been pressed: the sixth of six zones finishes
  // the test.
  await page.getByRole('button', { name: 'Start Test' }).waitFor();
  await press(page, 'Back');
  await row(page, 'Wireless Test').getByText('Passed').waitFor();
});

test('a zone that was opened and closed at once has reported, and missing zones are marked', async () => {
  const page = await openTests(2001, 5001);
  await openTest(page, 'Standard Walk Test');
  await press(page, 'Start Test');
  await page.getByRole('button', { name: 'End Test' }).waitFor();
  // The zone is closed again right after opening, so its present state says nothing. The row must
  // show that it reported in between.
  for (const open of [true, false]) await flip('zone', { id: 5001, number: 7, open });
  await row(page, 'ZONE 7').getByText('Reported').waitFor();
  await press(page, 'End Test');
  // Zone 8 was not touched, and only the end of the test turns that into a missing zone.
  await row(page, 'ZONE 8').getByText('Missing').waitFor();
  await page.getByRole('switch', { name: 'Only missing' }).click();
  // Zone 7 reported, so the filter has to remove it from the list.
  await expect.poll(() => row(page, 'ZONE 7').count()).toBe(0);
});

test('a large panel tests one path at a time, a small one both', async () => {
  const page = await openTests(2001, 5001);
  const marks = () => page.getByRole('checkbox', { checked: true }).count();
  await openTest(page, 'Communication Test');
  await row(page, 'Cellular').click();
  await page.getByRole('checkbox', { name: 'Cellular', checked: true }).waitFor();
  // Choosing Cellular must clear any other mark, which leaves exactly one.
  expect(await marks()).toBe(1);
  // The panel number occurs more than once in the address, hence replaceAll. Cutting off the last
  // part leads to the tools of panel 5007 and not straight into its communication test.
  await page.goto(page.url().replaceAll('5001', '5007').replace('/com-test', ''));
  await openTest(page, TESTS);
  await openTest(page, 'Communication Test');
  // Nothing was clicked on this panel, so both paths are marked from the start.
  await expect.poll(marks).toBe(2);
});
