import { isUnanswered, ignoreNotFound } from '@/common/api/http';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { copy, sameId } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { forgetDeleted, noteArrived } from './arrivals';
import { noteAbsent } from '../identity/sight';
import { isSame, keyOf, markOf, noteSent } from '../identity/whereabouts';
import { findItem } from '../compare';
import { itemsOf, pristineOf, recordOf } from '../concepts';
import { cloudForm } from '../devices';
import { nameOf } from '../item-keys';
import type { Panel } from '../panel';
import { PanelProgrammingService } from '../panel-programming-service';
import { fetchConcept, untilWhole } from '../read';
import { forEachOf } from './sequence';
import type { Item } from '../types';

/** An item of a list, or the record of a concept that is not a list, in the form that is edited here. */
export interface Entity {
  readonly concept: ConceptKey;
  readonly sent: Item;
  readonly isNew: boolean;
}

/** A copy, so that text typed later is not sent. */
export const snapshot = (panel: Panel, concept: ConceptKey, item = recordOf(panel, concept)): Item => copy(item ?? {});

/** Creations that got no answer. The panel may have created the items anyway. */
class UnansweredItems {
  /** What they are called, by panel, concept and number. */
  readonly marks = new Map<string, string>();

  forgetUser(): void {
    this.marks.clear();
  }
}
const unanswered = service(UnansweredItems);
/** Whether the panel has this item from a creation that got no answer. It may then be sent again. */
export function mayBeSentAgain(panel: Panel, concept: ConceptKey, stored: Item): boolean {
  const name = unanswered.marks.get(keyOf(panel, concept, stored));
  return name !== undefined && isSame({ name }, { name: markOf(stored) });
}

async function create(panel: Panel, { concept, sent }: Entity, body: object, isSaving: boolean): Promise<void> {
  const { panel_id } = panel;
  const options = { panel_id, returnResults: false, isSaving };
  const key = keyOf(panel, concept, sent);
  const isOwn = () => {
    const holder = findItem(pristineOf(panel, concept) as Item[] | undefined, 'number', sent.number);
    return holder !== undefined && mayBeSentAgain(panel, concept, holder);
  };
  try {
    await PanelProgrammingService.create(concept, body, options);
  } catch (failure) {
    if (isUnanswered(failure)) {
      if (!isOwn()) unanswered.marks.set(key, markOf(sent));
      const mine = itemsOf(panel, concept)?.find((item) => item.isNew && sameId(item.number, sent.number));
      if (mine) noteAbsent(mine, copy(sent));
      throw failure;
    }
    // The panel may have got it after its list was last read, even while this order was waiting.
    if (unanswered.marks.has(key) && !isOwn()) await fetchConcept(panel, concept, undefined, 'merge');
    if (!isOwn()) throw failure;
    await PanelProgrammingService.update(concept, body, sent.number!, options);
  }
  unanswered.marks.delete(key);
}

/**
 * Sends an item or record to the panel, or saves it in the cloud's copy, and notes that it was accepted. Does not read it
 * again.
 */
export async function write(panel: Panel, entity: Entity, isSaving = false): Promise<void> {
  const { concept, sent, isNew } = entity;
  const { panel_id } = panel;
  const itemId = itemsOf(panel, concept) ? (sent.number ?? '') : undefined;
  // Without a number, the address would be that of the whole list.
  if (!isNew && itemId === '') throw new Error(`No item number provided for ${concept}`);
  const body = panel.getJSON(concept, cloudForm(panel, concept, sent));
  const options = { panel_id, returnResults: false, isSaving };
  noteSent(panel, concept, sent);
  await panel.whileBusy(concept, async () => {
    await untilWhole(panel, concept);
    try {
      if (isNew) await create(panel, entity, body, isSaving);
      else await PanelProgrammingService.update(concept, body, itemId ?? '', options);
    } catch (failure) {
      panel.handleError(failure, concept, sent);
      throw failure;
    }
    panel.noteWritten(concept, sent);
    if (isNew) noteArrived(panel, concept, sent);
    delete sent.isNew;
  });
}

/** What is to be written of one concept. */
export interface Changes {
  readonly concept: ConceptKey;
  readonly entities: readonly Entity[];
}

/** Writes everything, whatever fails. Returns the failures, and adds the names of what was refused to `refused`. */
export async function writeAll(
  changes: readonly Changes[],
  refused: string[],
  writeOne: (entity: Entity) => Promise<void>,
): Promise<unknown[]> {
  async function attempt(entity: Entity): Promise<unknown[]> {
    try {
      await writeOne(entity);
      return [];
    } catch (failure) {
      refused.push(nameOf(entity.concept, entity.sent));
      return [failure];
    }
  }
  return (await Promise.all(changes.map(({ concept, entities }) => forEachOf(concept, entities, attempt)))).flat(2);
}

/** Deletes an item on the panel, and notes that it was deleted. */
export async function remove(panel: Panel, concept: ConceptKey, number: string | number): Promise<void> {
  await panel.whileBusy(concept, async () => {
    await untilWhole(panel, concept);
    await ignoreNotFound(
      PanelProgrammingService.delete(concept, number, { panel_id: panel.panel_id, returnResults: false }),
    );
    panel.noteDeleted(concept, number);
    forgetDeleted(panel, concept, number);
  });
}
