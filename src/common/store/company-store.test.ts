/*
 * Runs the store services against one test cloud that all tests share, and records each request
 * that isn't a GET. Before each test the cloud is reset, the administrator enters and the record
 * of writes is emptied, so a test sees only its own writes. Most tests read records, edit them in
 * place as a screen would, save them, and then check the writes, the alerts or a second reading.
 */
import { transport } from '@/common/api/http';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { beforeEach, expect, test } from 'vitest';
import { testCloud } from '../../../cloud/core/testing';
import { CompanyStoreService } from './company-store-service';
import { OnDemandService } from './on-demand-service';
import { CustomItem, MonitoringContract } from './records';
import { StoreDashboardService } from './store-dashboard-service';

const { fetch, as, turn } = testCloud();
const writes: string[] = [];
transport.send = (request) => {
  const { method, url } = request;
  // Keeps the method and the last two parts of the path, as in `PUT custom_items/10`, so the tests
  // needn't know the host or the dealer's part of the path.
  if (method !== 'GET') writes.push(`${method} ${new URL(url).pathname.split('/').slice(-2).join('/')}`);
  return fetch(request);
};

/**
 * Sets both the token that requests carry and the user that `UserService` answers for. Were only
 * one changed, rights checked here and rights checked by the cloud would belong to different
 * people.
 */
async function enter(email: string): Promise<void> {
  const { user } = await as(email);
  transport.auth_token = user.authentication_token;
  UserService.setUser(user);
}
beforeEach(async () => {
  await turn('reset');
  await enter('admin@example.com');
  // Emptied last, so nothing from the preparation counts as a write of the test.
  writes.length = 0;
});

test('what was typed into a part that a colleague has deleted is told, and the others are saved', async () => {
  const { custom_items } = await CompanyStoreService.getSalesappCustomItems(741);
  const [cable, watch] = custom_items;
  // The list was read before this, so it still holds the deleted item, just as a screen that is
  // already open would.
  await CompanyStoreService.removeSalesappCustomItem(741, cable.id!);
  Object.assign(cable, { title: 'Cable, 20 m' });
  Object.assign(watch, { title: 'Day Watch' });
  await CompanyStoreService.updateAllSalesappCustomItems(741, custom_items);
  // `splice(0)` also empties the shared list, which the hook above doesn't do.
  expect(alerts.splice(0)).toMatchObject([{ type: 'warning', text: expect.stringContaining('Cable, 20 m') }]);
  const { custom_items: now } = await CompanyStoreService.getSalesappCustomItems(741);
  // The deleted item must not be created again by the save.
  expect(now.map(({ title }) => title)).toEqual(['Day Watch', 'Window Sticker']);
});

test('own items and on-demand prices are sent only when they were changed', async () => {
  const { custom_items } = await CompanyStoreService.getSalesappCustomItems(741);
  const tiers = await OnDemandService.getOnDemandTierData(741);
  custom_items[0].price = '45.00';
  tiers[0].Rate = '9.95' as never; // what a field makes of it
  await CompanyStoreService.updateAllSalesappCustomItems(741, custom_items);
  await OnDemandService.updateOnDemandTiers(tiers);
  // Text such as '45.00' is settled into a number before it is compared, so an unchanged price
  // leads to no request at all.
  expect(writes).toEqual([]);

  custom_items[1].title = 'Day Watch';
  tiers[2].Enabled = true;
  await CompanyStoreService.updateAllSalesappCustomItems(741, custom_items);
  await OnDemandService.updateOnDemandTiers(tiers);
  // One request for each changed record, although the whole lists were handed over.
  expect(writes).toEqual(['PUT custom_items/10', 'PUT DealerCharges/126003']);
});

test('the settings begin with all that the channel has; who works for the maker gets no payment status', async () => {
  const store = await CompanyStoreService.companyStoreGetAll(741, 'costore');
  // This dealer has no account at the payment service, so its 404 arrives as `stripe_connected:
  // false`. The user below gets undefined instead, because the service isn't asked.
  expect(store).toMatchObject({ stripeData: { dealer: { velsor_id: 741, stripe_connected: false } } });
  expect([store.itemsData?.items.length, store.contractsData?.length, store.customItemsData]).toEqual([
    5,
    2,
    undefined,
  ]);
  await enter('kvr.admin@example.org');
  const app = await CompanyStoreService.companyStoreGetAll(741, 'pellora');
  expect([app.itemsData?.items.length, app.customItemsData?.custom_items.length, app.stripeData]).toEqual([
    6,
    3,
    undefined,
  ]);
  await enter('admin@example.com');
  await turn('calls', { path: 'paymentServiceApiUrl', status: 500 });
  // A 500 must not pass for an unconnected account, and it rejects the whole reading although the
  // other parts could be read.
  await expect(CompanyStoreService.companyStoreGetAll(741, 'costore')).rejects.toMatchObject({ status: 500 });
});

test('the address to connect an account brings the way back whole', () => {
  const back = 'https://site.example/#/app/dealers/741/store/edit?stripe_success=true&a=b';
  // `searchParams` decodes once, so equality proves that the `#`, `?` and `&` of the return
  // address all stayed inside the one parameter.
  expect(new URL(CompanyStoreService.getStripeURI(back)).searchParams.get('redirect_uri')).toBe(back);
});

test('orders know the first shipment that was made for them', async () => {
  const { orders = [] } = await StoreDashboardService.getOrdersForDealer(741);
  const find = (id: number) => orders.find((order) => order.id === id);
  expect(find(106_002)?.shipment_info).toMatchObject({ ControlSystemId: 5024, SerialNumber: '00005024' });
  // The key itself must be absent; a key with the value undefined would fail here.
  expect(find(106_001)).not.toHaveProperty('shipment_info');
  await turn('calls', { path: 'OrdersSummary', status: 500 });
  await expect(StoreDashboardService.getOrdersForDealer(741)).rejects.toMatchObject({ status: 500 });

  await turn('order', { parts: 'KP-7' });
  const { statistics } = await StoreDashboardService.getSalesStatistics(741, 'month');
  expect(statistics[0].gross_sales_with_tax).toBeGreaterThanOrEqual(99);
});

test('new records have their defaults, and keep what they do not know', () => {
  // JSON drops undefined but keeps null, so this shows that `id` and `length_of_service` really
  // start as null.
  expect(JSON.parse(JSON.stringify(new MonitoringContract()))).toEqual({
    id: null,
    available: false,
    length_of_service: null,
    base_price: 0,
    additional_automation: 0,
    additional_cameras: 0,
    additional_cellular: 0,
  });
  // A given value wins over the default, `sales_tax_type` is filled in, and the unknown `colour`
  // is kept.
  const item = new CustomItem({ title: 'Cable', colour: 'red' } as object);
  expect(item).toMatchObject({ title: 'Cable', sales_tax_type: 'taxable', colour: 'red' });
});
