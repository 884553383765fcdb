import type { ConceptKey } from '@/common/config/panel-concepts';
import { copy, isMissing, sameId } from '@/common/lib/model';
import { toRaw } from 'vue';
import { findItem, isSameContent } from '../compare';
import { pristineOf } from '../concepts';
import { withItsAreas } from '../arming';
import { handlingOf, isReadOnly, isSentUnchanged } from '../handling';
import { isOnlyOpen, shareSight, type Sight, sightOf } from '../identity/sight';
import { numbered } from './merge';
import { expectedOf, isBeingAdded, noteCorrection, noteOrigin, withCopies } from './underway';
import type { Panel } from '../panel';
import { namedConcepts } from '../read';
import type { Edits } from '../panel-services';
import type { ConceptValue, Item } from '../types';
import type { Entity } from './write';

// What one send consists of.

/** How much is sent: all that was edited, one item by its number, or one that is edited outside of its list. */
export interface Given {
  /** The number, if only one item is sent. */
  readonly number?: string | number | null;
  readonly ownCopy?: Item;
  /** Also sends unchanged parts. */
  readonly isForced?: boolean;
  readonly toasts?: boolean;
  /** Only changes the cloud's copy, as the panel is offline. */
  readonly isSaving?: boolean;
}

/** What a press on a button sends. Settled then, as the user may go on editing, or open another panel. */
export interface Settled extends Given {
  readonly concepts: readonly ConceptKey[];
  /**
   * What the user has edited or added: what differs from the panel later was typed meanwhile, or comes from others. With
   * `isForced`, everything.
   */
  readonly edited: Edits;
  /** What the edits were made on. */
  readonly seen: Sight;
  /** All concepts are sent. */
  readonly isAll: boolean;
}
/** The content and the options of one send. */
export interface Sending extends Settled {
  readonly isSaving: boolean;
  /** The names of items that the panel did not accept. They are added as the answers come. */
  readonly refused: string[];
}

const valueOf = (panel: Panel, concept: ConceptKey) =>
  (panel as unknown as Partial<Record<ConceptKey, ConceptValue>>)[concept];

/** Copies of the edited items of a list, or of a record if it was edited. `before` is what they were. */
function editedHere(
  panel: Panel,
  concept: ConceptKey,
  { number, isForced, ownCopy }: Given,
  before?: ConceptValue,
): ConceptValue | undefined {
  const value = ownCopy ? [ownCopy] : valueOf(panel, concept);
  const stored = isForced ? undefined : before;
  const isAdded = (item: Item) => item.isNew && !isBeingAdded(panel, concept, item);
  const isEdited = (item: Item, known?: Item) =>
    isAdded(item) || !known || (known.isNew && isAdded(item)) || !isSameContent(item, known);
  function copyOf(item: Item): Item {
    const copied = copy(item);
    if (!isAdded(item)) delete copied.isNew;
    noteCorrection(panel, concept, copied, item);
    shareSight(item, copied);
    noteOrigin(copied, item);
    return copied;
  }
  if (!value || concept === 'feature_keys') return copy(value);
  if (!Array.isArray(value)) return isEdited(value, stored as Item | undefined) ? copyOf(value) : undefined;
  const known = numbered((stored ?? []) as Item[]);
  const items = toRaw(value) as Item[];
  const all = meant(ownCopy ? items : withCopies(panel, concept, items), number);
  if (!isMissing(number) && !all.length)
    throw new Error(
      `No concept found to update: itemIdentifierKey: number  itemIdentifierValue: ${JSON.stringify(number)}`,
    );
  return all.filter((item) => !isOnlyOpen(item) && isEdited(item, known.get(Number(item.number)))).map(copyOf);
}

/** To be called when a button is pressed. What it returns is sent by `sendSettled`, at once or after a question. */
export function settle(
  panel: Panel,
  wanted: ConceptKey | readonly ConceptKey[] | null | undefined,
  given: Given = {},
): Settled {
  const all = panel.concepts ?? [];
  const requested = withItsAreas(panel, namedConcepts(panel, wanted));
  const isMeant = (concept: ConceptKey) =>
    (requested.length === 1 || !isReadOnly(concept)) && (!given.isForced || isSentUnchanged(concept));
  const concepts = requested.filter((concept) => all.includes(concept) && isMeant(concept));
  if (!concepts.length) throw new Error('Concepts parameter not valid');
  const expected = concepts.map((concept) => [concept, expectedOf(panel, concept)] as const);
  const seen = { ...sightOf(panel), ...Object.fromEntries(expected) };
  const editsOf = (concept: ConceptKey) =>
    editedHere(panel, concept, given, seen[concept as 'user_codes'] as ConceptValue);
  return {
    ...given,
    concepts,
    edited: new Map(concepts.map((concept) => [concept, editsOf(concept)])),
    seen,
    isAll: isMissing(given.number) && String(requested) === String(all),
  };
}

/** The lists and records that are sent. */
export const editedLists = ({ concepts, edited }: Settled): ConceptKey[] =>
  concepts.filter((concept) => [edited.get(concept) ?? []].flat().length > 0);

export const meant = (items: Item[], number: Sending['number']) =>
  isMissing(number) ? items : items.filter((item) => sameId(item.number, number));

export function newItems({ edited, number }: Settled, concept: ConceptKey): Item[] {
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
