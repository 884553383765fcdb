import type { Chart } from './chart';

const numbers = new Intl.NumberFormat('en-US');

/** How a chart says a value: beside its bars and lines, when it is pointed at, and as a table. */
export const writerOf = ({ write, unit = '' }: Chart): ((value: number | null) => string) =>
  write ?? ((value) => (value === null ? '-' : `${numbers.format(value)} ${unit}`.trim()));
