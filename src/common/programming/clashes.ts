import type { ConceptKey } from '@/common/config/panel-concepts';
import { service } from '@/common/lib/service';
import { refusal } from '@/common/ui/failures';
import { findItem, isSameContent, looselyEqual } from './compare';
import { nameIn, nameOf } from './item-keys';
import type { Panel } from './panel';
import type { FieldMeta, Item } from './types';
import { toRaw } from 'vue';

// Two people change one item. If their changes fit together, both stay. If not, the second one is told before anything
// is sent.

/** What a colleague has changed under somebody's edits. */
interface Clash {
  readonly before: Item;
  readonly now: Item;
  /** The field that the colleague has changed, and others depend on, like a zone's type. */
  readonly lead?: string;
  /** Edits were dropped, as they did not fit. */
  readonly isDropped?: boolean;
}

/** Edited items that a colleague has changed in such a way, until the user is told so. */
export const clashes = new WeakMap<Item, Clash>();

const textOf = (value: unknown) => String((value ?? '') as string).trim();
/** What tells an item from the next one with its number. Key fobs and communication paths have no names. */
export const identityOf = (item: Item): string => nameIn(item) || textOf(item.kf_serial ?? item.comm_type);

class OwnItems {
  /** The identities that items have got from this user, by panel, concept and number. The answers may have got lost. */
  sent = new Map<string, Set<string>>();

  forgetUser(): void {
    this.sent.clear();
  }
}
const own = service(OwnItems);
/** Identifies an item among those of all panels. */
export const keyOf = (panel: Panel, concept: ConceptKey, { number }: Item) =>
  `${panel.panel_id} ${concept} ${Number(number)}`;
/** To be called before an item is sent. */
export function noteSent(panel: Panel, concept: ConceptKey, item: Item): void {
  const key = keyOf(panel, concept, item);
  own.sent.set(key, (own.sent.get(key) ?? new Set()).add(identityOf(item)));
}
const isOwn = (panel: Panel, concept: ConceptKey, now: Item) =>
  [...(own.sent.get(keyOf(panel, concept, now)) ?? [])].some((sent) => !areOther(sent, identityOf(now)));

/** Returns and forgets what to tell about an item, as the user is told only once. */
export function takeClash(panel: Panel, concept: ConceptKey, item: Item): Clash | undefined {
  const clash = clashes.get(toRaw(item));
  clashes.delete(toRaw(item));
  const isNone = clash?.lead === undefined && clash && isOwn(panel, concept, clash.now);
  return isNone ? undefined : clash;
}

/** Whether one text does not begin with the other. Panels may cut long names. */
const areOther = (was: string, is: string) =>
  was !== '' && is !== '' && !was.toLowerCase().startsWith(is.toLowerCase());
export const isRenamed = (before: Item, now: Item): boolean => areOther(identityOf(before), identityOf(now));
export const isRenamedByOthers = (panel: Panel, concept: ConceptKey, before: Item, now: Item): boolean =>
  isRenamed(before, now) && !isOwn(panel, concept, now);

/**
 * Whether it is probably another item, which a colleague has added under the number of a deleted one: new items get the
 * lowest free number. Only its name and the rest can tell.
 */
export const isAnother = (before: Item, now: Item): boolean =>
  isRenamed(before, now) && !isSameContent({ ...before, name: now.name }, now);

/**
 * Notes edited items whose name has moved to another number, as when a colleague swaps two zones. They are other items
 * now, even if only the names differ. A number that had the same name before tells nothing.
 */
export function noteMoved(edited: readonly Item[], before: readonly Item[], now: readonly Item[]): void {
  const identityAt = (items: readonly Item[], number: unknown) => identityOf(findItem(items, 'number', number) ?? {});
  for (const item of edited) {
    const name = identityAt(before, item.number);
    const is = findItem(now, 'number', item.number);
    if (!name || !is || identityOf(is) === name || isSameContent(item, is) || clashes.has(toRaw(item))) continue;
    const isMoved = now.some((one) => identityOf(one) === name && identityAt(before, one.number) !== name);
    if (isMoved) clashes.set(toRaw(item), { before: findItem(before, 'number', item.number)!, now: is });
  }
}

/** To be called when edits come back to an item. `was` is its identity when they were made, and `typed` a new name. */
export function noteReturn(item: Item, was: string, typed?: unknown): void {
  const is = identityOf(item);
  if (areOther(was, is) && (typed === undefined || areOther(textOf(typed), is)))
    clashes.set(toRaw(item), { before: { ...item, name: was }, now: { ...item } });
}

/** For fields of an item, the other fields that get new values with them. */
export type Leads = ReadonlyMap<string, readonly string[]>;
const known = new WeakMap<object, Leads>();

export function leadsOf(panel: Panel, concept: ConceptKey): Leads {
  const fields = panel.PDS?.panel_def?.CONCEPTS[concept];
  if (!fields) return new Map();
  const found = known.get(fields);
  if (found) return found;
  const leads = new Map<string, string[]>();
  for (const [field, { RULES = [] }] of Object.entries<FieldMeta>(fields))
    for (const { TYPE, REFERENCE_FIELD = '' } of RULES) {
      const [place, lead] = REFERENCE_FIELD.split('.');
      if (TYPE === 'DEFAULT' && place === 'ITEM') leads.set(lead, [...(leads.get(lead) ?? []), field]);
    }
  known.set(fields, leads);
  return leads;
}

/** What the user is told: "Zone 012 HALL is now KITCHEN". */
export function tellClash(panel: Panel, concept: ConceptKey, { before, now, lead, isDropped }: Clash): string {
  const what = nameOf(concept, before);
  const lost = isDropped ? ', so some of your changes were dropped' : '';
  if (lead === undefined)
    return `${what} ${nameIn(now) ? `is now ${nameIn(now)}` : 'was changed or replaced by a colleague'}${lost}`;
  const { DISPLAY, VALUES = {} } = panel.getFieldMeta(concept, lead)!;
  const value = Object.keys(VALUES).find((label) => looselyEqual(VALUES[label], now[lead])) ?? textOf(now[lead]);
  return `${DISPLAY.NAME ?? lead} of ${what} is now ${value}${lost}`;
}
export const clashError = (texts: readonly string[]): Error =>
  refusal(`${texts.join(', ')}. Check your changes, and send them again if they are still right.`);
