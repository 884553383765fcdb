/*
 * Tests `useOrders` without a page, against a test cloud and with a manager signed in for dealer
 * 741. `openDesk` loads the orders and waits until they can be decided. The tests then decide
 * order 106001, with or without a fault, and compare its status with the alerts. These alerts are
 * shared by all tests, so they are emptied before each one.
 */
import { transport } from '@/common/api/http';
import type { StoreOrder } from '@/common/api/store-orders';
import { DealerService } from '@/common/customers/dealer-service';
import { UserService } from '@/common/session/user-service';
import { StoreDashboardService } from '@/common/store/store-dashboard-service';
import { type Alert, alerts } from '@/common/ui/alerts';
import { flushPromises } from '@vue/test-utils';
import { beforeEach, expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { testCloud } from '../../../../cloud/core/testing';
import { useOrders } from './orders';

const { fetch, as, turn } = testCloud();
transport.send = fetch;

beforeEach(async () => {
  await turn('reset');
  alerts.length = 0;
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { user } = await as('manager@example.com');
  UserService.auth_token = user.authentication_token;
  UserService.user = user;
  // `useOrders` reads the dealer's id once, when it is called, so the dealer has to be set by
  // then.
  await UserService.setDealerInfo(new DealerService({ dealer_id: 741 }));
});

async function openDesk() {
  // There is no component here, so the scope owns the computed values and other effects.
  const page = effectScope().run(useOrders)!;
  const orders = await page.load();
  // `load` doesn't wait for the store settings. Until they are there, `canDecide` is false for
  // every order.
  await vi.waitFor(() => expect(page.canDecide(orders[0])).toBe(true));
  return { page, orders, order: orders.find(({ id }) => id === 106_001)! };
}

test('only waiting orders of the company store can be decided, and only once', async () => {
  const { page, orders, order } = await openDesk();
  expect(orders.filter(page.canDecide)).toEqual([order]);
  // Watched only from here on, so that requests made while opening don't count.
  const sales = vi.spyOn(StoreDashboardService, 'getSalesStatistics');
  await page.decide(order, 'decline');
  expect([order.status, orders.some(page.canDecide)]).toEqual(['declined', false]);
  expect(sales.mock.calls.map(([, span]) => span)).toEqual(['month', 'year']); // the order no longer counts
  expect(alerts).toEqual([{ type: 'success', text: 'Order 106001 was denied.' }]);
});

// In the first case the order is read again and found approved, which counts as success. In the
// second it is still unapproved, so the failure is shown.
test.each<[string, object, StoreOrder['status'], Alert['type']]>([
  ['is done though its answer was lost counts', { status: 0, done: true }, 'approved', 'success'],
  ['failed can be tried again', { status: 500 }, 'unapproved', 'error'],
])('an approval that %s', async (_, fault, status, told) => {
  const { page, order } = await openDesk();
  await turn('calls', { path: 'orders/106001/approve', ...fault });
  await page.decide(order, 'approve');
  // `decide` doesn't wait for the sales to be read again. This lets that finish, so an unexpected
  // alert would be noticed.
  await flushPromises();
  expect([order.status, ...alerts.map(({ type }) => type)]).toEqual([status, told]);
});

test("a user who decides after a colleague sees the colleague's decision", async () => {
  const { page, order } = await openDesk();
  const colleague = await as('admin@example.com');
  // Changes the order in the cloud only. The page still has it as unapproved.
  await colleague('PUT', 'companyStoreApiUrl/api/v1/dealers/741/orders/106001/decline');
  await page.decide(order, 'approve');
  expect([order.status, alerts.map(({ text }) => text)]).toEqual(['declined', ['Error approving order.']]);
});

test("sales that can't be read are not shown as zero", async () => {
  // Set before the desk opens, so that it affects the first reading. One failed sum is enough for
  // both to show "N/A", since `Promise.all` rejects as a whole.
  await turn('calls', { path: 'sales_statistics', status: 500 });
  const { page } = await openDesk();
  await vi.waitFor(() => expect(page.sales).toEqual({ month: 'N/A', year: 'N/A' }));
  expect(alerts.map(({ text }) => text)).toEqual(['Could not get sales statistics.']);
});
