import type { ConceptKey } from '@/common/config/panel-concepts';
import { toRaw } from 'vue';
import { looselyEqual } from '../compare';
import { nameOf } from '../item-keys';
import type { Panel } from '../panel';
import type { FieldMeta, Item } from '../types';

// Two people change one item. If their changes fit together, both stay. If not, the second one is told before anything
// is sent.

/** A colleague has changed a field under somebody's edits on which others depend, like a zone's type. */
interface Clash {
  readonly before: Item;
  readonly now: Item;
  readonly lead: string;
  /** Edits were dropped, as they did not fit. */
  readonly isDropped: boolean;
}

/** Edited items for which that has happened, until the user is told so. */
export const clashes = new WeakMap<Item, Clash>();

/** Returns and forgets what to tell about an item, as the user is told only once. */
export function takeClash(item: Item): Clash | undefined {
  const clash = clashes.get(toRaw(item));
  clashes.delete(toRaw(item));
  return clash;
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

const LOST = ', so some of your changes were dropped';

/** "Type of Zone 012 HALL is now Fire" */
export function tellClash(panel: Panel, concept: ConceptKey, { before, now, lead, isDropped }: Clash): string {
  const { DISPLAY, VALUES = {} } = panel.getFieldMeta(concept, lead)!;
  const value = Object.keys(VALUES).find((label) => looselyEqual(VALUES[label], now[lead])) ?? String(now[lead]);
  return `${DISPLAY.NAME ?? lead} of ${nameOf(concept, before)} is now ${value}${isDropped ? LOST : ''}`;
}
