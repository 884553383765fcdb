import type { ConceptKey } from '@/common/config/panel-concepts';
import { copy, same, sameId } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { reactive, shallowReactive, toRaw } from 'vue';
import { CODES, isSameContent, withoutMarks } from '../compare';
import type { Sight } from '../identity/sight';
import { numbered } from './merge';
import type { Panel } from '../panel';
import { type Edits, panelServices } from '../panel-services';
import type { ConceptValue, Item } from '../types';

// What this user is sending to panels, from the press on a button until it has arrived. They can go on with the same items
// meanwhile, on any screen: these show them as they were sent.

interface Sent {
  /** The one whose screen has sent it. */
  readonly panel: Panel;
  readonly edited: Edits;
  /** What the edits were made on. */
  readonly seen: Sight;
  /** It was edited outside of its list, which doesn't have it yet. */
  readonly ownCopy?: Item;
  readonly end: Promise<unknown>;
}
class UnderWay {
  readonly all = shallowReactive(new Set<Sent>());

  signedOut(): void {
    this.all.clear();
  }
}
const underWay = service(UnderWay);

export async function whileUnderWay(
  panel: Panel,
  { edited, seen, ownCopy }: Omit<Sent, 'panel' | 'end'>,
  work: () => Promise<void>,
): Promise<void> {
  let hasEnded = () => {};
  const end = new Promise<void>((done) => {
    hasEnded = done;
  });
  const one = { panel: toRaw(panel), edited, seen, ownCopy, end };
  underWay.all.add(one);
  try {
    await work();
  } finally {
    underWay.all.delete(one);
    for (const sent of [...edited.values()].flatMap(itemsIn)) if (sent.isNew) staysNew(sent);
    hasEnded();
  }
}

const itemsIn = (value: unknown) => [value ?? []].flat() as Item[];
const sentTo = (panel: Panel, concept: ConceptKey): Sent[] =>
  concept === 'feature_keys'
    ? []
    : [...underWay.all].filter((one) => sameId(one.panel.panel_id, panel.panel_id) && one.edited.get(concept));
const isFrom = (panel: Panel) => (one: Sent) => one.panel === toRaw(panel);
/** Copies of what is being sent of a list or record, the last one last. */
export const itemsUnderWay = (panel: Panel, concept: ConceptKey): Item[] =>
  sentTo(panel, concept).flatMap(({ edited }) => itemsIn(edited.get(concept)));

/** Adds what is being sent to a list or record, as the cloud has it. */
function withSent(stored: ConceptValue | undefined, concept: ConceptKey, all: readonly Sent[]) {
  if (!stored || !all.length) return stored;
  const items = numbered(itemsIn(stored));
  // A new item can have the number of another one. They stay two items.
  const added = new Map<number, Item>();
  for (const { edited, seen } of all) {
    const known = numbered(itemsIn(seen[concept as 'user_codes']));
    for (const sent of itemsIn(edited.get(concept))) {
      const number = Number(sent.number);
      const was = (!sent.isNew && known.get(number)) || {};
      const isEdited = (field: string) => !CODES.includes(field) && !same(sent[field], was[field]);
      const edits = Object.fromEntries(Object.entries(sent).filter(([field]) => isEdited(field)));
      const list = sent.isNew || !items.has(number) ? added : items;
      if (!sent.isNew && !list.has(number)) continue; // it is gone, or not there yet
      list.set(number, copy({ ...list.get(number), ...edits }));
    }
  }
  const now = [...items.values(), ...added.values()];
  return Array.isArray(stored) ? now : now[0];
}

const withSentFrom = (panel: Panel, concept: ConceptKey, isMeant: (one: Sent) => boolean = () => true) =>
  withSent(
    toRaw(panel.pristine[concept as 'user_codes']),
    concept,
    sentTo(panel, concept).filter(isFrom(panel)).filter(isMeant),
  );
/** A list or a record as the panel will have it when all has arrived that was sent from this screen. */
export const expectedOf = (panel: Panel, concept: ConceptKey): ConceptValue | undefined => withSentFrom(panel, concept);

/**
 * The items of a list, with what was sent from editors of their own. Else an item that nobody has touched in the list would
 * look as if it had been put back there.
 */
export function withCopies(panel: Panel, concept: ConceptKey, items: Item[]): Item[] {
  const copies = sentTo(panel, concept)
    .filter(isFrom(panel))
    .filter(({ ownCopy }) => ownCopy);
  if (!copies.length) return items;
  const touched = new Set(copies.map(({ ownCopy }) => Number(ownCopy!.number)));
  const [expected, inList] = [expectedOf(panel, concept), withSentFrom(panel, concept, (one) => !one.ownCopy)].map(
    (all) => numbered(itemsIn(all)),
  );
  return items.map((item) => {
    const number = Number(item.number);
    const known = touched.has(number) && !item.isNew ? inList.get(number) : undefined;
    return (known && isSameContent(item, known) && expected.get(number)) || item;
  });
}

/** The items of a list as their user has last sent them. New ones follow when they are there. */
export const shownItems = (panel: Panel, concept: ConceptKey): Item[] =>
  itemsIn(expectedOf(panel, concept)).filter(({ isNew }) => !isNew);

/** A new panel gets everything by its first connection. */
const sentElsewhere = (panel: Panel, concept: ConceptKey): Sent[] =>
  panelServices.hasBeenEstablished(panel.panel_id!) ? sentTo(panel, concept).filter((one) => !isFrom(panel)(one)) : [];

/** For a screen that opens while something is sent from another one: a list or record as the cloud has it, with that. */
export function withOthers(panel: Panel, concept: ConceptKey, now: ConceptValue): ConceptValue {
  const others = sentElsewhere(panel, concept);
  if (!others.length) return now;
  const all = withSent(now, concept, others)!;
  return Array.isArray(all) ? (all as Item[]).map((item) => withoutMarks(item) as Item) : all;
}
/** Resolves when all that has arrived, or failed. Undefined if there is none. */
export function untilOthersEnd(panel: Panel, concept: ConceptKey): Promise<unknown> | undefined {
  const ends = sentElsewhere(panel, concept).map(({ end }) => end);
  return ends.length ? Promise.all(ends) : undefined;
}

/** Whether an item or a record of the panel is being sent as it is now. */
export function isUnderWay(panel: Panel, concept: ConceptKey, item: Item): boolean {
  const [sent, now] = [itemsUnderWay(panel, concept), itemsIn(expectedOf(panel, concept))].map((items) =>
    numbered(items).get(Number(item.number)),
  );
  const codes = CODES.map((field) => [field, sent?.[field]]);
  return sent !== undefined && isSameContent({ ...now, ...Object.fromEntries(codes) }, item);
}

/** The items of lists and forms of which copies were sent, and what they were then. */
const origins = new WeakMap<Item, { readonly item: Item; readonly was: Item }>();
export const noteOrigin = (sent: Item, item: Item): void =>
  void origins.set(toRaw(sent), { item: toRaw(item), was: copy(toRaw(sent)) });

/** What an item was when this copy of it was sent. Undefined if the copy was not made of it. */
export function wasWhenSent(sent: Item, item: Item): Item | undefined {
  const origin = origins.get(toRaw(sent));
  return origin?.item === toRaw(item) ? origin.was : undefined;
}
/** Whether a new item is being added to the panel. To whoever sends it again, it is there already. */
export const isBeingAdded = (panel: Panel, concept: ConceptKey, item: Item): boolean =>
  itemsUnderWay(panel, concept).some((sent) => sent.isNew && wasWhenSent(sent, item));

/** What was sent of an item after this copy of it, while that was still on its way. */
const corrections = new WeakMap<Item, Item>();
/** To be called for a copy before it is sent. */
export function noteCorrection(panel: Panel, concept: ConceptKey, sent: Item, item: Item): void {
  const last = itemsUnderWay(panel, concept).findLast((one) => wasWhenSent(one, item));
  if (last) corrections.set(last, sent);
}
/**
 * What could not be added is still new, also if its user has opened it again meanwhile, or corrected it: somebody else can
 * have its number. No form shows a code again, so it keeps the one that was typed.
 */
function staysNew(sent: Item): void {
  for (const one of [origins.get(sent)?.item, corrections.get(sent)]) {
    if (!one) continue;
    reactive(one).isNew = true;
    for (const field of CODES) if (sent[field]) reactive(one)[field] ||= sent[field];
  }
}
