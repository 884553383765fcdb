import { copy, same } from '@/common/lib/model';
import { merge } from '@/common/lib/record-edits';
import { toRaw } from 'vue';
import { isSameContent } from '../compare';
import { clashes } from '../identity/clashes';
import { isOnlyOpen, noteAbsent, takeBack } from '../identity/sight';
import { NO_TIES, type Ties } from '../identity/ties';
import { isSame, markOf } from '../identity/whereabouts';
import type { ConceptValue, Item } from '../types';

// Joins what was edited here with what the cloud has by now.

export const byNumber = (one: { number?: unknown }, other: { number?: unknown }) =>
  Number(one.number) - Number(other.number);
export const isItems = (value: unknown): value is Item[] => Array.isArray(value) && typeof value[0] !== 'string';

/**
 * Updates a local item from the cloud, except for edited fields and those in `own`. Changes it in place, as a form may
 * show it.
 */
export function mergeFields(local: Item, before: Item = {}, now: Item, own?: ReadonlySet<string>): Item {
  const mine = toRaw(local); // for 10,000 user codes, this takes half the time
  for (const key of new Set([...Object.keys(mine), ...Object.keys(now)])) {
    if (own?.has(key)) continue;
    const next = merge(now[key], before[key], mine[key]);
    if (next === undefined) delete local[key];
    else if (!same(mine[key], next)) local[key] = copy(next);
  }
  return local;
}

export const numbered = (items: readonly Item[]) => new Map(items.map((item) => [Number(item.number), item]));

/** Items that count as new because a colleague has deleted them, until the user is told so. */
export const deletedByOthers = new WeakSet<Item>();

/**
 * Updates an edited item from the cloud, and notes if a colleague's changes and these edits can't simply be joined: it
 * may have another type by now, for which the edits were not meant, or both have changed the times of one day.
 */
export function mergeEdited(local: Item, before: Item | undefined, now: Item, { leads, groups }: Ties): Item {
  if (!before || isSameContent(local, before)) return mergeFields(local, before, now);
  const isMine = (field: string) => !same(local[field], before[field]);
  const isTheirs = (field: string) => !same(now[field], before[field]) && !same(now[field], local[field]);
  const lead = [...leads.keys()].find((field) => isTheirs(field) && (isMine(field) || leads.get(field)!.some(isMine)));
  const both = groups.filter(({ fields }) => fields.some(isMine) && fields.some(isTheirs));
  if (lead === undefined && !both.length) return mergeFields(local, before, now);
  const isDropped = lead !== undefined && !isMine(lead);
  clashes.set(toRaw(local), { before, now, lead, isDropped, groups: both });
  // What depends on each other comes from one of the two: from who has changed the type, the user before the colleague.
  const led = lead === undefined ? [] : [lead, ...leads.get(lead)!];
  if (isDropped) Object.assign(local, Object.fromEntries(led.map((field) => [field, before[field]])));
  const own = [...(isDropped ? [] : led), ...both.flatMap(({ fields }) => fields)];
  return mergeFields(local, before, now, new Set(own.filter((field) => !isDropped || !led.includes(field))));
}

/**
 * Whether the number belongs to something else by now, and nobody edits it here. Then the list gets a new item, and who
 * still has the old one, like an open question, sees what was meant.
 */
const isReplaced = (own: Item, before: Item | undefined, now: Item) =>
  markOf(own) !== markOf(now) && !own.isOpen && !isSame(own, now) && before !== undefined && isSameContent(own, before);

/**
 * Keeps items that exist only here. Open or changed items that were deleted in the cloud stay, too, and count as new.
 */
export function mergeItems(
  local: readonly Item[],
  before: readonly Item[],
  now: readonly Item[],
  ties: Ties = NO_TIES,
  isOwn?: (now: Item) => boolean,
): Item[] {
  const [known, there] = [numbered(before), numbered(now)];
  for (const item of local) {
    const was = takeBack(item, there.get(Number(item.number)), isOwn);
    if (!was) continue;
    known.set(Number(item.number), was);
    deletedByOthers.delete(toRaw(item)); // its list was only being filled
  }
  // A new item may have the number of an existing one. They stay two items.
  const mine = numbered(local.filter(({ isNew }) => !isNew));
  const kept = local.filter((item) => {
    const number = Number(item.number);
    const was = known.get(number);
    if (isOnlyOpen(item)) return item.isOpen === true;
    const isEdited = !was || !isSameContent(item, was);
    if (!item.isNew && (there.has(number) || !(item.isOpen || isEdited))) return false;
    if (!item.isNew && was) {
      deletedByOthers.add(toRaw(item));
      noteAbsent(item, was, !isEdited);
    }
    item.isNew = true;
    return true;
  });
  const merged = now.map((item) => {
    const number = Number(item.number);
    const own = mine.get(number);
    return own && !isReplaced(own, known.get(number), item)
      ? mergeEdited(own, known.get(number), item, ties)
      : copy(item);
  });
  return [...merged, ...kept].map(toRaw).sort(byNumber);
}

/**
 * Applies the edits to the concept as the cloud has it by now, so a colleague's changes to other fields stay. Changes
 * `edited` in place.
 */
export function rebase(edited: ConceptValue, before: ConceptValue, now: ConceptValue, ties = NO_TIES): ConceptValue {
  if (isItems(edited) && isItems(before) && isItems(now)) return mergeItems(edited, before, now, ties);
  return Array.isArray(edited) ? edited : mergeEdited(edited, before as Item, now as Item, ties);
}

/** Like `rebase`, for a list that contains only what was edited. Nothing else of the cloud's list gets into it. */
export function rebaseEdited(
  edited: ConceptValue,
  before: ConceptValue,
  now: ConceptValue,
  ties = NO_TIES,
): ConceptValue {
  if (!isItems(edited) || !isItems(now)) return rebase(edited, before, now, ties);
  const numbers = new Set(edited.map(({ number }) => Number(number)));
  const there = now.filter(({ number }) => numbers.has(Number(number)));
  return (rebase(edited, before, there, ties) as Item[]).filter((item) => edited.includes(item));
}
