import { BarChart, CustomChart, LineChart } from 'echarts/charts';
import { GridComponent, LegendComponent, MarkLineComponent, TooltipComponent } from 'echarts/components';
import { init, use } from 'echarts/core';
import { SVGRenderer } from 'echarts/renderers';
import { barsInTime, nameAxisOf, nearest, timeAxisOf, valueAxisOf } from './chart-axes';

use([
  BarChart,
  CustomChart,
  LineChart,
  GridComponent,
  LegendComponent,
  MarkLineComponent,
  TooltipComponent,
  SVGRenderer,
]);

export interface Series {
  name: string;
  /** One for each name of the axis; null where nothing was measured. */
  values: readonly (number | null)[];
}

interface Limit {
  value: number;
  label: string;
}

export interface Time {
  /** When the values of each name were measured. */
  at: readonly number[];
  from: number;
  to: number;
  /** How long one stands for: an hour, a day. Bars in time are those of one series. */
  span: number;
}

export interface Chart {
  kind?: 'line' | 'bars';
  /** What the values belong to: days, kinds ... */
  names: readonly string[];
  series: readonly Series[];
  unit?: string;
  /** Values at or below it are red. */
  low?: Limit;
  /** Values at or above it are red. */
  high?: Limit;
  /** What the axis of the values covers at least, and its steps. */
  scale?: { from: number; to: number; step: number };
  /** For values that were not measured regularly: the axis is then the clock, and gaps stay gaps. */
  time?: Time;
  /** What is told of each name when it is pointed at, in lines; else its values. */
  tips?: readonly string[];
  /** Bars that lie, for long names. */
  lying?: boolean;
}

/** Told apart without colours, too: from dark to light. */
const MORE_SERIES = ['#7a9be0', '#8a4b00', '#77838d', '#13693a'];

/** Text, never markup: it may come from anywhere. */
function textBox(text: string): HTMLElement {
  const box = document.createElement('div');
  box.style.whiteSpace = 'pre-line';
  box.textContent = text;
  return box;
}

/**
 * One series takes the accent and needs no legend: the title names it, and its newest value stands at its end.
 * `choice` is what a click on a name's column does, if anything at the moment.
 */
export function drawChart(box: HTMLElement, choice: () => ((index: number) => void) | undefined) {
  const chart = init(box);
  const size = new ResizeObserver(() => chart.resize());
  size.observe(box);
  let shown: Chart | undefined;

  /** The whole column is the target, however low its bar. */
  function indexAt(x: number, y: number): number {
    if (!shown || !chart.containPixel('grid', [x, y])) return -1;
    const [across, up] = chart.convertFromPixel('grid', [x, y]);
    if (shown.time) return nearest(shown.time, across);
    return shown.lying ? up : across;
  }
  const pointer = chart.getZr();
  pointer.on('click', ({ offsetX, offsetY }) => {
    const index = indexAt(offsetX, offsetY);
    if (index >= 0) choice()?.(index);
  });
  pointer.on('mousemove', ({ offsetX, offsetY }) =>
    pointer.setCursorStyle(choice() && indexAt(offsetX, offsetY) >= 0 ? 'pointer' : 'default'),
  );

  function draw(now: Chart): void {
    shown = now;
    const { kind = 'line', series, unit = '', low, high, time, tips, lying } = now;
    const css = getComputedStyle(box);
    const [accent, ink, quiet, line, bad] = ['--q-primary', '--ink', '--quiet', '--line', '--bad'].map((name) =>
      css.getPropertyValue(name),
    );
    const rem = parseFloat(getComputedStyle(document.documentElement).fontSize); // text follows the browser's
    const text = { color: quiet, fontSize: 0.75 * rem, fontFamily: css.fontFamily };
    const strong = { fontSize: 0.8125 * rem, fontFamily: css.fontFamily };
    const isBars = kind === 'bars';
    const isAlone = series.length === 1;

    const isPast = (value: number | null) =>
      value !== null && (value <= (low?.value ?? -Infinity) || value >= (high?.value ?? Infinity));
    const colorOf = (value: number) => (isPast(value) ? bad : accent);
    function point(value: number | null, index: number) {
      const place = time ? [time.at[index], value] : value;
      if (isBars) return { value: place, itemStyle: isPast(value) ? { color: bad } : undefined };
      if (isPast(value)) return { value: place, symbol: 'diamond', symbolSize: 10, itemStyle: { color: bad } };
      return { value: place, symbol: time ? 'circle' : 'none', symbolSize: 4 };
    }

    const nameAxis = {
      ...(time ? timeAxisOf(time, box.clientWidth / (5 * rem)) : nameAxisOf(now)),
      axisTick: { show: false },
    };
    const valueAxis = valueAxisOf(now);
    const limits = [low, high].filter((limit) => limit !== undefined);
    chart.setOption(
      {
        animation: false,
        color: [accent, ...MORE_SERIES],
        grid: {
          left: 8,
          right: isAlone && !lying ? 4.75 * rem : 16,
          top: isAlone ? 12 : 2.25 * rem,
          bottom: 8,
          containLabel: true,
        },
        legend: { show: !isAlone, top: 0, left: 8, textStyle: { ...text, color: ink } },
        tooltip: {
          trigger: 'axis',
          confine: true,
          formatter: tips && (([{ dataIndex }]: { dataIndex: number }[]) => textBox(tips[dataIndex])),
          valueFormatter: (value: unknown) => (typeof value === 'number' ? `${value} ${unit}`.trim() : '-'),
          textStyle: { ...text, color: ink },
        },
        [lying ? 'yAxis' : 'xAxis']: {
          ...nameAxis,
          axisLabel: { ...text, ...nameAxis.axisLabel },
          axisLine: { lineStyle: { color: line }, onZero: false },
        },
        [lying ? 'xAxis' : 'yAxis']: { ...valueAxis, axisLabel: text, splitLine: { lineStyle: { color: line } } },
        series: series.map((one) => ({
          ...(isBars && time ? barsInTime(time, valueAxis.min ?? 0, colorOf) : { type: isBars ? 'bar' : 'line' }),
          name: one.name,
          data: one.values.map(point),
          cursor: 'inherit',
          barMaxWidth: 32,
          lineStyle: { width: 2 },
          showAllSymbol: true,
          endLabel: {
            show: isAlone && !isBars,
            formatter: `{@[${time ? 1 : 0}]} ${unit}`,
            color: accent,
            fontWeight: 600,
            ...strong,
          },
          markLine: {
            symbol: 'none',
            silent: true,
            lineStyle: { color: bad, type: 'dashed' },
            data: limits.map(({ value, label }) => ({
              [lying ? 'xAxis' : 'yAxis']: value,
              label: { formatter: label, color: bad, ...strong, position: isBars && !lying ? 'end' : 'insideEndTop' },
            })),
          },
        })),
      },
      true,
    );
  }

  return {
    draw,
    end() {
      size.disconnect();
      chart.dispose();
    },
  };
}
