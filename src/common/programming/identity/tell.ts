import type { ConceptKey } from '@/common/config/panel-concepts';
import { nameIn, nameOf } from '../item-keys';
import type { Item } from '../types';
import { whereIs, type Whereabouts } from './whereabouts';

/** "Zone 012 HALL is now KITCHEN, and HALL has the number 014" */
export function tellWhereabouts(concept: ConceptKey, seen: Item, found: Exclude<Whereabouts, { is: 'same' }>): string {
  const what = nameOf(concept, seen);
  if (found.is === 'gone') return `${what} was deleted`;
  const numbers =
    found.is === 'replaced'
      ? ''
      : [found.now]
          .flat()
          .map(({ number }) => number)
          .join(' or ');
  if (!found.instead) return `${what} has the number ${numbers} now`;
  const next = nameIn(found.instead);
  const news = next ? `is now ${next}` : 'was changed or replaced by a colleague';
  return `${what} ${news}${numbers && `, and ${nameIn(seen)} has the number ${numbers}`}`;
}

/**
 * What has become of those that the user means, in a list that no `Panel` holds. `before` is that list as the user saw
 * it. Empty if nothing else has their numbers.
 */
export function newsAmong(
  concept: ConceptKey,
  meant: readonly Item[],
  before: readonly Item[],
  now: readonly Item[],
): string[] {
  return meant.flatMap((seen) => {
    const found = whereIs(seen, before, now);
    return found.is === 'same' ? [] : tellWhereabouts(concept, seen, found);
  });
}
