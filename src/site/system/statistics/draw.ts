/*
 * Turns reports into the description of a chart, either for the last days or for one day by the
 * hour. Both functions start from `frameOf`, which adds unit, scale and limit lines, and then
 * supply names, values, times and tips. These lists belong together by index, so they must come
 * from the same points in the same order.
 */
import { HOUR, DAY } from '@/common/lib/time-spans';
import { date } from '@/common/filters/dates';
import { dateTimeForceUTC } from '@/common/lib/dates';
import type { DailyChart, DailyPoint } from '@/common/statistics/daily';
import type { HourlyDay } from '@/common/statistics/hourly';
import type { Chart } from '@/common/widgets/charts/chart';
import { limitsOf, scaleOf, type Source, UNITS } from './measures';

export interface Look {
  chart: DailyChart;
  source: Source;
  kind: 'bars' | 'line';
}

const momentOf = (at: number) => date(at, 'short');

/** The parts of the chart that are the same for each period. */
function frameOf({ chart, source, kind }: Look) {
  const { carrier } = source;
  // Any carrier but Verizon gets the limit of AT&T here. Passed on unchanged, TMobile would give
  // NaN, and a missing carrier would be judged like Verizon.
  const { low, high } = limitsOf(chart, { ...source, carrier: carrier === 'Verizon' ? carrier : 'AT&T' });
  const word = chart.map === 'jsonSignalData' ? 'Weak' : 'Low';
  return {
    kind,
    unit: UNITS[chart.map].short,
    scale: scaleOf(chart, source, kind),
    low: low === undefined ? undefined : { value: low, label: `${word}: ${low}` },
    high: high === undefined ? undefined : { value: high, label: `Many: ${high}` },
  };
}

/** The reports of the last days. Their times are in UTC, so the current time is converted, too. */
export function drawDays(look: Look, series: readonly DailyPoint[], days: number): Chart {
  const now = dateTimeForceUTC(Date.now());
  // A copy, because setDate changes its object and `now` is still needed as the end of the range.
  const first = new Date(now);
  // setDate also crosses months: 7 days before the 3rd is day -4, which becomes a date in the
  // previous month.
  first.setDate(first.getDate() - days);
  const [from, to] = [first.getTime(), now.getTime()];
  // A report exactly at `from` is left out, one exactly at `to` is kept. A time that can't be
  // parsed gives NaN, fails both comparisons and is dropped.
  const points = series
    .map(([time, value]) => ({ at: Date.parse(time), value }))
    .filter(({ at }) => at > from && at <= to);
  const names = points.map(({ at }) => momentOf(at));
  return {
    ...frameOf(look),
    names,
    series: [{ name: look.chart.title, values: points.map(({ value }) => value) }],
    time: { at: points.map(({ at }) => at), from, to, span: DAY },
    tips: points.map(({ value }, index) => `${names[index]} : ${value} ${UNITS[look.chart.map].long}`),
  };
}

/** One day, hour by hour, with the towers that served the panel. */
export function drawHours(look: Look, { signal, dayBefore, currentDate }: HourlyDay): Chart {
  const names = signal.map(([at]) => momentOf(at));
  return {
    ...frameOf(look),
    names,
    series: [{ name: look.chart.title, values: signal.map(([, value]) => value) }],
    time: { at: signal.map(([at]) => at), from: dayBefore.getTime(), to: currentDate.getTime(), span: HOUR },
    tips: signal.map(([, value, , tower], index) => `Tower: ${tower}\nTime: ${names[index]}\nSignal: ${value} dBm`),
  };
}
