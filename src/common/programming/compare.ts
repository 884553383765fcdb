import { same, sameId } from '@/common/lib/model';
import { toRaw } from 'vue';

/** Numbers and padded texts are the same number: "005" is 5. */
export const looselyEqual = (one: unknown, other: unknown): boolean =>
  one === other || (one ?? undefined) === (other ?? undefined) || sameId(one, other);

/**
 * The last item whose field has that value. It looks through the raw list, which is four times as fast, and hands out the
 * list's own reactive item.
 */
export function findItem<T extends object>(
  items: readonly T[] | undefined,
  key: string,
  value: unknown,
): T | undefined {
  if (!items) return undefined;
  const place = toRaw(items).findLastIndex((item) => looselyEqual((item as Record<string, unknown>)[key], value));
  // Read even if it is not there, so that a computed is told when it comes.
  return items[place < 0 ? items.length : place];
}

/** What is only ours is neither compared nor sent. */
export function withoutMarks<T extends object>(item: T): Omit<T, 'isNew' | 'isOpen'> {
  const { isNew: _new, isOpen: _open, ...fields } = item as T & { isNew?: unknown; isOpen?: unknown };
  return fields as Omit<T, 'isNew' | 'isOpen'>;
}

/** On a user code: its card is to be written, too. It never reaches the panel itself. */
export const CREDENTIAL_MARK = 'setCredentialQueryFlag';

/** The cloud tells stars in place of these. An editor has none until they are typed anew: the panel keeps its own. */
const HIDDEN = ['code', 'user_pin'];
const isHidden = (value: unknown) => /^\**$/.test(String((value ?? '') as string));

/** A field without a value is one that is not there. Asked at each key, of all items that were open. */
export function isSameContent(one: object, other: object): boolean {
  const keys = new Set([...Object.keys(one), ...Object.keys(other)]);
  for (const mark of ['isNew', 'isOpen']) keys.delete(mark);
  return [...keys].every((key) => {
    const [mine, theirs] = [one[key as never], other[key as never]];
    return same(mine, theirs) || (HIDDEN.includes(key) && isHidden(mine) && isHidden(theirs));
  });
}
