/*
 * Checks that the figures follow additions and deletions, and who may read them. The first test
 * reads four fields, adds a customer with a system, deletes the system, and compares each reading
 * with the first. The others read the sum of all dealers and try addresses as several callers. The
 * world is reset before each test, as the expected totals depend on its initial state.
 */
import { beforeEach, expect, test } from 'vitest';
import { testCloud } from '../../core/testing';

const { as, turn } = testCloud();
beforeEach(() => turn('reset'));

const list = (name: string, dealer = 741) => `reportsApiUrl/api/v1/dealers(${dealer})/hv.GetBa${name}()`;
const THIS_YEAR = new Date().getUTCFullYear();
const THIS_MONTH = new Date().getUTCMonth() + 1;

test('additions and deletions change the figures of their month, of their year and in total at once', async () => {
  const ada = await as('admin@example.com');
  async function read(name: string, field: string) {
    // Asks for three periods: year 0 is the total, month 0 is the whole year, and the third is
    // this month.
    const $filter = `year eq 0 or (year eq ${THIS_YEAR} and (month eq 0 or month eq ${THIS_MONTH}))`;
    const { data } = await ada('GET', `${list(name)}?$filter=${encodeURIComponent($filter)}`);
    return data.value.map((row: Record<string, number>) => row[field]);
  }
  const fields = [
    ['AccountOverviews', 'customers'],
    ['AccountOverviews', 'systems'],
    ['AccountOverviews', 'systems_deleted'],
    ['Systems', 'zn_40'],
  ] as const;
  const readAll = () => Promise.all(fields.map(([name, field]) => read(name, field)));
  const before = await readAll();
  // Only the totals of customers and systems are fixed numbers. The other figures are compared
  // with this first reading.
  expect(before.map(([total]) => total).slice(0, 2)).toEqual([291, 1014]);

  const address = { country: 'US', address1: '1 Elm Street', city: 'Bend', state_province: 'OR', postal_code: '97701' };
  const customer = { name: 'Attic Ltd', email: 'attic@home.example.com', ...address };
  const { data } = await ada('POST', 'apiUrl/v2/dealers/741/customers', { customer });
  const panel = { name: 'ZN40 1-77', account_prefix: '1', account_number: '77', serial_number: '00A0BEEF' };
  const panels_attributes = [{ ...panel, comm_type: 'persistent', hardware_model: 'ZN40', software_version: '212' }];
  const created = await ada('POST', `apiUrl/v2/customers/${data.customer.id}/control_systems`, {
    control_system: { name: 'Attic', panels_attributes },
  });
  const after = await readAll();
  // Subtracts the first reading period by period: a total of customers that goes from 291 to 292
  // gives 1.
  const more = (now: number[][]) => now.map((row, place) => row.map((count, period) => count - before[place][period]));
  expect(more(after)).toEqual([
    [1, 1, 1],
    [1, 1, 1],
    [0, 0, 0],
    [1, 1, 1],
  ]);

  await ada('DELETE', `apiUrl/v2/control_systems/${created.data.control_system.id}`);
  // Still measured from the first reading: the customer stays, the system is added and taken away
  // again, and the deletion is counted.
  expect(more(await readAll())).toEqual([
    [1, 1, 1],
    [0, 0, 0],
    [1, 1, 1],
    [0, 0, 0],
  ]);
});

test('the figures of all dealers together include all systems', async () => {
  const kay = await as('kvr.admin@example.org');
  // More than the 1014 systems of dealer 741. The dealer in this address has no effect on a sum of
  // all.
  expect((await kay('GET', list('SystemTotals', 1))).data.value[0]).toMatchObject({ year: 0, total: 1044 });
});

const DASHBOARD = 'dealerApiUrl/api/v1/DealerDashboard';
// A missing right is answered with 403, a dealer out of the caller's reach with 404. The last row
// must succeed.
test.each([
  ['an operator', 'operator@example.com', list('Systems'), 403],
  ['an operator', 'operator@example.com', `${DASHBOARD}/SalesOverview/741`, 403],
  ['another dealer', 'admin@example.net', list('Systems'), 404],
  ['another dealer', 'admin@example.net', `${DASHBOARD}/DealerInformation/741`, 404],
  ['a dealer who asks for all', 'admin@example.com', list('SystemTotals'), 403],
  ['staff without the right', 'kvr.tech@example.org', list('SystemTotals'), 403],
  ['staff without the right', 'kvr.tech@example.org', 'dealerApiUrl/api/v1/ModemUpgrade/Statistics', 403],
  ['the parent', 'parent@example.net', `${DASHBOARD}/SalesOverview/801`, 200],
])('%s gets an answer or none: %s %s', async (_, email, path, status) => {
  expect((await (await as(email))('GET', path)).status).toBe(status);
});
