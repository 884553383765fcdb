import { RecentActivityService } from '@/common/customers/recent-activity';
import { unique } from '@/common/filters/lists';
import { log } from '@/common/lib/log';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { useSearch } from '@/common/reports/use-search';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { computed, reactive, ref, watch } from 'vue';

const RECENT = RecentActivityService.props.storageKeys.customer;
const SHORTEST = 3;
const MOST = 100;

type Found = Awaited<ReturnType<typeof DashboardDataService.getMapDataFKSearch>>[number];

export function useFindCustomer() {
  const states = useStates();
  const dealerId = UserService.dealer_id!;
  const found = useSearch<Found>();
  const query = ref('');
  const status = ref<'idle' | 'searching' | 'done' | 'failed'>('idle');

  async function searchCustomers(): Promise<void> {
    found.clear();
    const text = query.value;
    if (text.length < SHORTEST) {
      status.value = 'idle';
      return;
    }
    status.value = 'searching';
    try {
      const isNewest = await found.search(() => DashboardDataService.getMapDataFKSearch(dealerId, text));
      if (isNewest) status.value = 'done';
    } catch (failure) {
      log.error('The search for customers failed', failure);
      status.value = 'failed';
    }
  }
  watch(query, searchCustomers);

  const recentTexts = ref(RecentActivityService.getList(RECENT));
  /** Hides them for now; they are offered again the next time. */
  const clearRecent = () => {
    recentTexts.value = [];
  };
  function applyRecent(text: string): void {
    clearRecent();
    query.value = text;
  }

  async function goToCustomer(customerId: number): Promise<void> {
    RecentActivityService.updateList(RECENT, query.value);
    await states.go('dealer.customer.customersummary', { customer_id: String(customerId) });
  }

  return reactive({
    query,
    status,
    /** A line for each customer, however many of its systems match. */
    customers: computed(() => unique(found.rows.value ?? [], 'customer_id').slice(0, MOST)),
    /** There may be more than were asked for. */
    isCut: computed(() => (found.rows.value?.length ?? 0) >= MOST),
    recentTexts,
    clearRecent,
    applyRecent,
    searchCustomers,
    goToCustomer,
  });
}
