import { sameId } from '@/common/lib/model';
import { findItem } from '@/common/programming/compare';
import { PanelCapabilitiesService, type PanelRecord } from '@/common/programming/capabilities';
import type { Need } from '@/common/programming/multi-panel/choices';
import type { Panel } from '@/common/programming/panel';
import { type Driven, membersOf, wholeNumber } from '@/common/programming/profiles/memberships';
import type { Item } from '@/common/programming/types';

/** The things of one kind that a schedule controls. */
export interface Part {
  readonly list: Driven;
  readonly what: string;
  readonly note: string;
  readonly items: readonly Item[];
}

/** Only these devices are offered for door control. */
const isDoor = ({ tracked, tipe }: Item) => tracked === true && tipe === '1';

/** What a schedule can control. `taken` names the choice to copy it to other systems. */
const KINDS = [
  {
    list: 'area_ids',
    taken: 'areas',
    what: 'Area',
    concept: 'area_informations',
    note: 'Disarming occurs at the Begin time and arming occurs at the End time. Change Auto Disarm and Auto Arm settings by clicking the Area Settings button above the schedules list.',
  },
  {
    list: 'door_ids',
    taken: 'doors',
    what: 'Door',
    concept: 'device_informations',
    note: 'Selected doors unlock at the Begin time and lock at the End time.',
  },
  {
    list: 'output_ids',
    taken: 'outputs',
    what: 'Output',
    concept: 'output_informations',
    note: 'Selected outputs turn on at the Begin time and turn off at the End time.',
  },
  {
    list: 'favorite_ids',
    taken: 'favorites',
    what: 'Favorite',
    concept: 'favorites',
    note: 'Selected Favorites activate at Begin time.',
  },
] as const;
type Taken = Readonly<Record<(typeof KINDS)[number]['taken'], boolean>>;

/**
 * What the schedule can control, and what it controls already, also if that was deleted since: else nobody could take it
 * out of the schedule. What was never sent to the panel can't be controlled.
 */
export function partsOf(panel: Panel, schedule: Item): Part[] {
  const stored = findItem(panel.pristine.time_schedules, 'number', schedule.number) ?? {};
  return KINDS.map(({ list, what, concept, note }): Part => {
    const all = panel[concept] ?? [];
    const items = all.filter((item) => !item.isNew && (list !== 'door_ids' || isDoor(item)));
    if (panel.rest[concept]) return { list, what, note, items }; // the others are still being read
    const has = (some: readonly Item[], number: number) => some.find((item) => numberIn(list, item) === number);
    const held = new Set([...membersOf(stored, list), ...membersOf(schedule, list)]);
    const others = [...held].filter((number) => !has(items, number));
    const gone = (number: number): Item => ({ number, gy_number: number, name: `${what} ${number} (deleted)` });
    return { list, what, note, items: [...items, ...others.map((number) => has(all, number) ?? gone(number))] };
  }).filter(({ items }) => items.length);
}

/** What other systems must have if these parts of the schedule are copied to them. */
export const needsOf = (panel: Panel, schedule: Item, taken: Taken): Need[] =>
  KINDS.filter((kind) => taken[kind.taken]).map(({ list, what, concept }) => ({
    concept,
    what: what.toLowerCase(),
    numbers: membersOf(schedule, list),
    numberOf: (item) => numberIn(list, item),
    own: panel[concept] ?? [],
  }));

/** Schedules store a door by its number on the bus. */
export const numberIn = (list: Driven, { gy_number, number }: Item): number =>
  wholeNumber(list === 'door_ids' ? gy_number : number);

/** If this thing is already in as many schedules as possible, returns their number. */
export function fullAt(
  panel: Panel,
  entry: PanelRecord,
  schedule: Item,
  list: Driven,
  number: number,
): number | undefined {
  if (membersOf(schedule, list).includes(number)) return undefined;
  const most = list === 'door_ids' && PanelCapabilitiesService.supports16DoorSchedules(entry) ? 16 : 8;
  const others = panel.time_schedules!.filter((one) => !sameId(one.number, schedule.number));
  const holders = others.filter((one) => membersOf(one, list).includes(number));
  return holders.length >= most ? most : undefined;
}
