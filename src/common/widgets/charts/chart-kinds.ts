import type { Chart } from './chart';

/** The kinds that a user may choose from, by the names that the filter `chart_name` puts into words. */
export const CHART_KINDS = {
  LineChart: { kind: 'line' },
  AreaChart: { kind: 'area' },
  PieChart: { kind: 'pie' },
  BarChart: { kind: 'bars', lying: true },
  ColumnChart: { kind: 'bars' },
  Table: { kind: 'table' },
} satisfies Record<string, Pick<Chart, 'kind' | 'lying'>>;
export type ChartKind = keyof typeof CHART_KINDS;
