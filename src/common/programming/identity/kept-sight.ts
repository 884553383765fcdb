import type { ConceptKey } from '@/common/config/panel-concepts';
import { sameId } from '@/common/lib/model';
import { findItem } from '../compare';
import type { Panel } from '../panel';
import type { Item } from '../types';
import { REFERENCES, targetOf } from './references';
import { noteSeen, type Sight, sightOf, sightWith } from './sight';
import { isSame, markOf } from './whereabouts';

// Edits come back after a new sign-in, to lists that were read anew. So what the user saw when they made them is kept
// along with them: an edited item and what it refers to may be others by then.

/** What the user saw, by concept. Only the fields that tell one item from another. */
export type KeptSight = Partial<Record<ConceptKey, readonly Item[]>>;

const TELLING = ['number', 'name', 'comm_type', 'contact_no', 'kf_serial', 'serial_no', 'serial_num'];
const tellingOf = (item: Item): Item =>
  Object.fromEntries(TELLING.filter((field) => field in item).map((field) => [field, item[field]]));

/** Empty for a record that is not a list, as it always stays the same. */
function listIn(sight: Sight, concept: ConceptKey): readonly Item[] | undefined {
  const value = sight[concept as 'user_codes'] as Item[] | undefined;
  return value && !Array.isArray(value) ? [] : value;
}
const isAlike = (one: Item, other: Item) => markOf(one) !== '' && isSame(one, other);

/** To be kept with the edits of an item or a record. */
export function keepSight(panel: Panel, concept: ConceptKey, item: Item): KeptSight {
  const now = sightOf(panel);
  const seenIn = (one: ConceptKey) => listIn(sightWith(item) ?? now, one) ?? listIn(now, one) ?? [];
  const stored = item.isNew ? {} : (findItem(listIn(now, concept), 'number', item.number) ?? {});
  const references = REFERENCES.filter(({ from }) => from === concept).flatMap((reference) =>
    [item, stored].flatMap(reference.numbers).map((number) => ({
      concept: reference.to,
      seen: targetOf(reference, seenIn(reference.to), number),
    })),
  );
  const own = { concept, seen: item.isNew ? undefined : findItem(seenIn(concept), 'number', item.number) };

  const kept: Partial<Record<ConceptKey, Item[]>> = {};
  for (const { concept: one, seen } of [own, ...references]) {
    // Also others of the same name: only who was not there before can be the one that has moved.
    const alike = seen ? seenIn(one).filter((other) => other === seen || isAlike(other, seen)) : [];
    for (const other of alike)
      if (!findItem(kept[one], 'number', other.number)) (kept[one] ??= []).push(tellingOf(other));
  }
  return kept;
}

/**
 * To be called when edits come back to an item or a record, before or after its form is drawn. `typed` is a new name in
 * them, which the panel may have got already.
 */
export function noteReturn(panel: Panel, concept: ConceptKey, item: Item, kept: KeptSight = {}, typed?: unknown): void {
  const now = sightOf(panel);
  const there = findItem(listIn(now, concept), 'number', item.number);
  const isRenamed = typed !== undefined && there !== undefined && isAlike({ name: typed }, { name: markOf(there) });
  const sights = (Object.keys(kept) as ConceptKey[]).map((one) => {
    const seen = kept[one]!.filter(({ number }) => !(isRenamed && one === concept && sameId(number, item.number)));
    const isSeen = (other: Item) => seen.some((each) => sameId(each.number, other.number) || isAlike(each, other));
    return [one, [...seen, ...(listIn(now, one) ?? []).filter((other) => !isSeen(other))]] as const;
  });
  noteSeen(panel, item, { ...now, ...Object.fromEntries(sights) }, true);
}
