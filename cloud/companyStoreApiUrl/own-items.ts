/*
 * Lists, adds, changes and deletes the items a dealer has made for its sales app. Reading asks
 * viewedSeller, while the changing routes ask editedSeller, either directly or within itemOf().
 * POST and PUT send their fields through changed(), which settles the tax type and then checks,
 * and the result is stored after that.
 */
import type { CustomItemRecord } from '@/common/api/store';
import { editedSeller, viewedSeller } from '../access/selling';
import { bodyOf, type Call, routeGroup, sentOf } from '../access/service';
import { notFound } from '../core/errors';
import { atMost, between, check, oneOf, required, applyFields } from '../core/records';
import { customItems, type Own, withoutDealer } from '../world/store/catalogue';

const service = routeGroup();
const PATH = '/api/v1/dealers/:dealer/custom_items';

const BILLING = ['once', 'recurring'];
const TAXES = ['taxable', 'non_taxable'];

const answer = (row: Own<CustomItemRecord>) => ({ custom_item: withoutDealer(row) });

const own = (call: Call, dealer: number) => call.var.world.of(customItems).filter((one) => one.dealer_id === dealer);

/** Returns the item with the sent fields. A monthly charge is never taxed, and never free. */
function changed(before: Own<CustomItemRecord>, sent: object): Own<CustomItemRecord> {
  const item = applyFields({ ...before }, sent, ['dealer_id', 'application']);
  // Runs after the merge and before the check: recurring sent with taxable is stored as
  // non_taxable. Going back to once later leaves it non_taxable unless a new tax type is sent
  // along.
  if (item.billing_type === 'recurring') item.sales_tax_type = 'non_taxable';
  // A price of 0.5 passes for once and fails for recurring, whose least is 1.
  check(item, {
    title: [required, atMost(255)],
    price: [required, between(item.billing_type === 'recurring' ? 1 : 0, 999_999.99)],
    billing_type: [oneOf(...BILLING)],
    sales_tax_type: [oneOf(...TAXES)],
  });
  return item;
}

service.get(PATH, (call) => {
  const { id } = viewedSeller(call);
  const custom_items = own(call, id).map(withoutDealer);
  return call.json({ custom_items, billing_types: BILLING, sales_tax_types: TAXES });
});

service.post(PATH, async (call) => {
  const { id: dealer_id } = editedSeller(call, 'pellora');
  // title and price start as null, so the required checks make the caller send them.
  const blank: Own<CustomItemRecord> = {
    id: 0,
    dealer_id,
    title: null,
    price: null,
    available: false,
    billing_type: null,
    sales_tax_type: 'taxable',
    application: 'sales_app',
  };
  const item = changed(blank, await sentOf(call, 'custom_item'));
  return call.json(answer(call.var.world.of(customItems).add(item)), 201);
});

function itemOf(call: Call): Own<CustomItemRecord> {
  const { id } = editedSeller(call, 'pellora');
  const item = own(call, id).find((one) => one.id === Number(call.req.param('id')));
  if (!item) throw notFound();
  return item;
}
service.put(`${PATH}/:id`, async (call) => {
  const item = itemOf(call);
  return call.json(answer(Object.assign(item, changed(item, await bodyOf(call)))));
});
service.delete(`${PATH}/:id`, (call) => {
  // itemOf() runs before delete, so a missing permission or another dealer's item stops the
  // request with nothing removed.
  call.var.world.of(customItems).delete(itemOf(call).id);
  return call.json({});
});

export default service;
