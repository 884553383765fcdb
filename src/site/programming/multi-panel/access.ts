import { isLargePanel } from '@/common/config/panel-models';
import { numberRangeToCSV } from '@/common/lib/slots';
import { sameId } from '@/common/lib/model';
import { findItem } from '@/common/programming/compare';
import { findElsewhere } from '@/common/programming/identity/whereabouts';
import { nameIn } from '@/common/programming/item-keys';
import type { OfferedPanel } from '@/common/programming/multi-panel/multi-panel-service';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { SLOTS } from '@/common/programming/user-codes/user-code';

// What a user may open on each system: on large panels by profiles, on small ones by areas. Both are found by their
// names, as each building numbers its own.

export const accessConcept = (panel: Pick<OfferedPanel, 'hardware_family'>) =>
  isLargePanel(panel) ? 'profiles' : 'area_informations';

/** The profiles or areas of a system. Undefined until they are read: a list that is on its way is no array yet. */
function accessOn(panel: Panel & Pick<OfferedPanel, 'hardware_family'>): Item[] | undefined {
  const items = panel[accessConcept(panel)];
  return Array.isArray(items) ? items : undefined;
}

const numbersOf = (isLarge: boolean, user: Item): number[] =>
  isLarge
    ? SLOTS.map((slot) => Number(user[slot])).filter((number) => number > 0)
    : numberRangeToCSV(String((user.areas ?? '') as string));

/** In whatever order they stand in the record. */
export function hasSameAccess(isLarge: boolean, one: Item, other: Item): boolean {
  const [a, b] = [one, other].map((user) => new Set(numbersOf(isLarge, user)));
  return a.size === b.size && [...a].every((number) => b.has(number));
}

function toFields(isLarge: boolean, numbers: readonly Item['number'][]): Item {
  if (!isLarge) return { areas: numbers.map(Number).join(',') };
  return Object.fromEntries(SLOTS.map((slot, place) => [slot, numbers[place] ?? '']));
}

/** "All areas" is stored as these numbers, whether or not the areas exist. */
const ALL_AREAS = [1, 2, 3, 4, 5, 6];

interface Access {
  /** The fields of the user that say it. */
  readonly fields: Item;
  readonly names: readonly string[];
  /** The profiles or areas of the editor that this system does not have. */
  readonly missing: readonly string[];
  /** It has others with their numbers, which the user gets in their place. */
  readonly replaced: readonly string[];
  /** It was chosen for this system, and does not come from the editor. */
  readonly isChosen: boolean;
  /** Nobody can have so many profiles. */
  readonly isFull: boolean;
}

/** Finds profiles or areas of the editor on another system, by their names, else by their numbers. */
function findThere(items: readonly Item[], there: readonly Item[]) {
  return items.map((item) => {
    const is = findElsewhere(item, there);
    const isClear = is.is === 'same' || is.is === 'moved';
    return { item, now: isClear ? is.now : findItem(there, 'number', item.number), isClear };
  });
}
const names = (items: readonly Item[]) => items.map((item) => nameIn(item) || String(item.number));

/** The names of what somebody has on a system. Tells two of one name apart. */
export const tellAccess = (panel: OfferedPanel, user: Item): string => {
  const held = numbersOf(isLargePanel(panel), user);
  return names((accessOn(panel) ?? []).filter(({ number }) => held.includes(Number(number)))).join(', ');
};

/**
 * What the user in the editor gets on another system. Somebody who is there already keeps what was not changed here:
 * `before` is the user as they were here, and `held` as they are there. Undefined while its profiles or areas are being
 * read.
 */
export function accessFor(
  own: Panel,
  panel: OfferedPanel,
  user: Item,
  before: Item = {},
  held: Item = {},
): Access | undefined {
  const isLarge = isLargePanel(panel);
  const none = { missing: [], replaced: [], isChosen: false, isFull: false };
  if (!isLarge && panel.arming_system !== 'AREA')
    return { ...none, fields: { areas: user.areas }, names: ['the whole system'] };
  const there = accessOn(panel);
  if (!there) return undefined;
  const inOrder = (numbers: readonly unknown[]) =>
    there.filter((item) => numbers.map(Number).includes(Number(item.number)));
  const chosen = there.filter(({ selected }) => selected);
  const numbers = numbersOf(isLarge, user);
  const result = (items: readonly Item[]) => ({
    fields: toFields(
      isLarge,
      items.map(({ number }) => number),
    ),
    names: names(items),
  });
  if (chosen.length) return { ...none, ...result(chosen), isChosen: true };
  if (!isLarge && ALL_AREAS.every((number) => numbers.includes(number)))
    return { ...none, fields: toFields(false, ALL_AREAS), names: ['all areas'] };

  const was = numbersOf(isLarge, before);
  const heldNumbers = numbersOf(isLarge, held);
  const here = own[accessConcept(panel)] ?? [];
  const among = (some: readonly number[]) => here.filter((item) => some.includes(Number(item.number)));
  const added = findThere(among(numbers.filter((number) => !was.includes(number))), there);
  const staying = findThere(among(numbers), there).filter(({ isClear }) => isClear);
  /** What they got there by its number goes by its number, too, unless they keep something of that name. */
  const taken = findThere(among(was.filter((number) => !numbers.includes(number))), there).filter(
    ({ now, isClear }) =>
      isClear || (heldNumbers.includes(Number(now?.number)) && !staying.some((one) => one.now === now)),
  );
  const kept = heldNumbers.filter((number) => !taken.some(({ now }) => sameId(now?.number, number)));
  const items = inOrder([...kept, ...added.flatMap(({ now }) => now?.number ?? [])]);
  return {
    ...result(items),
    missing: names(added.flatMap(({ item, now }) => (now ? [] : [item]))),
    replaced: names([...added, ...taken].flatMap(({ item, now, isClear }) => (now && !isClear ? [item] : []))),
    isChosen: false,
    isFull: isLarge && items.length > SLOTS.length,
  };
}
