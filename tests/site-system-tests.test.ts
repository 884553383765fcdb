/*
 * Runs the system tests of a panel through their tabs. A wireless test is started, left for
 * another page and found again at its end, then a communication test is refused once and repeated.
 * The order matters: the pace is changed only after the first test has visibly started.
 */
import { expect, test } from 'vitest';
import { endWork, flip, openSite, slowDown, useBrowser } from './browser';

useBrowser();

test('a running test locks the others, survives a visit to another page, and ends with its last zone', async () => {
  const page = await openSite(
    'admin@example.com',
    '/app/customers/2002/control_systems/5013/panels/5013/programming/system_tests.html',
  );
  const tab = (name: string) => page.getByRole('tab', { name });
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await tab('Wireless Test').click();
  await press('Start Test');
  await page.getByRole('button', { name: 'End Test' }).waitFor();
  await slowDown();
  await expect.poll(() => tab('Communication Test').getAttribute('aria-disabled')).toBe('true');

  await page.getByRole('link', { name: 'System Information' }).click();
  await page.getByRole('heading', { name: "O'Neil Home" }).first().waitFor();
  await page.getByRole('link', { name: 'System Tests' }).click();
  await endWork();
  await page.getByText('6 of 6 zones have reported').waitFor();
  // Nobody chose this tab since the return to the page, so the page itself must have selected the
  // test that was running.
  await page.getByRole('tab', { name: 'Passed Wireless Test', selected: true }).waitFor();

  await tab('Communication Test').click();
  await page.getByRole('checkbox', { name: 'Network' }).click();
  // The refusal applies to one start: the same button, pressed again without another `flip`, leads
  // to a good result.
  await flip('jobs', { id: 5013, result: 'error', message: 'Busy' });
  await press('Start Test');
  await page.getByText('Error Starting Communication Test. - Busy').waitFor();
  await press('Start Test');
  await page.getByText('Network Communication Good').waitFor();
});
