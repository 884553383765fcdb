/*
 * Lists a dealer's orders, sums them up by period and lets an unapproved one be approved or
 * declined. The routes get their orders through ordersOf(), which does the access checks, so none
 * can skip them. A decision changes the stored order in place, and approval hands it on to
 * shipping.
 */
import type { SalesStatistics } from '@/common/api/store-orders';
import { toCents, toDollars } from '@/common/lib/money';
import { viewedSeller } from '../access/selling';
import { type Call, routeGroup } from '../access/service';
import { notFound, refuse } from '../core/errors';
import { sales } from '../world/store/orders';
import type { StoredOrder } from '../world/store/purchase';
import { shipSoon } from '../world/store/shipping';

const service = routeGroup();
const PATH = '/api/v1/dealers/:dealer/orders';

/** The orders of the dealer in the address, if the caller may see them. */
function ordersOf(call: Call): StoredOrder[] {
  const { id } = viewedSeller(call);
  call.var.caller.must('canViewOrderDetails', id);
  return call.var.world.of(sales).orders.filter(({ dealer }) => dealer.id === id);
}

service.get(PATH, (call) => {
  const { status = 'all', page = 1, per_page = 100 } = call.req.query();
  const found = ordersOf(call).filter((order) => status === 'all' || order.status === status);
  // Page 2 with 100 a page starts at index 100 and ends with 199; a page past the end gives an
  // empty list.
  const first = (Number(page) - 1) * Number(per_page);
  return call.json({ orders: found.slice(first, first + Number(per_page)) });
});

/**
 * Gives the day in local time, padded as in 2024-03-05, so that comparing two days as text also
 * puts them in order of time.
 */
const dayOf = (date: string) => {
  const at = new Date(date);
  return [at.getFullYear(), at.getMonth() + 1, at.getDate()].map((part) => String(part).padStart(2, '0')).join('-');
};

/** Sales by month or year, from `begin` to `end`. Declined orders don't count. */
service.get(`${PATH}/sales_statistics`, (call) => {
  // The default end '9' sorts after days such as 2024-12-31, so it sets no limit. Both bounds
  // belong to the range.
  const { begin = '', end = '9', time_grouping } = call.req.query();
  const sums = new Map<string, number>();
  for (const { status, created_at, total } of ordersOf(call)) {
    const day = dayOf(created_at);
    if (status === 'declined' || day < begin || day > end) continue;
    const period = day.slice(0, time_grouping === 'year' ? 4 : 7);
    // Adds in cents, as sums of dollar fractions would drift.
    sums.set(period, (sums.get(period) ?? 0) + toCents(total));
  }
  const statistics = [...sums]
    .toSorted(([one], [other]) => one.localeCompare(other))
    .map(([period, cents]) => ({ period, gross_sales_with_tax: toDollars(cents) }));
  return call.json({ statistics } satisfies SalesStatistics);
});

function orderOf(call: Call): StoredOrder {
  const order = ordersOf(call).find(({ id }) => id === Number(call.req.param('order')));
  if (!order) throw notFound();
  return order;
}
// This pattern also matches sales_statistics, so it has to be registered after that route, or the
// statistics would end in a 404.
service.get(`${PATH}/:order`, (call) => call.json({ order: orderOf(call) }));

/** Approves or declines an order. This works only once, as a colleague may have been faster. */
service.put(`${PATH}/:order/:decision{approve|decline}`, (call) => {
  const { world, caller } = call.var;
  const order = orderOf(call);
  caller.must('canApproveOrders', order.dealer.id);
  if (order.status !== 'unapproved') throw refuse(422, `This order is already ${order.status}.`);
  order.status = call.req.param('decision') === 'approve' ? 'approved' : 'declined';
  order.updated_at = new Date(world.clock.now()).toISOString();
  if (order.status === 'approved') shipSoon(world, order);
  return call.json({ order });
});

export default service;
