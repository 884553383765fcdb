import type { ConceptKey } from '@/common/config/panel-concepts';
import { copy } from '@/common/lib/model';
import { noteRead } from '@/common/lib/record-edits';
import { findItem } from '../compare';
import { pristineOf } from '../concepts';
import { noteAbsent, sightWith } from '../identity/sight';
import type { Panel } from '../panel';
import type { Item } from '../types';
import { takeNews } from './catch-up';
import { type Given, settle } from './changes';
import { sendSettled } from './send';
import type { Turn } from './turns';
import { expectedOf } from './underway';

// An editor of one item works on a copy of its own. So the panel's list never has unsent text, and nothing that happens to
// the list, or to the screen, changes what is sent.

/** A new item with a free number, which the list does not keep. */
export async function beginNew(panel: Panel, concept: ConceptKey): Promise<Item> {
  const made = await panel.newItem(concept, false, false);
  await panel.deleteItem(concept, made, false);
  return copy(made);
}

/** An item of the list, with what is on its way to the panel. */
export function openCopy(panel: Panel, concept: ConceptKey, { number }: Item): Item {
  const opened = copy(findItem(expectedOf(panel, concept) as Item[], 'number', number)!);
  noteRead(opened);
  return opened;
}

export interface How extends Given {
  /** Changes what no editor shows, like codes. */
  readonly opened?: (now: Item) => void;
  readonly turn?: Turn;
}
/** Sends such a copy, when it has its turn. In the end it has what the panel has by then. */
export async function sendCopy(
  panel: Panel,
  concept: ConceptKey,
  item: Item,
  { opened, turn, ...given }: How = {},
): Promise<void> {
  const seen = (sightWith(item) ?? panel.pristine)[concept as 'user_codes'];
  const known = item.isNew ? undefined : findItem(seen, 'number', item.number);
  takeNews(panel, concept, item, opened);
  try {
    await sendSettled(panel, settle(panel, concept, { ...given, number: item.number, ownCopy: item }), turn);
    item.isNew = false; // the list has it now, and would name it as the holder of this number
  } catch (failure) {
    // What a colleague has deleted meanwhile can only be added again.
    if (known && !findItem(pristineOf(panel, concept) as Item[] | undefined, 'number', item.number)) {
      item.isNew = true;
      noteAbsent(item, known);
    }
    throw failure;
  } finally {
    takeNews(panel, concept, item, opened);
  }
}
