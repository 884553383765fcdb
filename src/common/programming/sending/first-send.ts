import { copy, sameId } from '@/common/lib/model';
import { findItem } from '../compare';
import { itemsOf, pristineOf, recordOf } from '../concepts';
import { noteLost } from '../identity/sight';
import type { Panel } from '../panel';
import { PanelProgrammingService } from '../panel-programming-service';
import type { Item } from '../types';
import { catchUp } from './catch-up';
import { editedHere, newItems, type Sending } from './changes';
import { numbered } from './merge';

// A panel is connected for the first time, and gets all that was prepared for it.

/** By panel, the edits whose sending has led to the connection. They go along, as the connection may be cut off. */
const edits = new Map<string, Sending['edited']>();

/** Connects the panel, which then also has these edits. */
export async function connectWith(panel: Panel, sending: Sending): Promise<void> {
  const { panel_id } = panel;
  const { concepts, edited } = sending;
  for (const concept of concepts)
    for (const item of newItems(sending, concept)) {
      const mine = itemsOf(panel, concept)?.find((one) => one.isNew && sameId(one.number, item.number));
      for (const one of mine ? [item, mine] : [item]) noteLost(one, copy(item)); // it will be there, and is no second one
    }
  edits.set(String(panel_id), edited);
  try {
    await PanelProgrammingService.reach({ panel_id }, true);
  } finally {
    edits.delete(String(panel_id));
  }
}

/** Adds these edits to the programming that was prepared. */
export function takeEdits(prepared: Panel): void {
  for (const [concept, value] of edits.get(String(prepared.panel_id)) ?? []) {
    const items = itemsOf(prepared, concept);
    if (!items) Object.assign(recordOf(prepared, concept) ?? {}, copy(value));
    else
      for (const item of copy(value) as Item[]) {
        const known = findItem(items, 'number', item.number);
        if (known) Object.assign(known, item);
        else items.push(item);
      }
  }
}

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
