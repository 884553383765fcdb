import { BarChart, LineChart } from 'echarts/charts';
import { GridComponent, LegendComponent, MarkLineComponent, TooltipComponent } from 'echarts/components';
import { init, use } from 'echarts/core';
import { SVGRenderer } from 'echarts/renderers';

use([BarChart, LineChart, GridComponent, LegendComponent, MarkLineComponent, TooltipComponent, SVGRenderer]);

export interface Series {
  name: string;
  /** One for each name of the axis; null where nothing was measured. */
  values: readonly (number | null)[];
}

export interface Chart {
  kind?: 'line' | 'bars';
  /** What the values belong to: days, kinds ... */
  names: readonly string[];
  series: readonly Series[];
  unit?: string;
  /** Values at or below it are red. */
  low?: { value: number; label: string };
  /** Bars that lie, for long names. */
  lying?: boolean;
}

/** Told apart without colours, too: from dark to light. */
const MORE_SERIES = ['#7a9be0', '#8a4b00', '#77838d', '#13693a'];

/** One series takes the accent and needs no legend: the title names it, and its newest value stands at its end. */
export function drawChart(box: HTMLElement, chosen: (index: number) => void) {
  const chart = init(box);
  chart.on('click', ({ dataIndex }) => chosen(dataIndex));
  const size = new ResizeObserver(() => chart.resize());
  size.observe(box);

  function draw({ kind = 'line', names, series, unit = '', low, lying }: Chart): void {
    const css = getComputedStyle(box);
    const [accent, ink, quiet, line, bad] = ['--q-primary', '--ink', '--quiet', '--line', '--bad'].map((name) =>
      css.getPropertyValue(name),
    );
    const rem = parseFloat(getComputedStyle(document.documentElement).fontSize); // text follows the browser's
    const text = { color: quiet, fontSize: 0.75 * rem, fontFamily: css.fontFamily };
    const isBars = kind === 'bars';
    const isAlone = series.length === 1;
    const isLow = (value: number | null) => low !== undefined && value !== null && value <= low.value;
    const point = (value: number | null) =>
      isBars
        ? { value, itemStyle: isLow(value) ? { color: bad } : undefined }
        : { value, symbol: isLow(value) ? 'diamond' : 'none', symbolSize: 10, itemStyle: { color: bad } };

    const values = series.flatMap((one) => one.values).filter((value) => value !== null);
    const nameAxis = {
      type: 'category' as const,
      data: [...names],
      boundaryGap: isBars,
      inverse: lying,
      axisLabel: { ...text, interval: lying ? 0 : ('auto' as const) },
      axisTick: { show: false },
      axisLine: { lineStyle: { color: line }, onZero: false },
    };
    // Bars of negative values stand on the floor of the chart, so that a better one is higher.
    const floor = isBars && values.every((value) => value < 0) ? Math.floor(Math.min(...values) / 10) * 10 : undefined;
    const valueAxis = {
      type: 'value' as const,
      scale: !isBars || floor !== undefined,
      min: floor,
      startValue: floor,
      axisLabel: text,
      splitNumber: 4,
      splitLine: { lineStyle: { color: line } },
    };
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
          valueFormatter: (value: unknown) => (typeof value === 'number' ? `${value} ${unit}`.trim() : '-'),
          textStyle: { ...text, color: ink },
        },
        xAxis: lying ? valueAxis : nameAxis,
        yAxis: lying ? nameAxis : valueAxis,
        series: series.map((one) => ({
          type: isBars ? 'bar' : 'line',
          name: one.name,
          data: one.values.map(point),
          barMaxWidth: 32,
          lineStyle: { width: 2 },
          showAllSymbol: true,
          endLabel: {
            show: isAlone && !isBars,
            formatter: `{c} ${unit}`,
            color: accent,
            fontWeight: 600,
            fontSize: 0.8125 * rem,
            fontFamily: css.fontFamily,
          },
          markLine: low && {
            symbol: 'none',
            silent: true,
            lineStyle: { color: bad, type: 'dashed' },
            label: {
              formatter: low.label,
              color: bad,
              fontSize: 0.8125 * rem,
              fontFamily: css.fontFamily,
              position: isBars && !lying ? 'end' : 'insideEndTop',
            },
            data: [lying ? { xAxis: low.value } : { yAxis: low.value }],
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
