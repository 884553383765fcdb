import { copy, sameId } from '@/common/lib/model';
import { findItem } from '../compare';
import { itemsOf, recordOf } from '../concepts';
import { noteAbsent } from '../identity/sight';
import type { Panel } from '../panel';
import { type Edits, panelServices } from '../panel-services';
import type { Item } from '../types';
import { newItems, type Sending } from './changes';

// A panel is connected for the first time, and gets all that was prepared for it.

/** Connects the panel. Returns whether what is being sent has gone there by that, with all that was prepared. */
export async function connectWith(panel: Panel, sending: Sending): Promise<boolean> {
  for (const concept of sending.concepts)
    for (const item of newItems(sending, concept)) {
      const mine = itemsOf(panel, concept)?.find((one) => one.isNew && sameId(one.number, item.number));
      for (const one of mine ? [item, mine] : [item]) noteAbsent(one, copy(item));
    }
  const how = { hasTurn: true, edits: sending.edited };
  return (await panelServices.ensureConnectionReady(panel.panel_id!, how)) === 'has edits';
}

/** Adds edits to the programming that was prepared. */
export function putEdits(prepared: Panel, edits: Edits): void {
  for (const [concept, value] of edits) {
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
