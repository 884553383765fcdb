import { pad } from '@/common/lib/numbers';
import type { Panel } from '@/common/programming/panel';
import { type Driven, membersOf, wholeNumber } from '@/common/programming/profiles/memberships';
import type { Item } from '@/common/programming/types';

const numbered = (numbers: readonly number[], items: readonly Item[] = []) =>
  numbers.map((number) => {
    const name = items.find((item) => wholeNumber(item.number) === number)?.name as string | undefined;
    return `${pad(number, 3)}-${name?.trim() ?? 'UNKNOWN'}`;
  });

/** Schedules store the number of a door on the bus, but users know the number of the device. */
const doors = (numbers: readonly number[], items: readonly Item[] = []) =>
  numbers.map((number) => {
    const door = items.find((item) => wholeNumber(item.gy_number) === number);
    return door ? `${pad(Number(door.number), 3)}-${String(door.name).trim()}` : '-UNKNOWN';
  });

/** The names of what a schedule controls, like "002-KITCHEN". */
export function memberNames(panel: Panel, schedule: Item) {
  const of = (list: Driven) => membersOf(schedule, list);
  return [
    { what: 'Areas', names: numbered(of('area_ids'), panel.area_informations) },
    { what: 'Outputs', names: numbered(of('output_ids'), panel.output_informations) },
    { what: 'Doors', names: doors(of('door_ids'), panel.device_informations) },
    { what: 'Favorites', names: numbered(of('favorite_ids'), panel.favorites) },
  ].filter(({ names }) => names.length);
}
