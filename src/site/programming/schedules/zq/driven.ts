import { findItem } from '@/common/programming/compare';
import { PanelCapabilitiesService, type PanelRecord } from '@/common/programming/capabilities';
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

/**
 * What the schedule can control, and what it controls already, also if that was deleted since: else nobody could take it
 * out of the schedule. What was never sent to the panel can't be controlled.
 */
export function partsOf(panel: Panel, schedule: Item): Part[] {
  const stored = findItem(panel.pristine.time_schedules, 'number', schedule.number) ?? {};
  function part(
    list: Driven,
    what: string,
    concept: 'area_informations' | 'device_informations' | 'output_informations' | 'favorites',
    note: string,
    isOffered = (_item: Item) => true,
  ): Part {
    const all = panel[concept] ?? [];
    const items = all.filter((item) => !item.isNew && isOffered(item));
    if (panel.rest[concept]) return { list, what, note, items }; // the others are still being read
    const has = (some: readonly Item[], number: number) => some.find((item) => numberIn(list, item) === number);
    const held = new Set([...membersOf(stored, list), ...membersOf(schedule, list)]);
    const others = [...held].filter((number) => !has(items, number));
    const gone = (number: number): Item => ({ number, gy_number: number, name: `${what} ${number} (deleted)` });
    return { list, what, note, items: [...items, ...others.map((number) => has(all, number) ?? gone(number))] };
  }
  return [
    part(
      'area_ids',
      'Area',
      'area_informations',
      'Disarming occurs at the Begin time and arming occurs at the End time. Change Auto Disarm and Auto Arm settings by clicking the Area Settings button above the schedules list.',
    ),
    part(
      'door_ids',
      'Door',
      'device_informations',
      'Selected doors unlock at the Begin time and lock at the End time.',
      isDoor,
    ),
    part(
      'output_ids',
      'Output',
      'output_informations',
      'Selected outputs turn on at the Begin time and turn off at the End time.',
    ),
    part('favorite_ids', 'Favorite', 'favorites', 'Selected Favorites activate at Begin time.'),
  ].filter(({ items }) => items.length);
}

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
  const holders = panel.time_schedules!.filter((one) => membersOf(one, list).includes(number));
  return holders.length >= most ? most : undefined;
}
