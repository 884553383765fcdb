import type { ConceptKey } from '@/common/config/panel-concepts';
import { sameId } from '@/common/lib/model';
import { findItem, isSameContent } from '../compare';
import type { Item } from '../types';
import { isSame, keysIn } from './whereabouts';

/** One list of a panel at two moments: who is in both, and who in only one of them. */
export interface Pairs {
  /** By the items of the first list. Some have another number in the second. */
  readonly both: ReadonlyMap<Item, Item>;
  readonly gone: readonly Item[];
  readonly come: readonly Item[];
}

/** People, and the key fobs that they carry. */
export const isPeople = (concept: ConceptKey): boolean => concept === 'user_codes' || concept === 'keyfobs';
/** Whether only the names differ. */
const isRenamed = (one: Item, other: Item) => isSameContent({ ...one, name: '' }, { ...other, name: '' });

/**
 * Compares two lists as a whole. Of two people with one name, each belongs to one in the other list. Who has another name
 * under the same number counts as somebody else, but a thing that only has another name is the same. `longest` is the
 * number of characters that the panel keeps of a name.
 */
export function pairsOf(
  concept: ConceptKey,
  before: readonly Item[] = [],
  after: readonly Item[] = [],
  longest?: number,
): Pairs {
  const both = new Map<Item, Item>();
  const left = new Set(after);
  const pair = (one: Item, other?: Item) => {
    if (other && left.delete(other)) both.set(one, other);
  };
  const numbered = new Map(after.map((item) => [Number(item.number), item]));
  const isStill = (one: Item, there: Item) =>
    isSame(one, there, longest) || (!isPeople(concept) && isRenamed(one, there));
  for (const one of before) {
    const there = numbered.get(Number(one.number));
    if (there && isStill(one, there)) pair(one, there);
  }
  const known = new Map<string, Item[]>();
  for (const item of left) for (const key of keysIn(item)) known.set(key, [...(known.get(key) ?? []), item]);
  for (const one of before) {
    if (both.has(one)) continue;
    const alike = keysIn(one).flatMap((key) => known.get(key) ?? []);
    pair(
      one,
      alike.find((item) => left.has(item)),
    );
  }
  return { both, gone: before.filter((one) => !both.has(one)), come: [...left] };
}

/** Who of the first list is also in the second, and has the same number there. */
export function stayingIn(concept: ConceptKey, before: readonly Item[], after: readonly Item[]): ReadonlySet<Item> {
  const { both } = pairsOf(concept, before, after);
  return new Set([...both].filter(([one, there]) => sameId(one.number, there.number)).map(([one]) => one));
}

/** What of one list another one lacks, with what has its number there. */
export const lostBetween = (
  concept: ConceptKey,
  before: readonly Item[] = [],
  after: readonly Item[] = [],
): { readonly item: Item; readonly instead?: Item }[] =>
  pairsOf(concept, before, after).gone.map((item) => ({ item, instead: findItem(after, 'number', item.number) }));
