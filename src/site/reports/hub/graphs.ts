/*
 * Keeps the state behind the growth graphs: which concept and time frame are chosen, the monthly
 * counts for them and the totals for the tabs. Choosing either one starts a new reading of the
 * counts, and the chart, the title and the busy state are computed from the result. The totals are
 * counted once per concept at the start and don't depend on the graph.
 */
import type { Id } from '@/common/api/odata';
import { log } from '@/common/lib/log';
import { DashboardDataService, type MonthCount } from '@/common/reports/dashboard-data-service';
import { UserService } from '@/common/session/user-service';
import { useReading } from '@/common/ui/reading';
import type { Chart } from '@/common/widgets/charts/chart';
import { CHART_KINDS, type ChartKind } from '@/common/widgets/charts/chart-kinds';
import { computed, reactive, ref } from 'vue';
import { seesAppUsers, seesCustomers } from '../report-rights';

interface Concept {
  readonly tab: string;
  readonly total: string;
  readonly heading: string;
  readonly title: string;
  readonly kind: ChartKind;
  /** Who may see this graph. Default: everybody who may see reports. */
  readonly when?: typeof seesCustomers;
  /** Missing for customers, which the menu has already counted. */
  readonly countAll?: (dealerId: Id) => Promise<number | undefined>;
  /**
   * The type is taken from the service's own parameter, so a counting function that doesn't fit
   * there is a type error here.
   */
  readonly countMonth: Parameters<typeof DashboardDataService.getCountForMonthPastRange>[2];
}

export const CONCEPTS = {
  customers: {
    tab: 'Customers',
    total: 'Total Customers',
    heading: 'New Customers',
    title: 'New Customers added per month',
    kind: 'LineChart',
    when: seesCustomers,
    countMonth: DashboardDataService.getCustomersAddedForMonth,
  },
  control_systems: {
    tab: 'Systems',
    total: 'Total Systems',
    heading: 'New Systems',
    title: 'New Systems added per month',
    kind: 'LineChart',
    countAll: DashboardDataService.getNumberOfSystemsForDealer,
    countMonth: DashboardDataService.getSystemsAddedForMonth,
  },
  users: {
    tab: 'App Users',
    total: 'Total Users',
    heading: 'App Users Last Login',
    title: 'The last time each app user logged in, by month',
    kind: 'ColumnChart',
    when: seesAppUsers,
    countAll: DashboardDataService.getNumberOfAppUsersForDealer,
    countMonth: DashboardDataService.getUsersSignedInForMonth,
  },
} satisfies Record<string, Concept>;
type ConceptName = keyof typeof CONCEPTS;

/**
 * The value 1 becomes "Last Month" and 3 becomes "Last 3 Months".
 */
export const TIME_FRAMES = [1, 3, 6, 9, 12].map((value) => ({
  value,
  label: value === 1 ? 'Last Month' : `Last ${value} Months`,
}));

/**
 * Keeps the last two digits of the year: month 3 of 2024 becomes "3/24".
 */
const nameOf = ({ month, year }: MonthCount) => `${month}/${String(year).slice(-2)}`;

/** The growth of a dealer, month by month. The numbers are counted again for each graph. */
export function useGraphs(dealerId: Id) {
  // The rights are checked once, when the graphs are set up. A concept without a condition always
  // stays.
  const concepts = (Object.entries<Concept>(CONCEPTS) as [ConceptName, Concept][]).filter(
    ([, { when }]) => !when || when(UserService),
  );
  // This concept has no condition, so the first graph is one that is never filtered out.
  const concept = ref<ConceptName>('control_systems');
  const timeFrame = ref(3);
  const kind = ref<ChartKind>('LineChart');
  const counted = reactive<Partial<Record<ConceptName, number>>>({});
  // The customers come from the dealer info and not from counted, so they are undefined until that
  // is there.
  const totals = computed(() => ({ ...counted, customers: UserService.dealerInfo?.numberOfCustomers }));
  const counts = useReading('numbers', async () => {
    // Both are read before the await. The result thus carries the months it was asked for, even if
    // another time frame is chosen meanwhile.
    const [months, { countMonth }] = [timeFrame.value, CONCEPTS[concept.value]];
    const newestFirst = await DashboardDataService.getCountForMonthPastRange(dealerId, months, countMonth);
    // Turned round for the chart, whose months run from left to right. The copy leaves the
    // service's array as it was.
    return { months, oldestFirst: newestFirst.toReversed() };
  });

  /** The former months stay on the screen until the new ones are there. */
  async function graphChange(months = timeFrame.value): Promise<void> {
    timeFrame.value = months;
    kind.value = CONCEPTS[concept.value].kind;
    await counts.read();
    // After a failure the old graph is still there, so the choice goes back to it: with 3 months
    // shown and 12 failing, it is 3 again.
    if (counts.hasFailed && counts.value) timeFrame.value = counts.value.months;
  }
  function choose(now: ConceptName): void {
    concept.value = now;
    // Numbers of another concept must not stand under the new title. Clearing them also makes
    // isBusy true when the time frame stays the same.
    counts.value = undefined;
    void graphChange();
  }

  // Each total arrives on its own, and one that fails is logged without holding up the others.
  // Concepts without countAll are passed over.
  for (const [name, { countAll }] of concepts) countAll?.(dealerId).then((total) => (counted[name] = total), log.error);

  const chart = computed((): Chart => {
    // Before the first numbers the chart is simply empty. A month without a count becomes null,
    // while a count of 0 stays 0.
    const shown = counts.value?.oldestFirst ?? [];
    return {
      ...CHART_KINDS[kind.value],
      names: shown.map(nameOf),
      namesAre: 'Month',
      series: [{ name: 'Count', values: shown.map(({ count }) => count ?? null) }],
      points: true,
      counts: true,
      moves: true,
    };
  });
  const title = computed(() => {
    const period = timeFrame.value === 1 ? 'month' : `${timeFrame.value} months`;
    return `${CONCEPTS[concept.value].title}, over the last ${period}`;
  });
  // Busy means that the numbers on hand are for other months than the chosen ones, or that there
  // are none yet.
  const isBusy = computed(() => timeFrame.value !== counts.value?.months);
  return reactive({ concepts, concept, timeFrame, kind, totals, counts, isBusy, title, chart, choose, graphChange });
}
