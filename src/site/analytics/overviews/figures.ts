import type { Figures } from '@/common/api/analytics';
import { BusinessAnalyticsService } from '@/common/reports/business-analytics-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { type Reading, useReading } from '@/common/ui/reading';
import { watch } from 'vue';
import type { Period, Section, Source } from './sections';

type Counts = Readonly<Record<string, number>>;
/** The figures of one source: this month, last month, the year to date and the total. */
export type Periods = Partial<Record<Period, Counts>> & {
  /** The months of this year, from January. */
  readonly months: readonly Counts[];
};

function periodsOf(figures: readonly Figures<never>[], today: Date): Periods {
  const [year, month] = [today.getFullYear(), today.getMonth() + 1];
  const find = (inYear: number, inMonth: number) =>
    figures.find((record) => record.year === inYear && record.month === inMonth);
  return {
    now: find(year, month),
    last: month === 1 ? find(year - 1, 12) : find(year, month - 1),
    toDate: find(year, 0),
    total: find(0, 0),
    months: figures.filter((record) => record.year === year && record.month !== 0),
  };
}

/** Whether all figures that the section needs were found. */
export const isWhole = ({ periods }: Section, found: Periods): boolean => periods.every((period) => found[period]);

/** Reads the figures of the sections: those of the current dealer, or of all dealers together. */
export function useFigures(sections: readonly Section[], isForAll: boolean, today: Date) {
  const dealerId = UserService.dealer_id!;

  /** The number of doors comes from a call of its own, which exists only for single dealers. */
  async function readFeatures(): Promise<Figures<never>[]> {
    const [features, doors] = await Promise.all([
      BusinessAnalyticsService.getHearthviewData(dealerId, isForAll),
      isForAll ? undefined : BusinessAnalyticsService.getDoorsTotal(dealerId),
    ]);
    return features.map((record) => (record.year === 0 ? { ...record, total_doors: doors?.total_doors } : record));
  }

  function figuresOf(source: Source, read: () => Promise<Figures<never>[]>): Reading<Periods> {
    const shown = sections.filter((section) => section.source === source);
    const reading = useReading(source, async () => periodsOf(await read(), today), { failed: shown[0].alert });
    watch(
      () => reading.value,
      (found) => {
        const lacking = shown.filter((section) => found && !isWhole(section, found));
        for (const text of new Set(lacking.map(({ alert }) => alert))) alerts.push({ type: 'error', text });
      },
    );
    return reading;
  }
  return {
    accounts: figuresOf('accounts', () => BusinessAnalyticsService.getAccountOverviewData(dealerId, isForAll)),
    cellular: figuresOf('cellular', () => BusinessAnalyticsService.getCellularData(dealerId, isForAll)),
    features: figuresOf('features', readFeatures),
    systems: figuresOf('systems', () => BusinessAnalyticsService.getSystemsData(dealerId, isForAll)),
  } satisfies Record<Source, Reading<Periods>>;
}
