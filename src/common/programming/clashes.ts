import type { ConceptKey } from '@/common/config/panel-concepts';
import { isSameContent } from './compare';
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
}

/** Edited items that a colleague has changed in such a way, until the user is told so. */
export const clashes = new WeakMap<Item, Clash>();
/** Returns and forgets it, as the user is told only once. */
export function takeClash(item: Item): Clash | undefined {
  const clash = clashes.get(toRaw(item));
  clashes.delete(toRaw(item));
  return clash;
}

const plain = ({ name }: Item) => String((name ?? '') as string).trim();

/** Whether the name is another one. Panels may cut long names. */
export function isRenamed(before: Item, now: Item): boolean {
  const [was, is] = [plain(before), plain(now)];
  return was !== '' && is !== '' && !was.toLowerCase().startsWith(is.toLowerCase());
}

/**
 * Whether it is probably another item, which a colleague has added under the number of a deleted one: new items get the
 * lowest free number. Only its name and the rest can tell.
 */
export const isAnother = (before: Item, now: Item): boolean =>
  isRenamed(before, now) && !isSameContent({ ...before, name: now.name }, now);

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

/** What the user is told: "Zone 012 HALL is now 012 KITCHEN". */
export function tellClash(panel: Panel, concept: ConceptKey, what: string, { now, lead }: Clash): string {
  if (lead === undefined) return `${what} is now ${plain(now)}`;
  const title = panel.getFieldMeta(concept, lead)?.DISPLAY.NAME ?? lead;
  return `${what} has another ${title} now`;
}
export const clashError = (texts: readonly string[]): Error =>
  new Error(`${texts.join(', ')}. Check your changes, and send them again if they are still right.`);
