import { editedRecord } from '@/common/api/keep-edits';
import type { ConceptKey } from '@/common/config/panel-concepts';
import type { EditedRecord } from '@/common/forms/keep-record';
import { isNoted, lastRead, noteRead } from '@/common/lib/record-edits';
import { toRaw } from 'vue';
import { findItem } from '../compare';
import { itemsWithDefaults, merging, pristineOf } from '../concepts';
import { noteReturn } from '../identity/sight';
import { markOf } from '../identity/whereabouts';
import { withoutSecrets } from '../item-edits';
import type { Panel } from '../panel';
import type { Item } from '../types';

/**
 * An item of a panel's list, for `keepRecord`. By default it is compared with what the panel has, and a new item with
 * what it was when it was passed to `noteRead`.
 */
export function editedItem(
  panel: Panel,
  concept: ConceptKey,
  item: Item,
  saved = () =>
    item.isNew ? lastRead(item) : findItem(pristineOf(panel, concept) as Item[] | undefined, 'number', item.number),
): EditedRecord {
  const edited = editedRecord(item, saved);
  return {
    ...edited,
    take(names) {
      const fields = Object.fromEntries(names.map((name) => [name, true]));
      const edits = edited.take(Object.keys(withoutSecrets(panel, { concept, fields }).fields));
      return { ...(edits as object), was: item.isNew ? '' : markOf(saved() ?? {}) };
    },
    put(edits) {
      const { was, edited: typed } = edits as { was?: string; edited?: Item };
      if (!item.isNew) noteReturn(panel, concept, item, was, typed?.name);
      merging(() => edited.put(edits));
      if (item.isNew) itemsWithDefaults.add(toRaw(item));
    },
  };
}

/**
 * To be called before an item is sent. Should there be no answer, the panel may have a new item all the same. Its number
 * is therefore kept with its edits, so that after a new sign-in the same item is sent again, and not a second one.
 */
export function noteNumber(item: Item): void {
  if (item.isNew && isNoted(item)) noteRead(item, { ...lastRead(item), number: undefined });
}
