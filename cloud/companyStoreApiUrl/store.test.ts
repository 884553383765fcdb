/*
 * Runs the store's routes end to end against the test cloud: acts as different people with as(),
 * flips console switches with turn(), and reads the outcome back, often through another API than
 * the one that made the change. The tests lean on the dealer 741 and on a reset before each of
 * them, so they can name fixed ids and prices.
 */
import type { StoreItem } from '@/common/api/store';
import { beforeEach, expect, test } from 'vitest';
import { testCloud } from '../core/testing';

const { call, as, turn } = testCloud();
// Tests change prices, orders and the clock, so without the reset a test would depend on those
// before it.
beforeEach(() => turn('reset'));

const STORE = 'companyStoreApiUrl/api/v1/dealers/741';
/**
 * Counts from the real time rather than from the world's clock, so two calls with 2 don't add up
 * to 4.
 */
const minutesOn = (minutes: number) => turn('clock', { now: new Date(Date.now() + minutes * 60_000).toISOString() });

test('an order is priced, mailed, approved by a manager and shipped as a system', async () => {
  const ada = await as('admin@example.com');
  const { items } = (await ada('GET', `${STORE}/items`)).data;
  const price = (item: StoreItem) => (item.part_number === 'ZN40-KIT' ? { ...item, price: '199.99' } : item);
  expect((await ada('PUT', `${STORE}/items`, { items: items.map(price) })).status).toBe(200);
  await turn('order', { parts: 'ZN40-KIT', state: 'WA', contract: 12 });
  const [mail] = (await call('GET', 'console/outbox')).data;
  // 199.99 for the kit plus 16 of tax makes 215.99; the contract's price isn't part of the total.
  expect(mail).toMatchObject({ to: 'store@example.com', text: expect.stringContaining('Total: $215.99') });

  const mia = await as('manager@example.com');
  // The large per_page keeps the newest order, which comes last, on the first page.
  const { orders } = (await mia('GET', `${STORE}/orders?status=all&per_page=100000`)).data;
  const bought = orders.at(-1);
  expect(bought).toMatchObject({ status: 'unapproved', total: 215.99, sales_tax: 16 });
  const approve = `${STORE}/orders/${bought.id}/approve`;
  expect((await mia('PUT', approve, {})).data.order).toMatchObject({ id: bought.id, status: 'approved' });
  expect((await mia('PUT', approve, {})).status).toBe(422); // it can be decided only once

  // Shipping goes by the world's clock, which has to move on before the system shows up among the
  // shipments.
  await minutesOn(2);
  const shipments = (await mia('GET', 'dealerApiUrl/api/v1/dealers/741/OrdersSummary')).data;
  const { CustomerId, ControlSystemId } = shipments.at(-1);
  const { control_system } = (await ada('GET', `apiUrl/v2/control_systems/${ControlSystemId}`)).data;
  expect(control_system.panels).toMatchObject([{ account_number: 9000, account_prefix: 1, hardware_model: 'ZN40' }]);
  // Looks into the panel's own memory, to see that the programming reached it and not just the
  // cloud's records.
  expect((await call('GET', `console/memory?panel=${ControlSystemId}`)).data).toContainEqual(
    expect.objectContaining({ concept: 'communication', fields: expect.objectContaining({ rec_ip: '203.0.113.21' }) }),
  );
  const { customer } = (await ada('GET', `apiUrl/v2/customers/${CustomerId}`)).data;
  const { first_name, last_name } = bought.billing_address;
  expect(customer).toMatchObject({ access_type: 'company_store', name: `${first_name} ${last_name}` });
});

// Each row changes one field of an order that is otherwise made of the switch's defaults, so the
// one error must name that field.
test.each([
  ['what is not offered', { parts: 'DC-2' }, 'parts'],
  ['where the store does not sell', { state: 'TX' }, 'state'],
  ['from who has no store', { dealer: 381 }, 'dealer'],
  ['for a term that is not offered', { contract: 24 }, 'contract'],
])('nobody can buy %s', async (_, fields, wrong) => {
  const { status, data } = await call('POST', 'console/order', fields);
  expect([status, Object.keys(data.errors)]).toEqual([422, [wrong]]);
});

test('sales are counted from the orders, without the declined', async () => {
  const ada = await as('admin@example.com');
  const year = new Date().getFullYear();
  const path = `${STORE}/orders/sales_statistics?begin=${year}-01-01&end=${year}-12-31&time_grouping=year`;
  const sum = async () => (await ada('GET', path)).data.statistics[0].gross_sales_with_tax;
  const before = await sum();
  await turn('order', { parts: 'KP-7' });
  const { orders } = (await ada('GET', `${STORE}/orders`)).data;
  // The new order counts while it is unapproved. Adding 99 in floating point can miss by a hair,
  // so this compares to two decimals; the sum after the decline is made of the same cents as
  // before and must match exactly.
  expect(await sum()).toBeCloseTo(before + 99, 2);
  await ada('PUT', `${STORE}/orders/${orders.at(-1).id}/decline`, {});
  expect(await sum()).toBe(before);
});

test('one contract a term, one location at least, and no price below the least', async () => {
  const ada = await as('admin@example.com');
  const refused = async (method: string, path: string, body?: object) =>
    expect((await ada(method, `${STORE}/${path}`, body)).status).toBe(422);
  const contract = { available: true, length_of_service: 12, base_price: '19.95' };
  // Refused for its term alone: the same contract with 24 is accepted below.
  await refused('POST', 'monitoring_contracts', { monitoring_contract: contract });
  const made = await ada('POST', `${STORE}/monitoring_contracts`, {
    monitoring_contract: { ...contract, length_of_service: 24 },
  });
  expect(made.data.monitoring_contract).toMatchObject({ id: expect.any(Number), base_price: 19.95 });
  await refused('DELETE', 'installation_centers/146001');
  await refused('PUT', 'items', { items: [{ part_number: 'KP-7', available: true, price: 0.5 }] });
  await refused('PUT', 'items', { items: [{ part_number: 'KP-7', available: true, price: '' }] });
  // The 0.5 that the store refuses passes here, as the least price in the sales app is 0.
  const app = { items: [{ part_number: 'KP-7000', available: true, price: 0.5 }] };
  expect((await ada('PUT', `${STORE}/sales_app_items`, app)).status).toBe(200);
});

test('who may see and change what a dealer sells', async () => {
  const status = async (email: string, method: string, path: string, body?: object) =>
    (await (await as(email))(method, path, body)).status;
  const settings = { dealer: { email: 'mine@example.com' } };
  expect(await status('manager@example.com', 'GET', STORE)).toBe(200);
  expect(await status('operator@example.com', 'GET', `${STORE}/items`)).toBe(200);
  expect(await status('operator@example.com', 'PUT', STORE, settings)).toBe(403);
  expect(await status('tech@example.com', 'GET', `${STORE}/orders`)).toBe(403);
  // An admin of another dealer gets 404 rather than 403, as if dealer 741 didn't exist.
  expect(await status('admin@example.net', 'GET', STORE)).toBe(404);
  // A dealer without a store has no items, which is no error.
  const hal = await as('admin@example.net');
  const harbrook = await hal('GET', 'companyStoreApiUrl/api/v1/dealers/381/sales_app_items');
  expect(harbrook).toEqual({ status: 200, data: { items: [] } });
  expect(await status('kvr.support@example.org', 'PUT', `${STORE}/orders/106001/approve`, {})).toBe(403);
});

test('the number that the maker gives a dealer is the same in all its records', async () => {
  const ada = await as('admin@example.com');
  const kay = await as('kvr.admin@example.org');
  await ada('PUT', STORE, { dealer: { cms_account_number: 'MINE' } });
  // The number sent by a dealer's own admin has been dropped, while the one from the maker's admin
  // below is kept.
  expect((await ada('GET', STORE)).data.dealer.cms_account_number).toBe('CMS741');
  await kay('PUT', STORE, { dealer: { cms_account_number: 'CMS999' } });
  expect((await ada('GET', 'apiUrl/v2/dealers/741')).data.dealer.cms_account_number).toBe('CMS999');
});
