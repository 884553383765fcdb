import { same, sameId } from '@/common/lib/model';
import { toRaw } from 'vue';

/** Whether two values are equal. Texts with leading zeros count as numbers: "005" equals 5. */
export const looselyEqual = (one: unknown, other: unknown): boolean =>
  one === other || (one ?? undefined) === (other ?? undefined) || sameId(one, other);

/**
 * The last item whose field has that value. Searches the raw list, which is four times as fast, but returns the
 * reactive item.
 */
export function findItem<T extends object>(
  items: readonly T[] | undefined,
  key: string,
  value: unknown,
): T | undefined {
  if (!items) return undefined;
  const place = toRaw(items).findLastIndex((item) => looselyEqual((item as Record<string, unknown>)[key], value));
  // Also reads a missing item, so that a computed is updated when it is added.
  return items[place < 0 ? items.length : place];
}

/** The item without the fields that belong to the screen. These are neither compared nor sent. */
export function withoutMarks<T extends object>(item: T): Omit<T, 'isNew' | 'isOpen'> {
  const { isNew: _new, isOpen: _open, ...fields } = item as T & { isNew?: unknown; isOpen?: unknown };
  return fields as Omit<T, 'isNew' | 'isOpen'>;
}

/** Marks a user code whose card is to be written, too. The mark is never sent to the panel. */
export const CREDENTIAL_MARK = 'setCredentialQueryFlag';

/**
 * The cloud sends stars in place of these. In an editor they are empty, and the panel keeps its own until new ones are
 * typed.
 */
export const CODES = ['code', 'user_pin'];
export const isStars = (value: unknown): boolean => /^\**$/.test(String((value ?? '') as string));

/** Compares two items. An empty field equals a missing one. Called at each keystroke, for all items that were open. */
export function isSameContent(one: object, other: object): boolean {
  const keys = new Set([...Object.keys(one), ...Object.keys(other)]);
  for (const mark of ['isNew', 'isOpen', CREDENTIAL_MARK]) keys.delete(mark);
  return [...keys].every((key) => {
    const [mine, theirs] = [one[key as never], other[key as never]];
    return same(mine, theirs) || (CODES.includes(key) && isStars(mine) && isStars(theirs));
  });
}
