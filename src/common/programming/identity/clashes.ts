import type { ConceptKey } from '@/common/config/panel-concepts';
import { same } from '@/common/lib/model';
import { toRaw } from 'vue';
import { looselyEqual } from '../compare';
import { nameOf } from '../item-keys';
import type { Panel } from '../panel';
import { rowsOf } from '../schedules/days';
import { dayTexts, weekText } from '../schedules/schedule-texts';
import type { Item } from '../types';
import { type Group, isSchedule } from './ties';

// Two people change one item. If their changes fit together, both stay. If not, the second one is told before anything
// is sent.

interface Clash {
  readonly before: Item;
  readonly now: Item;
  /** The colleague has changed a field on which others depend, like a zone's type. */
  readonly lead?: string;
  /** Edits were dropped, as they did not fit. */
  readonly isDropped: boolean;
  /** Fields that only make sense together, and were changed by both. */
  readonly groups: readonly Group[];
}

/** Edited items for which that has happened, until the user is told so. */
export const clashes = new WeakMap<Item, Clash>();

/** Returns and forgets what to tell about an item, as the user is told only once. */
export function takeClash(item: Item): Clash | undefined {
  const clash = clashes.get(toRaw(item));
  clashes.delete(toRaw(item));
  return clash;
}

const LOST = ', so some of your changes were dropped';

const valueText = (panel: Panel, concept: ConceptKey, field: string, value: unknown): string => {
  const { VALUES = {} } = panel.getFieldMeta(concept, field) ?? {};
  return Object.keys(VALUES).find((label) => looselyEqual(VALUES[label], value)) ?? String((value ?? '') as string);
};

/** What a colleague has made of such fields: "Mon 10:00 AM to Mon 2:00 PM", "Gateway 10.1.0.1". */
function groupText(panel: Panel, concept: ConceptKey, { what, fields }: Group, { before, now }: Clash): string {
  if (isSchedule(concept)) {
    const place = rowsOf(concept).findIndex(({ name }) => name === what);
    const { begin, end } = dayTexts(now, concept)[place] ?? { begin: weekText(now, concept), end: '' };
    return [begin, end].filter(Boolean).join(' to ') || 'empty';
  }
  const changed = fields.filter((field) => !same(before[field], now[field]));
  return changed
    .map((field) => `${panel.getFieldName(concept, field)} ${valueText(panel, concept, field, now[field])}`)
    .join(', ');
}

/** "Type of Zone 012 HALL is now Fire", "Monday of Schedule 001 OFFICE is now Mon 10:00 AM to Mon 2:00 PM" */
export function tellClash(panel: Panel, concept: ConceptKey, clash: Clash): string {
  const { before, now, lead, isDropped, groups } = clash;
  const of = nameOf(concept, before);
  const led =
    lead !== undefined &&
    `${panel.getFieldName(concept, lead)} of ${of} is now ${valueText(panel, concept, lead, now[lead])}`;
  const told = groups.map((group) => `${group.what} of ${of} is now ${groupText(panel, concept, group, clash)}`);
  return `${[led, ...told].filter(Boolean).join(', ')}${isDropped ? LOST : ''}`;
}
