import type { ConceptKey } from '@/common/config/panel-concepts';
import { refusal } from '@/common/ui/failures';
import { findItem } from '../compare';
import { pristineOf } from '../concepts';
import { nameIn, nameOf } from '../item-keys';
import type { Panel } from '../panel';
import type { Item } from '../types';
import { noteSeen, type Sight, sightWith } from './sight';
import { isOwn, nameLength, whereIs, type Whereabouts } from './whereabouts';

// What users are told before anything is sent or deleted that would hit something else than they meant.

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

/** What the user has to know about an item that they saw, as its number means something else by now. */
export function newsOf(
  panel: Panel,
  concept: ConceptKey,
  seen: Item,
  before: readonly Item[] = [],
): { readonly is: Whereabouts['is']; readonly text: string } | undefined {
  const now = (pristineOf(panel, concept) ?? []) as Item[];
  const found = whereIs(seen, before, now, nameLength(panel, concept));
  if (found.is === 'same' || ('instead' in found && found.instead && isOwn(panel, concept, found.instead)))
    return undefined;
  return { is: found.is, text: tellWhereabouts(concept, seen, found) };
}

/**
 * Like `newsOf`, for an item that the user has edited. Was no form of it open, they saw what `before` has. The user is
 * told only once.
 */
export function newsOfEdited(panel: Panel, concept: ConceptKey, item: Item, before: Sight) {
  const list = (sightWith(item) ?? before)[concept as 'user_codes'];
  const seen = findItem(list, 'number', item.number);
  const news = seen && newsOf(panel, concept, seen, list);
  if (news) noteSeen(panel, item);
  return news;
}

export const clashError = (texts: readonly string[]): Error =>
  refusal(`${texts.join(', ')}. Check your changes, and send them again if they are still right.`);
