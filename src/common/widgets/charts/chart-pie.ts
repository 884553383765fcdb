import type { Chart } from './chart';

/** A pie chart, clockwise, with a label beside each part. Parts of zero have no label, but keep their color. */
export function pieOf({ names, series: [{ values }] }: Chart, text: object, isNarrow: boolean) {
  const nothing = { label: { show: false }, labelLine: { show: false } };
  return {
    type: 'pie' as const,
    radius: isNarrow ? '55%' : '75%',
    data: names.map((name, index) => ({ name, value: values[index] ?? 0, ...(!values[index] && nothing) })),
    itemStyle: { borderColor: '#fff', borderWidth: 2 },
    label: { ...text, formatter: '{b}: {c}' },
    labelLine: { length: 8, length2: 8 },
    emphasis: { scale: false },
  };
}
