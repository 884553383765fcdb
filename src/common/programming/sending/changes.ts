import type { ConceptKey } from '@/common/config/panel-concepts';
import { copy, isMissing, sameId } from '@/common/lib/model';
import { toRaw } from 'vue';
import { findItem, isSameContent } from '../compare';
import { pristineOf } from '../concepts';
import { handlingOf } from '../handling';
import { shareSight } from '../identity/sight';
import type { Panel } from '../panel';
import type { ConceptValue, Item } from '../types';
import type { Entity } from './write';

// What one send consists of.

/** The content and the options of one send. Determined at the start, as the user may open another panel meanwhile. */
export interface Sending {
  readonly concepts: readonly ConceptKey[];
  /** The edited programming at the start. Later edits are not sent. */
  readonly edited: ReadonlyMap<ConceptKey, ConceptValue | undefined>;
  /** The whole programming is sent. */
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

/** A copy of the edited concept. If only one item is sent, just that item, as a panel may have 10,000 user codes. */
export function editedHere(panel: Panel, concept: ConceptKey, number: Sending['number']): ConceptValue | undefined {
  const value = valueOf(panel, concept);
  if (!Array.isArray(value)) return copy(value);
  const items = meant(toRaw(value) as Item[], number);
  const copies = copy(items);
  for (const [place, item] of items.entries()) if (typeof item === 'object') shareSight(item, copies[place]);
  return copies;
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
  if (!isMissing(number) && !items.length)
    throw new Error(
      `No concept found to update: itemIdentifierKey: number  itemIdentifierValue: ${JSON.stringify(number)}`,
    );
  // A new item with the number of another one is sent as new, so that the panel refuses it. As a change it would
  // overwrite the other one.
  const isTwin = (item: Item) =>
    item.isNew === true && items.some((one) => !one.isNew && sameId(one.number, item.number));
  return items.flatMap((item) => {
    const before = findItem(known as Item[] | undefined, 'number', item.number);
    if (before && isSameContent(item, before) && !(isForced && handlingOf(panel, concept, item).isEditable)) return [];
    return { concept, sent: item, isNew: !before || isTwin(item) };
  });
}
