import { isMissing } from '@/common/lib/model';
import { forSearch } from '@/common/lib/search-text';
import { QueryError } from './query-error';

const alphabet = new Intl.Collator('en');

/** Negative, 0 or positive; not a number where two values have no order. A number may be written as a text. */
function difference(a: unknown, b: unknown): number {
  if (isMissing(a) || isMissing(b)) return NaN;
  if (a instanceof Date || b instanceof Date) return Number(new Date(a as string)) - Number(new Date(b as string));
  if (typeof a === 'string' && typeof b === 'string') return alphabet.compare(a, b);
  return a === '' || b === '' ? NaN : Number(a) - Number(b);
}

function equal(a: unknown, b: unknown): boolean {
  if (isMissing(a) || isMissing(b)) return isMissing(a) && isMissing(b);
  if (typeof a === 'string' && typeof b === 'string') return a === b;
  return difference(a, b) === 0;
}

/** The order of two values in a list: what is missing comes first. */
export const order = (a: unknown, b: unknown): number =>
  Number(isMissing(b)) - Number(isMissing(a)) || difference(a, b) || 0;

export const COMPARISONS = {
  eq: equal,
  ne: (a: unknown, b: unknown) => !equal(a, b),
  gt: (a: unknown, b: unknown) => difference(a, b) > 0,
  ge: (a: unknown, b: unknown) => difference(a, b) >= 0,
  lt: (a: unknown, b: unknown) => difference(a, b) < 0,
  le: (a: unknown, b: unknown) => difference(a, b) <= 0,
};
export type Comparison = keyof typeof COMPARISONS;

/** The functions for filters. With a missing value, each of them gives undefined. */
export const FUNCTIONS = {
  contains: (text: unknown, part: unknown) => forSearch(String(text)).includes(forSearch(String(part))),
  month: (time: unknown) => new Date(time as string).getUTCMonth() + 1,
  year: (time: unknown) => new Date(time as string).getUTCFullYear(),
  cast: (value: unknown, type: unknown) => {
    if (type !== 'Edm.String') throw new QueryError('Values are cast to "Edm.String" only.');
    return String(value);
  },
};
export type FunctionName = keyof typeof FUNCTIONS;

export function call(name: FunctionName, first: unknown, second: unknown): unknown {
  return isMissing(first) ? null : FUNCTIONS[name](first, second);
}
