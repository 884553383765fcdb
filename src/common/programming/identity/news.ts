import type { ConceptKey } from '@/common/config/panel-concepts';
import { refusal } from '@/common/ui/failures';
import { findItem } from '../compare';
import { pristineOf } from '../concepts';
import type { Panel } from '../panel';
import type { Item } from '../types';
import { noteSeen, type Sight, sightWith } from './sight';
import { tellWhereabouts } from './tell';
import { isOwn, nameLength, whereIs, type Whereabouts } from './whereabouts';

// What users are told before anything is sent or deleted that would hit something else than they meant.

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
