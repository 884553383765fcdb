import type { DealerInformation, DealerLevel, MonthlySales, SalesOverview } from '@/common/api/analytics';
import { date } from '@/common/filters/dates';
import { showDollars } from '@/common/lib/money';
import type { Chart } from '@/common/widgets/charts/chart';

const inDollars = (value: number | null) => `$${(value ?? 0).toLocaleString('en-US')}`;

/** The values of the linear trend (least squares). */
export function trendOf(values: readonly number[]): number[] {
  const middle = (values.length - 1) / 2;
  const mean = values.reduce((sum, value) => sum + value, 0) / values.length;
  const weight = values.reduce((sum, _, place) => sum + (place - middle) ** 2, 0);
  const slope = values.reduce((sum, value, place) => sum + (place - middle) * (value - mean), 0) / (weight || 1);
  return values.map((_, place) => mean + slope * (place - middle));
}

/**
 * The year of the latest figures. The cloud's new year begins earlier than that of most dealers, on the evening before.
 */
export const salesYear = (months: readonly MonthlySales[] = [], now = new Date()): number =>
  Math.max(now.getFullYear(), ...months.map(({ Year }) => Year));

export function salesChart(months: readonly MonthlySales[]): Chart {
  const sales = months.map((month) => month.Sales);
  const names = months.map(({ Year, Month }) => date(new Date(Year, Month - 1), 'MMM'));
  return {
    kind: 'bars',
    names,
    namesAre: 'Last 12 Months',
    valuesAre: 'Sales',
    series: [
      { name: 'Prior Year Sales', values: months.map((month) => month.PreviousSales), isPale: true },
      { name: 'Sales', values: sales, trend: trendOf(sales) },
    ],
    counts: true,
    write: inDollars,
    tips: months.map(
      ({ Year, Sales, PreviousYear, PreviousSales }, place) =>
        `Sales for ${names[place]}, ${PreviousYear}\n${showDollars(PreviousSales)}\n` +
        `Sales for ${names[place]}, ${Year}\n${showDollars(Sales)}`,
    ),
  };
}

/** Whether a dealer's sales fit its level. The highest level can't be exceeded, and some codes have no range. */
export function standingOf(
  { Sales3MonthAverage: sales }: SalesOverview,
  { DealerLevel: code }: DealerInformation,
  levels: readonly DealerLevel[],
): 'under' | 'over' | 'met' {
  const range = levels[Number(code) - 1];
  if (!range) return 'met';
  if (sales < range.LowerLimit) return 'under';
  const isHighest = range === levels.at(-1);
  return !isHighest && range.UpperLimit !== null && sales > range.UpperLimit ? 'over' : 'met';
}
