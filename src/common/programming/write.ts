import { hasStatus, isUnanswered, unlessGone } from '@/common/api/http';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { copy } from '@/common/lib/model';
import { plainApostrophes } from '@/common/lib/search-text';
import { CREDENTIAL_MARK, findItem } from './compare';
import { itemsOf, pristineOf, recordOf } from './concepts';
import { cloudForm } from './devices';
import type { Panel } from './panel';
import { PanelProgrammingService } from './panel-programming-service';
import type { Item } from './types';

/** One item of a list, or the whole record of a concept that is none, in the form that is edited here. */
export interface Entity {
  readonly concept: ConceptKey;
  readonly sent: Item;
  readonly isNew: boolean;
}

/** A snapshot: what is typed from now on is not sent. */
export const snapshot = (panel: Panel, concept: ConceptKey, item = recordOf(panel, concept)): Item => copy(item ?? {});

const nameOf = (item?: Item) =>
  plainApostrophes((item?.name ?? '') as string)
    .trim()
    .toLowerCase();
/** The names of new items whose creation got no answer, empty where they have none. The panel may have them all the same. */
const unanswered = new Map<string, string>();
const keyOf = (panel: Panel, concept: ConceptKey, { number }: Item) => `${panel.panel_id} ${concept} ${Number(number)}`;
/** The panel has this item from a creation that got no answer: it may be sent again. */
export const mayBeSentAgain = (panel: Panel, concept: ConceptKey, held: Item): boolean =>
  nameOf(held) === unanswered.get(keyOf(panel, concept, held));

async function create(panel: Panel, { concept, sent }: Entity, body: object): Promise<void> {
  const { panel_id } = panel;
  const options = { panel_id, returnResults: false };
  const key = keyOf(panel, concept, sent);
  try {
    await PanelProgrammingService.create(concept, body, options);
  } catch (failure) {
    const holder = findItem(pristineOf(panel, concept) as Item[] | undefined, 'number', sent.number);
    const isOwn = holder && mayBeSentAgain(panel, concept, holder);
    if (isUnanswered(failure) && !isOwn) unanswered.set(key, nameOf(sent));
    if (!isOwn || !hasStatus(failure, 422)) throw failure;
    await PanelProgrammingService.update(concept, body, sent.number!, options);
  }
  unanswered.delete(key);
}

/** Has the panel take it, and notes that it has. Reads nothing back. */
export async function write(panel: Panel, entity: Entity): Promise<void> {
  const { concept, sent, isNew } = entity;
  const { panel_id } = panel;
  const itemId = itemsOf(panel, concept) ? (sent.number ?? '') : undefined;
  // Without one the address would mean the whole list.
  if (!isNew && itemId === '') throw new Error(`No item number provided for ${concept}`);
  const body = panel.getJSON(concept, cloudForm(panel, concept, sent));
  const options = { panel_id, returnResults: false };
  await panel.whileBusy(concept, async () => {
    await panel.rest[concept];
    try {
      if (isNew) await create(panel, entity, body);
      else await PanelProgrammingService.update(concept, body, itemId ?? '', options);
    } catch (failure) {
      panel.handleError(failure, concept, sent);
      throw failure;
    }
    const { [CREDENTIAL_MARK]: _, ...written } = sent;
    panel.noteWritten(concept, written);
  });
}

/** Has the panel delete an item, and notes that it has. */
export async function remove(panel: Panel, concept: ConceptKey, number: string | number): Promise<void> {
  await panel.whileBusy(concept, async () => {
    await panel.rest[concept];
    await unlessGone(
      PanelProgrammingService.delete(concept, number, { panel_id: panel.panel_id, returnResults: false }),
    );
    panel.noteDeleted(concept, number);
  });
}
