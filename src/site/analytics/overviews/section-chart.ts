/*
 * Turns a section and its figures into the chart to draw. `chartOf` decides by the view: a text
 * leads to an overview comparing rows across periods, while a row leads to its own figures by
 * month. Nothing is kept between calls, and the overview gets the current day as an argument.
 */
import { date } from '@/common/filters/dates';
import type { Chart } from '@/common/widgets/charts/chart';
import { isWhole, type Periods } from './figures';
import { MODELS, type Period, type Row, type Section } from './sections';

/** What a section shows: the overview as a table or a graph, or one row's figures over the year. */
export type View = 'table' | 'graph' | Row;

/** The rows of a section. Models are listed in the order of the cloud's totals. */
export function rowsOf({ rows, hasModels }: Section, total: Periods['total']): readonly Row[] {
  if (!hasModels) return rows;
  // Drops 0, fractions below 1 and whatever is no number, as `Math.trunc` then gives 0 or NaN.
  const installed = Object.keys(total ?? {}).filter((field) => Math.trunc(Number(total![field])));
  // Totals that belong to no model become an empty array, which `flatMap` removes.
  return [...rows, ...installed.flatMap((field) => MODELS.find((model) => model.field === field) ?? [])];
}

const write = (value: number | null) => value?.toLocaleString('en-US') ?? '';

function overviewOf(section: Section, figures: Periods, isTable: boolean, today: Date): Chart {
  // In January the month is -1, which `Date` reads as December of the year before.
  const names: Record<Period, string> = {
    now: 'This Month',
    last: date(new Date(today.getFullYear(), today.getMonth() - 1), 'MMMM'),
    toDate: 'YTD',
    total: 'Total',
  };
  const rows = shownRows(section, figures, isTable ? 'table' : 'graph');
  function valueOf({ field, isRate }: Row, period: Period): number | null {
    const value = figures[period]?.[field];
    // Null is written as an empty text, so a missing figure differs from a real 0.
    if (value === undefined || (isRate && period === 'total')) return null;
    return isRate ? Math.ceil(Number(value)) : Number(value);
  }
  const periods = section.periods.filter((period) => isTable || period !== 'total');
  // Until the figures are whole, each series keeps its name but has no values.
  return {
    kind: isTable ? 'table' : 'bars',
    horizontal: section.horizontal,
    names: rows.map(({ label }) => label),
    namesAre: section.rowsAre,
    series: periods.map((period) => ({
      name: names[period],
      values: isWhole(section, figures) ? rows.map((row) => valueOf(row, period)) : [],
    })),
    counts: true,
    labels: true,
    write,
  };
}

/** The rows that the chart shows, from the top or from the left. */
export function shownRows(section: Section, figures: Periods, view: View): readonly Row[] {
  const rows = rowsOf(section, figures.total);
  // Percentages don't fit an axis of counts, and graphs omit the only period that total-only rows
  // have.
  return view === 'graph' ? rows.filter((row) => !row.isRate && !row.isTotalOnly) : rows;
}

export const menuTextOf = ({ menu, label }: Row): string => menu ?? label;
export const captionOf = (view: View): string =>
  typeof view === 'string' ? 'Overview' : (view.caption ?? menuTextOf(view));
const aboutOf = (row: Row) => row.about ?? menuTextOf(row);
export const yearTitleOf = (row: Row): string => `${aboutOf(row)} YTD`;

function yearOf(row: Row, { months }: Periods): Chart {
  const { field, isRate, axis = aboutOf(row), value = aboutOf(row) } = row;
  // Months count from 1 here but from 0 in `Date`, so 1 must become 0 for January.
  return {
    kind: isRate ? 'area' : 'line',
    names: months.map(({ year, month }) => date(new Date(year, month - 1), 'MMM')),
    namesAre: row.months ?? 'Months',
    valuesAre: axis,
    series: [{ name: value, values: months.map((record) => Number(record[field])) }],
    points: true,
    ...(isRate ? { scale: { from: 0, to: 100, step: 20 }, write: (rate) => `${rate}%` } : { counts: true }),
  };
}

export const chartOf = (section: Section, figures: Periods, view: View, today: Date): Chart =>
  typeof view === 'string' ? overviewOf(section, figures, view === 'table', today) : yearOf(view, figures);
