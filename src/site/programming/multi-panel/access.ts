import { isLargePanel } from '@/common/config/panel-models';
import { numberRangeToCSV } from '@/common/lib/slots';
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
}

/** What the user in the editor gets on another system. Undefined while its profiles or areas are being read. */
export function accessFor(own: Panel, panel: OfferedPanel, user: Item): Access | undefined {
  const isLarge = isLargePanel(panel);
  const isByArea = isLarge || panel.arming_system === 'AREA';
  if (!isByArea) return { fields: { areas: user.areas }, names: [], missing: [], replaced: [], isChosen: false };
  const there = accessOn(panel);
  if (!there) return undefined;
  const chosen = there.filter(({ selected }) => selected);
  const names = (items: readonly Item[]) => items.map((item) => nameIn(item) || String(item.number));
  if (chosen.length)
    return {
      fields: toFields(
        isLarge,
        chosen.map(({ number }) => number),
      ),
      names: names(chosen),
      missing: [],
      replaced: [],
      isChosen: true,
    };
  const numbers = numbersOf(isLarge, user);
  if (!isLarge && ALL_AREAS.every((number) => numbers.includes(number)))
    return { fields: toFields(false, ALL_AREAS), names: ['all areas'], missing: [], replaced: [], isChosen: false };
  const here = (own[accessConcept(panel)] ?? []).filter((item) => numbers.includes(Number(item.number)));
  const found = here.map((item) => {
    const is = findElsewhere(item, there);
    const isClear = is.is === 'same' || is.is === 'moved';
    return { item, now: isClear ? is.now : findItem(there, 'number', item.number), isClear };
  });
  const given = found.flatMap(({ now }): Item[] => (now ? [now] : []));
  return {
    fields: toFields(
      isLarge,
      given.map(({ number }) => number),
    ),
    names: names(given),
    missing: names(found.flatMap(({ item, now }) => (now ? [] : [item]))),
    replaced: names(found.flatMap(({ item, now, isClear }) => (now && !isClear ? [item] : []))),
    isChosen: false,
  };
}
