import type { SalesStatistics, StoreOrder } from '@/common/api/store-orders';
import { MONTHS } from '@/common/filters/dates';
import { log } from '@/common/lib/log';
import { showDollars } from '@/common/lib/money';
import { CompanyStoreService } from '@/common/store/company-store-service';
import { StoreDashboardService } from '@/common/store/store-dashboard-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named, showFailure } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { computed, reactive, ref, shallowReactive } from 'vue';

/** Only orders from the company store need the dealer's approval. */
export const isWaiting = ({ application, status }: StoreOrder) => application === 'diy' && status === 'unapproved';

const DECISIONS = {
  approve: {
    send: StoreDashboardService.approveOrder,
    reached: ['approved', 'shipped'],
    done: 'approved',
    failed: 'Error approving order.',
  },
  decline: {
    send: StoreDashboardService.declineOrder,
    reached: ['declined'],
    done: 'denied',
    failed: 'Error denying order.',
  },
};

type Decision = keyof typeof DECISIONS;

const isRecord = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value);

/** Takes over the answer, but keeps the details that it lacks. */
function mergeInto(order: StoreOrder, now: StoreOrder): void {
  const merged: Record<string, unknown> = { ...order };
  for (const [name, value] of Object.entries(now) as [string, object][]) {
    merged[name] = isRecord(value) && isRecord(merged[name]) ? { ...(merged[name] as object), ...value } : value;
  }
  Object.assign(order, merged);
}

/** The orders to the dealer, from its company store and its sales apps. */
export function useOrders() {
  const dealerId = UserService.dealer_id!;
  const month = MONTHS[new Date().getMonth()];

  async function sum(span: 'month' | 'year'): Promise<string> {
    const { statistics }: Partial<SalesStatistics> = await StoreDashboardService.getSalesStatistics(dealerId, span);
    return showDollars(statistics?.[0]?.gross_sales_with_tax);
  }
  const sales = useReading('sales', () => Promise.all([sum('month'), sum('year')]), {
    failed: 'Could not get sales statistics.',
  });
  const settings = useReading('store settings', () => CompanyStoreService.getDealerStoreSettings(dealerId), {
    failed: 'Could not get Dealer Settings for Company Store.',
  });

  /** Each order is reactive, so that the list shows a decision at once. */
  async function load(): Promise<readonly StoreOrder[]> {
    const reading = StoreDashboardService.getOrdersForDealer(dealerId);
    const { orders = [] } = await named('Could not get order data.', reading);
    return orders.map((order) => shallowReactive(order));
  }

  const needsApproval = () => settings.value?.dealer.require_company_store_order_approval === true;
  const canDecide = (order: StoreOrder) => isWaiting(order) && needsApproval() && UserService.canApproveOrders();

  /** The decision that is being sent. Until it is done, the opposite can't be chosen. */
  const deciding = ref<Decision>();

  async function decide(order: StoreOrder, decision: Decision): Promise<void> {
    const { send, reached, done, failed } = DECISIONS[decision];
    deciding.value = decision;
    try {
      mergeInto(order, (await send(dealerId, order.id)).order);
    } catch (failure) {
      // The order may be decided all the same: the answer was lost, or a colleague was faster.
      const now = await StoreDashboardService.getCreatedOrder(dealerId, order.id).catch(log.error);
      if (now) mergeInto(order, now.order);
      if (!reached.includes(order.status)) return showFailure(failure, failed);
    } finally {
      deciding.value = undefined;
      void sales.read(); // denied orders don't count
    }
    alerts.push({ type: 'success', text: `Order ${order.id} was ${done}.` });
  }

  return reactive({
    month,
    /** A sum that could not be read must not look like zero. */
    sales: computed(() => {
      const [ofMonth, ofYear] = sales.value ?? Array<string>(2).fill(sales.hasFailed ? 'N/A' : '...');
      return { month: ofMonth, year: ofYear };
    }),
    load,
    canDecide,
    deciding,
    decide,
  });
}
