import { editedRecord } from '@/common/api/keep-edits';
import type { ConceptKey } from '@/common/config/panel-concepts';
import type { EditedRecord } from '@/common/forms/keep-record';
import { isNoted, lastRead, noteRead } from '@/common/lib/record-edits';
import { toRaw } from 'vue';
import { findItem } from '../compare';
import { itemsWithDefaults, merging, pristineOf } from '../concepts';
import { type KeptSight, keepSight, noteReturn } from '../identity/kept-sight';
import { isSecret } from '../lost-secrets';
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
    take: (names) => ({
      ...(edited.take(names.filter((name) => !isSecret(panel, concept, name))) as object),
      seen: keepSight(panel, concept, item),
    }),
    put(edits) {
      const { seen, edited: typed } = edits as { seen?: KeptSight; edited?: Item };
      noteReturn(panel, concept, item, seen, typed?.name);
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
