import { same } from '@/common/lib/model';

export const reverse = <T>(items: readonly T[]): T[] => [...items].reverse();

/** Puts the numbers from 0 up to below `total` at the end of that list. */
export function range(input: unknown[], total: unknown): unknown[] {
  const count = parseInt(String(total), 10);
  for (let number = 0; number < count; number++) input.push(number);
  return input;
}

/** The first of each, compared by the member `filterOn` or, without it, as a whole. A false or empty `filterOn` keeps all. */
export function unique<T>(items: readonly T[], filterOn?: unknown): readonly T[] {
  if (!Array.isArray(items) || (filterOn !== undefined && !filterOn)) return items;
  const seen = new Set<unknown>();
  return items.filter((item: unknown) => {
    const isRecord = typeof item === 'object' && item !== null;
    const value = isRecord && typeof filterOn === 'string' ? (item as Record<string, unknown>)[filterOn] : item;
    const isKnown = seen.has(value) || (typeof value === 'object' && [...seen].some((other) => same(other, value)));
    seen.add(value);
    return !isKnown;
  });
}

/** How many requests of all the days are still open. */
export const numOpenJobs = (
  input: readonly (readonly { readonly Status?: string | null }[])[] | null | undefined,
): number | undefined => input?.flat().filter(({ Status }) => Status === 'open').length;
