import type { ConceptKey } from '@/common/config/panel-concepts';
import { copy, sameId } from '@/common/lib/model';
import { toRaw } from 'vue';
import { isSameContent } from '../compare';
import { numbered } from './merge';
import type { Panel } from '../panel';
import type { ConceptValue, Item } from '../types';

// What is on its way from the lists of a panel. Their user can go on editing the same items, or take back what they type
// there: neither changes what a press on "Send" has settled.

/** The item of the list that a copy on its way was made of, and what that was then. */
const origins = new WeakMap<Item, { readonly item: Item; readonly was: Item }>();
export const noteOrigin = (sent: Item, item: Item): void =>
  void origins.set(toRaw(sent), { item: toRaw(item), was: copy(toRaw(sent)) });

/** What an item of the list was when this copy of it was sent. Undefined if the copy was not made of it. */
export function wasWhenSent(sent: Item, item: Item): Item | undefined {
  const origin = origins.get(toRaw(sent));
  return origin?.item === toRaw(item) ? origin.was : undefined;
}

/** Copies of what is being sent of a list or record, the last one last. */
export const underWay = (panel: Panel, concept: ConceptKey): Item[] =>
  concept === 'feature_keys'
    ? []
    : panel.works.flatMap((work) => [toRaw(work).edited?.get(concept) ?? []].flat() as Item[]);

/** Whether an item or a record of the panel is being sent as it is now. */
export const isUnderWay = (panel: Panel, concept: ConceptKey, item: Item): boolean =>
  underWay(panel, concept).some((sent) => sameId(sent.number, item.number) && isSameContent(sent, item));

/** Whether a new item is being added to the panel. To whoever sends it again, it is there already. */
export const isBeingAdded = (panel: Panel, concept: ConceptKey, item: Item): boolean =>
  item.isNew === true && underWay(panel, concept).some((sent) => wasWhenSent(sent, item));

/** A list or a record as the panel will have it when all has arrived. */
export function expectedOf(panel: Panel, concept: ConceptKey): ConceptValue | undefined {
  const stored = toRaw(panel.pristine[concept as 'user_codes']) as ConceptValue | undefined;
  const sent = copy(underWay(panel, concept)); // what colleagues change is added to these when their turn comes
  if (!sent.length || !stored) return stored;
  if (!Array.isArray(stored)) return sent.at(-1);
  // A new item can have the number of another one. They stay two items.
  const changed = numbered(sent.filter(({ isNew }) => !isNew));
  const added = numbered(sent.filter(({ isNew }) => isNew));
  return [...(stored as Item[]).map((item) => changed.get(Number(item.number)) ?? item), ...added.values()];
}
