import type { ConceptKey } from '@/common/config/panel-concepts';
import { copy, isMissing, sameId } from '@/common/lib/model';
import { toRaw } from 'vue';
import { findItem, isSameContent } from '../compare';
import { pristineOf } from '../concepts';
import { handlingOf } from '../handling';
import { isOnlyOpen, shareSight } from '../identity/sight';
import { numbered } from './merge';
import type { Panel } from '../panel';
import type { Edits } from '../panel-services';
import type { ConceptValue, Item } from '../types';
import type { Entity } from './write';

// What one send consists of.

/** The content and the options of one send. Determined at the start, as the user may open another panel meanwhile. */
export interface Sending {
  readonly concepts: readonly ConceptKey[];
  /**
   * What the user has edited or added. This is settled at the start: what differs from the panel later was typed
   * meanwhile, or comes from others. With `isForced`, everything.
   */
  readonly edited: Edits;
  /** All concepts are sent. */
  readonly isAll: boolean;
  /** The number, if only one item is sent. */
  readonly number?: string | number | null;
  /** Also sends unchanged parts. */
  readonly isForced: boolean;
  /** Only changes the cloud's copy, because the panel is offline. */
  readonly isSaving: boolean;
  readonly toasts: boolean;
  /** The names of items that the panel did not accept. */
  readonly refused: string[];
}

const valueOf = (panel: Panel, concept: ConceptKey) =>
  (panel as unknown as Partial<Record<ConceptKey, ConceptValue>>)[concept];

/** Copies of the edited items of a list, or of a record if it was edited. */
export function editedHere(
  panel: Panel,
  concept: ConceptKey,
  { number, isForced }: Pick<Sending, 'number' | 'isForced'>,
): ConceptValue | undefined {
  const value = valueOf(panel, concept);
  const stored = isForced ? undefined : pristineOf(panel, concept);
  const isEdited = (item: Item, before?: Item) => item.isNew || !before || before.isNew || !isSameContent(item, before);
  function copyOf(item: Item): Item {
    const copied = copy(item);
    shareSight(item, copied);
    return copied;
  }
  if (!value || concept === 'feature_keys') return copy(value);
  if (!Array.isArray(value)) return isEdited(value, stored as Item | undefined) ? copyOf(value) : undefined;
  const known = numbered((stored ?? []) as Item[]);
  const all = meant(toRaw(value) as Item[], number);
  if (!isMissing(number) && !all.length)
    throw new Error(
      `No concept found to update: itemIdentifierKey: number  itemIdentifierValue: ${JSON.stringify(number)}`,
    );
  return all.filter((item) => !isOnlyOpen(item) && isEdited(item, known.get(Number(item.number)))).map(copyOf);
}
export const meant = (items: Item[], number: Sending['number']) =>
  isMissing(number) ? items : items.filter((item) => sameId(item.number, number));

export function newItems({ edited, number }: Sending, concept: ConceptKey): Item[] {
  const items = edited.get(concept);
  const isMeant = (item: Item) => item.isNew && (!number || sameId(item.number, number));
  return Array.isArray(items) && concept !== 'feature_keys' ? (items as Item[]).filter(isMeant) : [];
}

/** The changed and new parts of a concept. */
export function changesOf(panel: Panel, concept: ConceptKey, sending: Sending): Entity[] {
  const { isForced, number } = sending;
  const known = pristineOf(panel, concept);
  const edited = sending.edited.get(concept);
  if (!edited) return [];
  if (!Array.isArray(edited)) {
    const record = edited;
    const isNew = (known as Item | undefined)?.isNew === true;
    if (!isNew && !isForced && isSameContent(record, (known ?? {}) as Item)) return [];
    return [{ concept, sent: record, isNew }];
  }
  const items = meant(edited as Item[], number);
  return items.flatMap((item) => {
    const before = findItem(known as Item[] | undefined, 'number', item.number);
    if (before && isSameContent(item, before) && !(isForced && handlingOf(panel, concept, item).isEditable)) return [];
    // What was deleted meanwhile is no new item: somebody else can get its number at any moment. A new item that has the
    // number of another one is refused by the panel.
    return { concept, sent: item, isNew: item.isNew === true };
  });
}
