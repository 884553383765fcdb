import type { ConceptKey } from '@/common/config/panel-concepts';
import { copy, same } from '@/common/lib/model';
import { merge } from '@/common/lib/record-edits';
import { unsentPanels } from '@/common/systems/unsent-panels';
import { alerts } from '@/common/ui/alerts';
import { keepDraft, takeDrafts } from '@/common/ui/leaving';
import { findItem } from './compare';
import { itemsWithDefaults, itemsOf, merging, recordOf } from './concepts';
import { isMarkedWrong, storedOf } from './form/entity';
import { type KeptSight, keepSight, noteReturn } from './identity/kept-sight';
import { nameOf } from './item-keys';
import { isSecret, isTyped, lostIn, noteLostIn } from './lost-secrets';
import type { Panel } from './panel';
import type { Item } from './types';

/** The edits of an item or a record, which can be applied again later. */
export interface ItemEdits {
  readonly concept: ConceptKey;
  readonly number?: Item['number'];
  readonly fields: Item;
  /** What these fields contained before. */
  readonly before?: Item;
  readonly seen?: KeptSight;
  /** Fields whose new values were secrets, and so are not kept. */
  readonly lost?: readonly string[];
  /** There were errors in its form, which has to check them again. */
  readonly isWrong?: boolean;
}

/** The fields that differ from the cloud's copy. For a new item, all fields. */
export function editsOfItem(panel: Panel, concept: ConceptKey, item: Item): ItemEdits {
  const { number, isOpen: _, ...fields } = item;
  const before = storedOf({ panel, concept, entity: item });
  const typed = Object.keys(fields).filter((field) => !same(fields[field], before?.[field]));
  const pick = (from: Item) => copy(Object.fromEntries(typed.map((field) => [field, from[field]])));
  return {
    concept,
    number,
    fields: pick(fields),
    ...(before && { before: pick(before) }),
    seen: keepSight(panel, concept, item),
    lost: lostIn(item),
    isWrong: isMarkedWrong({ panel, concept, entity: item }),
  };
}

/** The edits without secrets, so that they can be kept beyond the end of the session. */
export function withoutSecrets(panel: Panel, edits: ItemEdits): ItemEdits {
  const { concept, number, fields, before, lost = [] } = edits;
  const known = storedOf({ panel, concept, entity: { number } });
  const secrets = Object.keys(fields).filter((field) => isSecret(panel, concept, field));
  const typed = secrets.filter((field) => isTyped(field, fields[field]) && !same(fields[field], known?.[field]));
  const open = (all?: Item) =>
    Object.fromEntries(Object.entries(all ?? {}).filter(([field]) => !secrets.includes(field)));
  return { ...edits, fields: open(fields), before: before && open(before), lost: [...new Set([...lost, ...typed])] };
}

/** The fields as they are by now, with these edits. Of a list, a colleague's changes stay. */
export const joinedFields = (item: Item, { fields, before }: ItemEdits): Item =>
  before
    ? Object.fromEntries(Object.keys(fields).map((field) => [field, merge(item[field], before[field], fields[field])]))
    : fields;

/** Applies the edits again. Returns false, and changes nothing, if the item was deleted meanwhile. */
export function applyEdits(panel: Panel, edits: ItemEdits): boolean {
  const { concept, number, fields, seen, lost = [], isWrong } = edits;
  const items = itemsOf(panel, concept);
  if (items && fields.isNew) {
    const made = { number, ...fields };
    itemsWithDefaults.add(made);
    items.push(made);
  }
  const item = items ? (fields.isNew ? items.at(-1) : findItem(items, 'number', number)) : recordOf(panel, concept);
  if (!item) return false;
  noteReturn(panel, concept, item, seen, fields.name);
  noteLostIn(item, lost);
  if (!fields.isNew) merging(() => Object.assign(item, joinedFields(item, edits)));
  if (items) panel.touch(concept, number);
  if (isWrong || lost.length) {
    panel.initializeSessionData(concept, number);
    panel.setInvalidIndicator(true, concept, number);
  }
  return true;
}

function deletedText({ panel_id }: Panel, { concept, number, seen }: Omit<ItemEdits, 'fields'>): string {
  const name = nameOf(concept, findItem(seen?.[concept], 'number', number) ?? { number });
  if (unsentPanels().has(panel_id!)) return `${name} has not reached the panel yet. Send the rest first.`;
  return `${name} was deleted meanwhile. Your changes to it were not sent.`;
}
/** Tells whom edits that can't be applied again were for. */
export const tellDeleted = (panel: Panel, edits: ItemEdits): void =>
  void alerts.push({ type: 'warning', text: deletedText(panel, edits) });

/**
 * For the editor of a single item. Its edits come back to its address, where the item may be gone by then: in this case,
 * returns what to tell. `edited` gives the item as long as it has unsent edits.
 */
export function keepDeletedText(panel: Panel, concept: ConceptKey, edited: () => Item | false): string | undefined {
  const key = `deleted ${concept}`;
  const [told] = takeDrafts<string>(key);
  keepDraft(key, () => {
    const item = edited();
    return item && !item.isNew
      ? [deletedText(panel, { concept, number: item.number, seen: keepSight(panel, concept, item) })]
      : [];
  });
  return told;
}

/** All edits of these concepts that are not on the panel yet, without secrets. */
export const unsentEdits = (panel: Panel, concepts: readonly ConceptKey[]): ItemEdits[] =>
  concepts.flatMap((concept) =>
    unsentItems(panel, concept).map((item) => withoutSecrets(panel, editsOfItem(panel, concept, item))),
  );

/** Also those in which only a secret was typed that could not be kept. */
export function unsentItems(panel: Panel, concept: ConceptKey): Item[] {
  const all = itemsOf(panel, concept) ?? [recordOf(panel, concept) ?? []].flat();
  return [...new Set([...panel.changed(concept), ...all.filter((item) => lostIn(item).length > 0)])];
}
