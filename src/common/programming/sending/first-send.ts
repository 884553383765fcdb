import { catchUp } from './catch-up';
import { editedHere } from './changes';
import { itemsOf, pristineOf } from '../concepts';
import { numbered } from './merge';
import type { Panel } from '../panel';
import type { Item } from '../types';

// The whole programming of a screen is sent to a panel that was never connected.

/** Joins what is edited here with what colleagues have prepared meanwhile. Throws once if that does not fit together. */
export async function catchUpWithAll(panel: Panel): Promise<void> {
  const concepts = panel.concepts!;
  const edited = new Map(concepts.map((concept) => [concept, editedHere(panel, concept, { isForced: false })]));
  const how = { isAll: true, isForced: false, isSaving: false, toasts: false, refused: [] };
  await catchUp(panel, { ...how, concepts, edited }, concepts);
}

/**
 * Marks all that a new panel has not taken as edited. What is known of the panel was read from it meanwhile, but for its
 * users: those of `before` are not there.
 */
export function noteUnsent(panel: Panel, before: readonly Item[] = []): void {
  const gone = new Set(before);
  const users = pristineOf(panel, 'user_codes') as Item[] | undefined;
  panel.setConcept(
    'user_codes',
    users?.filter((user) => !gone.has(user)),
    true,
  );
  for (const concept of panel.concepts!) {
    const items = concept === 'feature_keys' ? undefined : itemsOf(panel, concept);
    const held = items && numbered((pristineOf(panel, concept) ?? []) as Item[]);
    for (const item of items ?? []) {
      if (!held!.has(Number(item.number))) item.isNew = true;
      panel.touch(concept, item.number);
    }
  }
}
