import { DAY } from '@/common/lib/time-spans';
import { date } from '@/common/filters/dates';
import type { CustomSeriesRenderItemAPI } from 'echarts';
import type { Chart, Time } from './chart';

/**
 * The width in rem that each name needs, so that all are shown, if necessary in several lines, and no word is broken.
 */
export function roomForName(names: readonly string[]): number {
  const longest = Math.max(0, ...names.flatMap((name) => name.split(' ')).map((word) => word.length));
  return Math.max(5, longest * 0.5 + 0.5);
}

/** The axis with the names. Without room for all, some are left out. */
export function nameAxisOf({ names, kind, horizontal }: Chart, width: number, rem: number) {
  const share = width / names.length;
  const wrapped = { interval: 0, width: share - 8, overflow: 'break' as const };
  // In a line chart half of the first and the last name is outside the chart. Long names would make it narrower.
  const isBars = kind === 'bars';
  const inPlace = isBars && share >= roomForName(names) * rem ? wrapped : { interval: 'auto' as const };
  return {
    type: 'category' as const,
    data: [...names],
    boundaryGap: isBars,
    inverse: horizontal,
    axisLabel: horizontal ? { interval: 0 } : { lineHeight: rem, ...inPlace },
  };
}

/** As many labels as fit. Each is in the middle of its hour or day. */
function labelsIn({ from, to, span }: Time, room: number): number[] {
  const newest = new Date(to);
  if (span < DAY) newest.setMinutes(30, 0, 0);
  else newest.setHours(12, 0, 0, 0);
  const count = (to - from) / span + 1;
  const every = Math.ceil(count / Math.max(room, 1));
  return Array.from({ length: Math.ceil(count / every) }, (_, index) => newest.getTime() - index * every * span);
}

/** The axis for values with a time. Leaves room for the whole first and last bar. */
export function timeAxisOf(time: Time, room: number) {
  const format = time.span < DAY ? 'h a' : 'MMM d';
  const labels = new Map(labelsIn(time, room).map((at) => [at, date(at, format)])); // cached, as they are needed often
  return {
    type: 'time' as const,
    min: time.from - time.span / 2,
    max: time.to + time.span / 2,
    axisLabel: { customValues: [...labels.keys()], hideOverlap: true, formatter: (at: number) => labels.get(at) ?? '' },
  };
}

/** The index of the value that was measured closest to that moment. */
export function nearest({ at, span }: Time, moment: number): number {
  const distances = at.map((one) => Math.abs(one - moment));
  const least = Math.min(...distances);
  return least <= span / 2 ? distances.indexOf(least) : -1;
}

const MOST_STEPS = 14;
/** So that a single thing doesn't fill the chart. */
const atLeastFour = ({ max }: { max: number }) => (max < 4 ? 4 : undefined!);

/** Bars of negative values start at the lower edge of the chart, so that a better value has a higher bar. */
export function valueAxisOf({ kind, series, scale, counts }: Chart) {
  const values = series.flatMap((one) => one.values).filter((value) => value !== null);
  const type = 'value' as const;
  if (scale) {
    const from = Math.min(scale.from, ...values);
    const to = Math.max(scale.to, ...values);
    let { step } = scale;
    while ((to - from) / step > MOST_STEPS) step *= 2;
    const min = Math.floor(from / step) * step;
    return { type, min, max: Math.ceil(to / step) * step, interval: step, startValue: min };
  }
  if (counts) return { type, min: 0, max: atLeastFour, minInterval: 1, splitNumber: 4 };
  const isBars = kind === 'bars';
  const min = isBars && values.every((value) => value < 0) ? Math.floor(Math.min(...values) / 10) * 10 : undefined;
  return { type, min, startValue: min, scale: !isBars || min !== undefined, splitNumber: 4 };
}

/** Drawn here, as the library makes all bars as narrow as the shortest time between two values. */
export const barsInTime = ({ span }: Time, floor: number, colorOf: (value: number) => string) => ({
  type: 'custom' as const,
  clip: true,
  encode: { x: 0, y: 1 },
  renderItem(_: unknown, api: CustomSeriesRenderItemAPI) {
    const [time, value] = [Number(api.value(0)), Number(api.value(1))];
    const [middle, top] = api.coord([time, value]);
    const bottom = api.coord([time, floor])[1];
    const width = 0.6 * (api.size!([span, 0]) as number[])[0];
    const height = Math.max(2, bottom - top); // zero must look different from an unknown value
    const shape = { x: middle - width / 2, y: bottom - height, width, height };
    return { type: 'rect' as const, shape, style: { fill: colorOf(value) } };
  },
});
