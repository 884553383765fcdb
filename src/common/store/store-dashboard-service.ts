/*
 * Brings a dealer's orders together with their shipments, passes on approvals and refusals, and
 * asks for sales totals of the current month or year. Orders and shipments come from two sources
 * and are joined here by order number.
 */
import { DealerSettingsAPI } from '@/common/api/dealers';
import type { Id } from '@/common/api/odata';
import { type SalesStatistics, type Shipment, StoreOrdersAPI } from '@/common/api/store-orders';
import { date } from '@/common/filters/dates';

/** Reads all orders at once. */
const per_page = 100_000;

/** The orders from a dealer, with their shipments. */
export const StoreDashboardService = {
  getCreatedOrders: (dealer_id: Id) => StoreOrdersAPI.indexOrders({ dealer_id, status: 'all', per_page }),
  getShippedOrders: (dealer_id: Id) => DealerSettingsAPI.getOrdersSummary({ dealer_id }),

  /** All orders, each with its first shipment. */
  async getOrdersForDealer(dealerId: Id) {
    const [answer, shipments] = await Promise.all([
      StoreDashboardService.getCreatedOrders(dealerId),
      StoreDashboardService.getShippedOrders(dealerId),
    ]);
    const byOrder = new Map<number, Shipment>();
    // Runs backwards because a later set replaces an earlier one: with shipments A and B for order
    // 7, B is stored first and A then takes its place. The copy leaves the answer's own order
    // alone.
    for (const shipment of shipments.toReversed()) byOrder.set(Number(shipment.AlarmStoreOrderId), shipment);
    for (const order of answer.orders ?? []) {
      // Both sides are turned into numbers, as a Map would not find 7 under '7'.
      const shipment = byOrder.get(Number(order.id));
      if (shipment) order.shipment_info = shipment;
    }
    return answer;
  },

  getCreatedOrder: (dealer_id: Id, order_id: Id) => StoreOrdersAPI.getOrder({ dealer_id, order_id }),
  approveOrder: (dealer_id: Id, order_id: Id) => StoreOrdersAPI.approveOrder({ dealer_id, order_id }),
  declineOrder: (dealer_id: Id, order_id: Id) => StoreOrdersAPI.declineOrder({ dealer_id, order_id }),

  /** The totals of this month or this year, up to its last day. */
  getSalesStatistics(dealer_id: Id, time_grouping: 'month' | 'year'): Promise<SalesStatistics> {
    const now = new Date();
    const [year, month] = [now.getFullYear(), now.getMonth()];
    // Day 0 of the next month is the last day of this one: for February 2024, new Date(2024, 2, 0)
    // is the 29th. In December, month 12 rolls over to January, and day 0 gives December 31.
    const [first, last] =
      time_grouping === 'month'
        ? [new Date(year, month, 1), new Date(year, month + 1, 0)]
        : [new Date(year, 0, 1), new Date(year, 11, 31)];
    const [begin, end] = [first, last].map((day) => date(day, 'yyyy-MM-dd'));
    return StoreOrdersAPI.getSalesStatistics({ dealer_id, begin, end, time_grouping });
  },
};
