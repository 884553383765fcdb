import type { ConceptKey } from '@/common/config/panel-concepts';
import { same } from '@/common/lib/model';
import { toRaw, watch } from 'vue';
import { looselyEqual } from '../compare';
import { incoming, merging } from '../concepts';
import type { Panel } from '../panel';
import type { Item } from '../types';
import { storedOf } from './entity';

/** What was replaced since a choice had another value. */
interface Past {
  readonly values: Item;
  /** The fields that come back. If missing, all of these values. */
  readonly fields?: readonly string[];
  /** The item as the panel had it then. */
  readonly stored?: Item;
}
interface Choice {
  value: unknown;
  before: unknown;
  /** By each value that it had before. */
  readonly earlier: Map<unknown, Past>;
  /** What its present value brings back, if that was chosen before. */
  back?: Past;
}
interface Changes {
  readonly choices: Map<string, Choice>;
  /** What choices have written last. A field that differs by now was edited by the user. */
  readonly written: Item;
}
const changes = new WeakMap<Item, Changes>();

/** Set while a choice changes other fields, which can be choices themselves. */
let isFollowing = false;

const pick = (item: Item, fields: readonly string[]): Item =>
  Object.fromEntries(fields.filter((field) => field in item).map((field) => [field, item[field]]));

/** Values that were not edited here are taken from the panel, where a colleague may have changed them meanwhile. */
const upToDate = ({ values, stored: before }: Past, stored: Item): Item =>
  Object.fromEntries(
    Object.entries(values).map(([name, value]) => [name, same(value, before?.[name]) ? stored[name] : value]),
  );

interface Choosing {
  readonly panel: Panel;
  readonly concept: ConceptKey;
  readonly item: Item;
  /** The field that the user changes. */
  readonly field: string;
  /** The fields that can follow from it. */
  readonly fields: readonly string[];
}

/**
 * To be called when the user has changed a field of an item. `follow` changes the fields that depend on it. If the user
 * puts a choice back, they get back the values that it had replaced, unless they were edited since. Several callers can
 * follow the same change.
 */
export function followChange(choosing: Choosing, before: unknown, follow: () => void): void {
  if (isFollowing) return follow();
  const { panel, concept, item, field, fields } = choosing;
  const own = toRaw(item);
  const was = { ...own };
  isFollowing = true;
  try {
    follow();
  } finally {
    isFollowing = false;
  }

  const { choices, written } = changes.get(own) ?? { choices: new Map<string, Choice>(), written: {} };
  changes.set(own, { choices, written });
  const choice: Choice = choices.get(field) ?? { value: before, before, earlier: new Map() };
  choices.set(field, choice);
  const value = own[field];
  const isFollowed = choice.value === value && choice.before === before;
  if (!isFollowed && value !== before) {
    const held = storedOf({ panel, concept, entity: own });
    const stored = held && looselyEqual(held[field], value) ? held : undefined;
    const past = choice.earlier.get(value) ?? (stored && { values: stored, fields, stored });
    choice.back = past && stored ? { ...past, values: upToDate(past, stored) } : past;
    choice.earlier.delete(value);
    choice.earlier.set(before, { values: {}, stored: held });
    Object.assign(choice, { value, before });
  }

  const isReplaced = (name: string) => name !== field && own[name] !== was[name];
  const isEdited = (name: string) => name in written && own[name] !== written[name];
  if (choice.back) {
    const { values, fields: back = Object.keys(values) } = choice.back;
    const names = Object.keys(own).filter((name) => isReplaced(name) || (back.includes(name) && !isEdited(name)));
    merging(() => Object.assign(item, pick({ ...was, ...values }, names)));
  }

  const replaced = Object.keys(own).filter(isReplaced);
  for (const { values } of choice.earlier.values()) Object.assign(values, { ...pick(was, replaced), ...values });
  Object.assign(written, pick(own, replaced));
}

/** Calls `followChange` at each edit of the field, as long as the component lives. */
export const useFollowing = (choosing: Choosing, follow: () => void): (() => void) =>
  watch(
    () => choosing.item[choosing.field],
    (_, before) => {
      if (!incoming.isMerging) followChange(choosing, before, follow);
    },
    { flush: 'sync' },
  );
