import { same } from '@/common/lib/model';

export const reverse = <T>(items: readonly T[]): T[] => [...items].reverse();

/** Appends the numbers from 0 to `total` - 1 to the list. */
export function range(input: unknown[], total: unknown): unknown[] {
  const count = parseInt(String(total), 10);
  for (let number = 0; number < count; number++) input.push(number);
  return input;
}

/**
 * Removes duplicates, compared by the field `filterOn`, or as a whole if it is not given. A false or empty `filterOn`
 * keeps all.
 */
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

/** The number of open requests on all days. */
export const numOpenJobs = (
  input: readonly (readonly { readonly Status?: string | null }[])[] | null | undefined,
): number | undefined => input?.flat().filter(({ Status }) => Status === 'open').length;
