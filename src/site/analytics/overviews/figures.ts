import type { Figures } from '@/common/api/analytics';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { BusinessAnalyticsService } from '@/common/reports/business-analytics-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { shallowReactive } from 'vue';
import type { Period, Section, Source } from './sections';

type Counts = Readonly<Record<string, number>>;
/** The records of one source, as the overviews name them. */
export type Periods = Partial<Record<Period, Counts>> & {
  /** This year's, from January. */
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

/** Without one of its records an overview says nothing. */
export const isWhole = ({ periods }: Section, found: Periods): boolean => periods.every((period) => found[period]);

/** The figures behind the sections: the current dealer's, or those of all dealers together. */
export function useFigures(sections: readonly Section[], isForAll: boolean, today: Date) {
  const found = shallowReactive<Partial<Record<Source, Periods | 'failed'>>>({});
  const isLeft = lastRun()();

  /** How many doors there are is told apart, and only of a dealer. */
  async function readFeatures(): Promise<Figures<never>[]> {
    const [features, doors] = await Promise.all([
      BusinessAnalyticsService.getHearthviewData(isForAll),
      isForAll ? undefined : BusinessAnalyticsService.getDoorsTotal(UserService.dealer_id!),
    ]);
    return features.map((record) => (record.year === 0 ? { ...record, total_doors: doors?.total_doors } : record));
  }
  const READ: Record<Source, () => Promise<Figures<never>[]>> = {
    accounts: () => BusinessAnalyticsService.getAccountOverviewData(isForAll),
    cellular: () => BusinessAnalyticsService.getCellularData(isForAll),
    features: readFeatures,
    systems: () => BusinessAnalyticsService.getSystemsData(isForAll),
  };

  async function load(source: Source): Promise<void> {
    const shown = sections.filter((section) => section.source === source);
    const tell = (texts: string[]) => alerts.push(...texts.map((text) => ({ type: 'error' as const, text })));
    found[source] = undefined;
    try {
      const periods = periodsOf(await READ[source](), today);
      if (isLeft()) return;
      found[source] = periods;
      tell([...new Set(shown.filter((section) => !isWhole(section, periods)).map(({ alert }) => alert))]);
    } catch (failure) {
      if (isLeft()) return;
      log.error(failure);
      found[source] = 'failed';
      tell([shown[0].alert]);
    }
  }
  for (const source of Object.keys(READ)) void load(source as Source);

  return { found, load };
}
