import { BarChart, CustomChart, LineChart, PieChart } from 'echarts/charts';
import { GridComponent, LegendComponent, MarkLineComponent, TooltipComponent } from 'echarts/components';
import { init, use } from 'echarts/core';
import { SVGRenderer } from 'echarts/renderers';
import { barsInTime, nameAxisOf, nearest, timeAxisOf, valueAxisOf } from './chart-axes';
import { pieOf } from './chart-pie';
import { writerOf } from './chart-values';

use([
  BarChart,
  CustomChart,
  LineChart,
  PieChart,
  GridComponent,
  LegendComponent,
  MarkLineComponent,
  TooltipComponent,
  SVGRenderer,
]);

export interface Series {
  name: string;
  /** One value for each name of the axis. Null if nothing was measured. */
  values: readonly (number | null)[];
  /** For a series with which the others are compared. */
  isPale?: boolean;
  /** A trend, drawn as a straight line over the bars. */
  trend?: readonly number[];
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
  /** The time that one value stands for, like an hour or a day. Bars on a time axis allow only one series. */
  span: number;
}

export interface Chart {
  /** A pie chart allows only one series. */
  kind?: 'line' | 'area' | 'bars' | 'pie' | 'table';
  /** The names on the axis, to which the values belong: days, kinds ... */
  names: readonly string[];
  /** The heading of the names in a table. */
  namesAre?: string;
  /** The heading of the values. If given, both axes have titles. */
  valuesAre?: string;
  series: readonly Series[];
  unit?: string;
  /** Writes a value. By default it is a number with its unit. */
  write?: (value: number | null) => string;
  /** Shows the value of each bar. */
  labels?: boolean;
  /** Shows a point for each value of a line. */
  points?: boolean;
  /** The values are counts: the axis has whole steps and begins at 0. */
  counts?: boolean;
  /** Animates changes. */
  moves?: boolean;
  /** Values at or below it are red. */
  low?: Limit;
  /** Values at or above it are red. */
  high?: Limit;
  /** The range that the value axis covers at least, and its steps. */
  scale?: { from: number; to: number; step: number };
  /** For values that were not measured regularly. The axis then shows time, with gaps where nothing was measured. */
  time?: Time;
  /** The tooltip for each name, in lines. By default its values. */
  tips?: readonly string[];
  /** Horizontal bars, for long names. */
  horizontal?: boolean;
}

/** Differ in brightness, too, for people who don't see the colors. */
const MORE_SERIES = ['#7a9be0', '#8a4b00', '#77838d', '#13693a'];

const wantsRest = () => matchMedia('(prefers-reduced-motion: reduce)').matches;

/** Shown as text and never as markup, as it may come from outside. */
function textBox(text: string): HTMLElement {
  const box = document.createElement('div');
  box.style.whiteSpace = 'pre-line';
  box.textContent = text;
  return box;
}

const trendOf = ({ trend }: Series, color: string) => {
  const lineStyle = { width: 3, color };
  return trend ? { type: 'line', data: trend, symbol: 'none', silent: true, lineStyle, tooltip: { show: false } } : [];
};

/**
 * Draws a chart into an element. A single series has the accent color and no legend, and its latest value is shown at
 * its end. `choice` returns what a click on a name's column does, if anything.
 */
export function drawChart(box: HTMLElement, choice: () => ((index: number) => void) | undefined) {
  const chart = init(box);
  let shown: Chart | undefined;
  let width = chart.getWidth();
  const size = new ResizeObserver(() => {
    const isSame = chart.getWidth() === box.clientWidth && chart.getHeight() === box.clientHeight;
    if (isSame || !box.clientWidth) return; // a hidden chart keeps its size
    chart.resize();
    if (shown && chart.getWidth() !== width) draw(shown); // the number of labels depends on the width
  });
  size.observe(box);

  /** A click anywhere in the column counts, even above a low bar. */
  function indexAt(x: number, y: number): number {
    if (!shown || !chart.containPixel('grid', [x, y])) return -1;
    const [across, up] = chart.convertFromPixel('grid', [x, y]);
    if (shown.time) return nearest(shown.time, across);
    return shown.horizontal ? up : across;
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
    const isChange = shown !== undefined && shown !== now;
    shown = now;
    width = chart.getWidth(); // the element itself has no width while it is hidden
    const { kind = 'line', series, low, high, time, tips, horizontal } = now;
    const write = writerOf(now);
    const writePoint = ({ value }: { value: unknown }) => write(Number(Array.isArray(value) ? value[1] : value));
    const css = getComputedStyle(box);
    const [accent, ink, quiet, line, bad] = ['--q-primary', '--ink', '--quiet', '--line', '--bad'].map((name) =>
      css.getPropertyValue(name),
    );
    const rem = parseFloat(getComputedStyle(document.documentElement).fontSize); // follows the browser's font size
    const text = { color: quiet, fontSize: 0.75 * rem, fontFamily: css.fontFamily };
    const strong = { fontSize: 0.8125 * rem, fontFamily: css.fontFamily };
    const isBars = kind === 'bars';
    const isAlone = series.length === 1;

    const frame = {
      animation: now.moves === true && isChange && !wantsRest(),
      animationDuration: 1000,
      animationEasing: 'quadraticIn' as const,
      color: [accent, ...MORE_SERIES],
    };
    const tooltip = {
      confine: true,
      valueFormatter: (value: unknown) => write(typeof value === 'number' ? value : null),
      textStyle: { ...text, color: ink },
    };
    if (kind === 'pie') {
      chart.setOption({ ...frame, tooltip, series: pieOf(now, { ...text, color: ink }, width < 30 * rem) }, true);
      return;
    }

    const isPast = (value: number | null) =>
      value !== null && (value <= (low?.value ?? -Infinity) || value >= (high?.value ?? Infinity));
    const colorOf = (value: number) => (isPast(value) ? bad : accent);
    function point(value: number | null, index: number) {
      const place = time ? [time.at[index], value] : value;
      if (isBars) return { value: place, itemStyle: isPast(value) ? { color: bad } : undefined };
      if (isPast(value)) return { value: place, symbol: 'diamond', symbolSize: 10, itemStyle: { color: bad } };
      return { value: place, symbol: time || now.points ? 'circle' : 'none', symbolSize: now.points ? 7 : 4 };
    }

    const nameAxis = {
      ...(time ? timeAxisOf(time, width / (5 * rem)) : nameAxisOf(now, width, rem)),
      axisTick: { show: false },
    };
    const titled = (name?: string) =>
      now.valuesAre ? { name, nameLocation: 'middle' as const, nameTextStyle: { ...text, padding: 6 } } : undefined;
    const valueAxis = valueAxisOf(now);
    const limits = [low, high].filter((limit) => limit !== undefined);
    chart.setOption(
      {
        ...frame,
        grid: {
          left: 8,
          right: isAlone && !horizontal && (!isBars || limits.length) ? 4.75 * rem : 16,
          top: isAlone ? 12 : 2.25 * rem,
          bottom: 8,
          outerBoundsMode: 'same' as const,
        },
        legend: {
          show: !isAlone,
          selectedMode: false,
          top: 0,
          left: 8,
          textStyle: { ...text, color: ink },
          data: series.map(({ name }) => name),
        },
        tooltip: {
          ...tooltip,
          trigger: 'axis',
          formatter: tips && (([{ dataIndex }]: { dataIndex: number }[]) => textBox(tips[dataIndex])),
        },
        [horizontal ? 'yAxis' : 'xAxis']: {
          ...nameAxis,
          ...titled(now.namesAre),
          axisLabel: { ...text, ...nameAxis.axisLabel },
          axisLine: { lineStyle: { color: line }, onZero: false },
        },
        [horizontal ? 'xAxis' : 'yAxis']: {
          ...valueAxis,
          ...titled(now.valuesAre),
          axisLabel: { ...text, formatter: now.write },
          splitLine: { lineStyle: { color: line } },
        },
        series: [
          ...series.map((one) => ({
            ...(isBars && time ? barsInTime(time, valueAxis.min ?? 0, colorOf) : { type: isBars ? 'bar' : 'line' }),
            name: one.name,
            data: one.values.map(point),
            color: one.isPale ? MORE_SERIES[0] : undefined,
            cursor: 'inherit',
            barMaxWidth: 32,
            lineStyle: { width: 2 },
            areaStyle: kind === 'area' ? { opacity: 0.15 } : undefined,
            showAllSymbol: true,
            label: {
              show: now.labels,
              position: horizontal ? 'right' : 'top',
              formatter: writePoint,
              ...text,
              color: ink,
            },
            labelLayout: { hideOverlap: true },
            endLabel: {
              show: isAlone && !isBars,
              formatter: writePoint,
              color: accent,
              fontWeight: 600,
              ...strong,
            },
            markLine: {
              symbol: 'none',
              silent: true,
              lineStyle: { color: bad, type: 'dashed' },
              data: limits.map(({ value, label }) => ({
                [horizontal ? 'xAxis' : 'yAxis']: value,
                label: {
                  formatter: label,
                  color: bad,
                  ...strong,
                  position: isBars && !horizontal ? 'end' : 'insideEndTop',
                },
              })),
            },
          })),
          ...series.flatMap((one) => trendOf(one, ink)),
        ],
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
