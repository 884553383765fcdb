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

export function partsOf(panel: Panel): Part[] {
  const { area_informations, device_informations, output_informations, favorites } = panel;
  const part = (list: Driven, what: string, note: string, items: readonly Item[] = []) => ({ list, what, note, items });
  return [
    part(
      'area_ids',
      'Area',
      'Disarming occurs at the Begin time and arming occurs at the End time. Change Auto Disarm and Auto Arm settings by clicking the Area Settings button above the schedules list.',
      area_informations,
    ),
    part(
      'door_ids',
      'Door',
      'Selected doors unlock at the Begin time and lock at the End time.',
      device_informations?.filter(isDoor),
    ),
    part(
      'output_ids',
      'Output',
      'Selected outputs turn on at the Begin time and turn off at the End time.',
      output_informations,
    ),
    part('favorite_ids', 'Favorite', 'Selected Favorites activate at Begin time.', favorites),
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
