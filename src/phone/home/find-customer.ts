/*
 * Searches the dealer's customers while the user types. A change of the trimmed query clears the
 * old result and starts a reading, which joins the systems that match with the customers that
 * match, and customers reduces these rows to one for each customer. Opening a customer stores the
 * query among the recent searches.
 */
import { RecentActivityService } from '@/common/customers/recent-activity';
import { unique } from '@/common/filters/lists';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { ODataService } from '@/common/reports/odata-service';
import { withAllCustomers } from '@/common/reports/with-all-customers';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { useReading } from '@/common/ui/reading';
import { computed, reactive, ref, watch } from 'vue';

const RECENT = RecentActivityService.props.storageKeys.customer;
/**
 * Counted without blanks at the ends, so "ab " is too short and "abc" is searched.
 */
const SHORTEST = 3;
/**
 * Limits the customers shown and also decides isCut, which counts rows before they are merged. 100
 * rows that belong to 40 customers show 40 and still count as cut.
 */
const MOST = 100;

export function useFindCustomer() {
  const states = useStates();
  const dealerId = UserService.dealer_id!;
  const query = ref('');
  /** A phone's keyboard adds a blank after a word that it completes. */
  const text = computed(() => query.value.trim());
  const isAsked = computed(() => text.value.length >= SHORTEST);
  const search = async () =>
    isAsked.value
      ? withAllCustomers(
          DashboardDataService.getMapDataFKSearch(dealerId, text.value),
          ODataService.getCustomersForDealer(dealerId, text.value),
        )
      : undefined;
  const found = useReading('customers', search, { isLater: true });
  watch(text, () => {
    // Cleared first, so that rows for the old text don't stand under the new one and isSearching
    // can turn true. A blank added at the end leaves text unchanged and starts no new search.
    found.value = undefined;
    void found.read();
  });

  const recentTexts = ref(RecentActivityService.getList(RECENT));
  /** Hides the recent searches until the screen opens again. */
  const clearRecent = () => {
    recentTexts.value = [];
  };
  function applyRecent(recent: string): void {
    clearRecent();
    // Setting the query is enough, as the watcher then searches just as it does for typed text.
    query.value = recent;
  }

  async function goToCustomer(customerId: number): Promise<void> {
    // Stored only here, so a search that led to no customer isn't remembered.
    RecentActivityService.updateList(RECENT, query.value);
    await states.go('dealer.customer.customersummary', { customer_id: String(customerId) });
  }

  return reactive({
    query,
    found,
    isSearching: computed(() => isAsked.value && !found.value && !found.hasFailed),
    /** One row for each customer, however many of their systems match. */
    customers: computed(() => unique(found.value ?? [], 'customer_id').slice(0, MOST)),
    /** Whether there may be more matches than were asked for. */
    isCut: computed(() => (found.value?.length ?? 0) >= MOST),
    recentTexts,
    clearRecent,
    applyRecent,
    goToCustomer,
  });
}
