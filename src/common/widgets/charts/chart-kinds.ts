import type { Chart } from './chart';

/** The kinds of chart to choose from. The filter `chart_name` gives their labels. */
export const CHART_KINDS = {
  LineChart: { kind: 'line' },
  AreaChart: { kind: 'area' },
  PieChart: { kind: 'pie' },
  BarChart: { kind: 'bars', horizontal: true },
  ColumnChart: { kind: 'bars' },
  Table: { kind: 'table' },
} satisfies Record<string, Pick<Chart, 'kind' | 'horizontal'>>;
export type ChartKind = keyof typeof CHART_KINDS;
