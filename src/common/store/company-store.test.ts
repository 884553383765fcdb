import { wire } from '@/common/api/http';
import { UserService } from '@/common/session/user-service';
import { beforeEach, expect, test } from 'vitest';
import { testCloud } from '../../../cloud/core/testing';
import { CompanyStoreService } from './company-store-service';
import { OnDemandService } from './on-demand-service';
import { CustomItem, MonitoringContract } from './records';
import { StoreDashboardService } from './store-dashboard-service';

const { fetch, as, turn } = testCloud();
const writes: string[] = [];
wire.send = (request) => {
  const { method, url } = request;
  if (method !== 'GET') writes.push(`${method} ${new URL(url).pathname.split('/').slice(-2).join('/')}`);
  return fetch(request);
};

async function enter(email: string): Promise<void> {
  const { user } = await as(email);
  wire.auth_token = user.authentication_token;
  UserService.setUser(user);
}
beforeEach(async () => {
  await turn('reset');
  await enter('admin@example.com');
  writes.length = 0;
});

test('a price saved here leaves the one that a colleague has set meanwhile', async () => {
  const { items } = await CompanyStoreService.getDealerItems(741);
  const price = (list: typeof items, part: string) => list.find(({ part_number }) => part_number === part)!;
  const { items: theirs } = await CompanyStoreService.getDealerItems(741);
  price(theirs, 'SM-1').price = '55.00';
  await CompanyStoreService.modifyItems(741, theirs);

  price(items, 'KP-7').price = '95.50';
  price(items, 'SM-1').price = '49.00'; // typed as it was
  const { items: now } = await CompanyStoreService.modifyItems(741, items);
  expect([price(now, 'KP-7').price, price(now, 'SM-1').price]).toEqual([95.5, 55]);

  const { dealer } = await CompanyStoreService.getDealerStoreSettings(741);
  const { dealer: other } = await CompanyStoreService.getDealerStoreSettings(741);
  await CompanyStoreService.modifyDealerStoreSettings(
    741,
    Object.assign(other, { theme_name: 'Night', sales_states: ['WA', 'CA', 'TX'] }),
  );
  const sent = Object.assign(dealer, { email: 'new@example.com', sales_states: ['OR', 'CA', 'AK'] });
  expect(await CompanyStoreService.modifyDealerStoreSettings(741, sent)).toMatchObject({
    email: 'new@example.com',
    theme_name: 'Night',
    sales_states: ['CA', 'TX', 'AK'],
  });
});

test('two people may change the same custom part at a time', async () => {
  const [mine, theirs] = [0, 1].map(async () => (await CompanyStoreService.getSalesappCustomItems(741)).custom_items);
  (await theirs)[0].price = '50.00';
  await CompanyStoreService.updateAllSalesappCustomItems(741, await theirs);
  (await mine)[0].title = 'Cable, 20 m';
  await CompanyStoreService.updateAllSalesappCustomItems(741, await mine);
  const { custom_items } = await CompanyStoreService.getSalesappCustomItems(741);
  expect(custom_items[0]).toMatchObject({ title: 'Cable, 20 m', price: 50 });

  await CompanyStoreService.removeSalesappCustomItem(741, 1);
  await CompanyStoreService.updateAllSalesappCustomItems(741, await mine); // what is gone can't be saved any more
});

test('own items and on-demand prices are sent only when they were changed', async () => {
  const { custom_items } = await CompanyStoreService.getSalesappCustomItems(741);
  const tiers = await OnDemandService.getOnDemandTierData(741);
  custom_items[0].price = '45.00';
  tiers[0].Rate = '9.95' as never; // what a field makes of it
  await CompanyStoreService.updateAllSalesappCustomItems(741, custom_items);
  await OnDemandService.updateOnDemandTiers(tiers);
  expect(writes).toEqual([]);

  custom_items[1].title = 'Day Watch';
  tiers[2].Enabled = true;
  await CompanyStoreService.updateAllSalesappCustomItems(741, custom_items);
  await OnDemandService.updateOnDemandTiers(tiers);
  expect(writes).toEqual(['PUT custom_items/10', 'PUT DealerCharges/126003']);
});

test('the settings begin with all that the channel has; who works for the maker gets no payment status', async () => {
  const store = await CompanyStoreService.companyStoreGetAll(741, 'costore');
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
  await expect(CompanyStoreService.companyStoreGetAll(741, 'costore')).rejects.toMatchObject({ status: 500 });
});

test('the address to connect an account brings the way back whole', () => {
  const back = 'https://site.example/#/app/dealers/741/store/edit?stripe_success=true&a=b';
  expect(new URL(CompanyStoreService.getStripeURI(back)).searchParams.get('redirect_uri')).toBe(back);
});

test('orders know the first shipment that was made for them', async () => {
  const { orders = [] } = await StoreDashboardService.getOrdersForDealer(741);
  const find = (id: number) => orders.find((order) => order.id === id);
  expect(find(106_002)?.shipment_info).toMatchObject({ ControlSystemId: 5024, SerialNumber: '00A05024' });
  expect(find(106_001)).not.toHaveProperty('shipment_info');
  await turn('calls', { path: 'OrdersSummary', status: 500 });
  await expect(StoreDashboardService.getOrdersForDealer(741)).rejects.toMatchObject({ status: 500 });

  await turn('order', { parts: 'KP-7' });
  const { statistics } = await StoreDashboardService.getSalesStatistics(741, 'month');
  expect(statistics[0].gross_sales_with_tax).toBeGreaterThanOrEqual(99);
});

test('new records have their defaults, and keep what they do not know', () => {
  expect(JSON.parse(JSON.stringify(new MonitoringContract()))).toEqual({
    id: null,
    available: false,
    length_of_service: null,
    base_price: 0,
    additional_automation: 0,
    additional_cameras: 0,
    additional_cellular: 0,
  });
  const item = new CustomItem({ title: 'Cable', colour: 'red' } as object);
  expect(item).toMatchObject({ title: 'Cable', sales_tax_type: 'taxable', colour: 'red' });
});
