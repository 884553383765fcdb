import type { Chart } from './chart';

const numbers = new Intl.NumberFormat('en-US');

/** Writes a value of a chart: for labels, tooltips and the table. */
export const writerOf = ({ write, unit = '' }: Chart): ((value: number | null) => string) =>
  write ?? ((value) => (value === null ? '-' : `${numbers.format(value)} ${unit}`.trim()));
