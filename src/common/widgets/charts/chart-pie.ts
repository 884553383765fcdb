import type { Chart } from './chart';

/** The parts of a whole, clockwise. Each says beside it what it is; one that is nothing keeps its place in silence. */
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
