import type { ConceptKey } from '@/common/config/panel-concepts';
import { copy, same } from '@/common/lib/model';
import { findItem } from './compare';
import { itemsWithDefaults, itemsOf, merging, pristineOf, recordOf } from './concepts';
import { isMarkedWrong } from './form/entity';
import { noteReturn } from './identity/sight';
import { markOf } from './identity/whereabouts';
import type { Panel } from './panel';
import type { Item } from './types';

/** The edits of an item or a record, which can be applied again later. */
export interface ItemEdits {
  readonly concept: ConceptKey;
  readonly number?: Item['number'];
  readonly fields: Item;
  /** What the user told the edited item by. */
  readonly was?: string;
  /** There were errors in its form, which has to check them again. */
  readonly isWrong?: boolean;
}

/** Secrets, in addition to the fields that the definition calls passwords. They are never kept. */
const SECRETS = ['code', 'user_pin', 'passphrase', 'crypt_key'];

/** The fields that differ from the cloud's copy. For a new item, all fields. */
export function editsOfItem(panel: Panel, concept: ConceptKey, item: Item): ItemEdits {
  const { number, isOpen: _, ...fields } = item;
  const stored = pristineOf(panel, concept);
  const known = Array.isArray(stored) ? findItem(stored as Item[], 'number', number) : stored;
  const before = item.isNew ? undefined : known;
  const typed = Object.entries(fields).filter(([field, value]) => !same(value, before?.[field]));
  return {
    concept,
    number,
    fields: copy(Object.fromEntries(typed)),
    ...(before && { was: markOf(before) }),
    isWrong: isMarkedWrong({ panel, concept, entity: item }),
  };
}

/** The edits without secrets, so that they can be kept beyond the end of the session. */
export function withoutSecrets(panel: Panel, { fields, ...edits }: ItemEdits): ItemEdits {
  const isSecret = (field: string) =>
    SECRETS.includes(field) || panel.getFieldMeta(edits.concept, field)?.DISPLAY.Data_Type === 'Password';
  return { ...edits, fields: Object.fromEntries(Object.entries(fields).filter(([field]) => !isSecret(field))) };
}

/** Applies the edits again. Items that were deleted meanwhile are not created again. */
export function applyEdits(panel: Panel, { concept, number, fields, was, isWrong }: ItemEdits): void {
  const items = itemsOf(panel, concept);
  if (items && fields.isNew) {
    const item = { number, ...fields };
    itemsWithDefaults.add(item);
    items.push(item);
  } else {
    const item = items ? findItem(items, 'number', number) : recordOf(panel, concept);
    if (!item) return;
    if (items) noteReturn(panel, concept, item, was, fields.name);
    merging(() => Object.assign(item, fields));
  }
  if (items) panel.touch(concept, number);
  if (!isWrong) return;
  panel.initializeSessionData(concept, number);
  panel.setInvalidIndicator(true, concept, number);
}

/** All edits of these concepts that are not on the panel yet, without secrets. */
export const unsentEdits = (panel: Panel, concepts: readonly ConceptKey[]): ItemEdits[] =>
  concepts.flatMap((concept) =>
    panel.changed(concept).map((item) => withoutSecrets(panel, editsOfItem(panel, concept, item))),
  );
