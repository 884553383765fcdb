import type { Id } from '@/common/api/odata';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { DashboardDataService, type MonthCount } from '@/common/reports/dashboard-data-service';
import { UserService } from '@/common/session/user-service';
import type { Chart } from '@/common/widgets/chart';
import { CHART_KINDS, type ChartKind } from '@/common/widgets/chart-kinds';
import { computed, reactive, ref, shallowRef } from 'vue';

interface Concept {
  readonly tab: string;
  readonly total: string;
  readonly heading: string;
  readonly title: string;
  readonly kind: ChartKind;
  /** The menu has counted the customers. */
  readonly countAll?: (dealerId: Id) => Promise<number | undefined>;
  readonly countMonth: Parameters<typeof DashboardDataService.getCountForMonthPastRange>[2];
}

export const CONCEPTS = {
  customers: {
    tab: 'Customers',
    total: 'Total Customers',
    heading: 'New Customers',
    title: 'New Customers added per month',
    kind: 'LineChart',
    countMonth: DashboardDataService.getCustomersAddedForMonth,
  },
  control_systems: {
    tab: 'Systems',
    total: 'Total Systems',
    heading: 'New Systems',
    title: 'New Systems added per month',
    kind: 'LineChart',
    countAll: DashboardDataService.getNumberOfPanelsForDealer,
    countMonth: DashboardDataService.getSystemsAddedForMonth,
  },
  users: {
    tab: 'App Users',
    total: 'Total Users',
    heading: 'App Users Last Login',
    title: 'The last time each app user logged in, by month',
    kind: 'ColumnChart',
    countAll: DashboardDataService.getNumberOfAppUsersForDealer,
    countMonth: DashboardDataService.getUsersSignedInForMonth,
  },
} satisfies Record<string, Concept>;
type ConceptName = keyof typeof CONCEPTS;
const concepts = Object.entries<Concept>(CONCEPTS) as [ConceptName, Concept][];

export const TIME_FRAMES = [1, 3, 6, 9, 12].map((value) => ({
  value,
  label: value === 1 ? 'Last Month' : `Last ${value} Months`,
}));

const nameOf = ({ month, year }: MonthCount) => `${month}/${String(year).slice(-2)}`;

/** How a dealer grows, month by month. Its numbers are counted anew for each graph. */
export function useGraphs(dealerId: Id) {
  const concept = ref<ConceptName>('control_systems');
  const timeFrame = ref(3);
  const kind = ref<ChartKind>('LineChart');
  const counted = reactive<Partial<Record<ConceptName, number>>>({});
  const totals = computed(() => ({ ...counted, customers: UserService.dealerInfo?.numberOfCustomers }));
  /** The oldest first. Other months may come while these are shown, other things not. */
  const months = shallowRef<MonthCount[]>();
  const state = ref<'busy' | 'shown' | 'failed'>('busy');
  const begin = lastRun();

  async function graphChange(frame = timeFrame.value): Promise<void> {
    const isLate = begin();
    const { countMonth, kind: ownKind } = CONCEPTS[concept.value];
    timeFrame.value = frame;
    kind.value = ownKind;
    state.value = 'busy';
    try {
      const newestFirst = await DashboardDataService.getCountForMonthPastRange(dealerId, frame, countMonth);
      if (isLate()) return;
      months.value = newestFirst.toReversed();
      state.value = 'shown';
    } catch (failure) {
      if (isLate()) return;
      log.error(failure);
      state.value = 'failed';
    }
  }
  function choose(now: ConceptName): void {
    concept.value = now;
    months.value = undefined;
    void graphChange();
  }

  for (const [name, { countAll }] of concepts) countAll?.(dealerId).then((total) => (counted[name] = total), log.error);
  void graphChange();

  const chart = computed((): Chart => {
    const shown = months.value ?? [];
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
  return reactive({ concept, timeFrame, kind, totals, months, state, title, chart, choose, graphChange });
}
