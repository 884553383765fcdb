import type { Panel } from '../panel';
import type { Item } from '../types';

// Lists of numbers in a record: the areas, schedules and doors of a profile, and the areas, doors, outputs and
// favorites that a schedule controls.

export type Driven = 'area_ids' | 'door_ids' | 'output_ids' | 'favorite_ids';
type Members = 'accessible_areas' | 'armable_areas' | 'accessible_schedules' | 'private_doors' | Driven;

const MOST_PRIVATE_DOORS = 4;

export const wholeNumber = (text: unknown): number => parseInt(String(text), 10);
export const membersOf = (profile: Item, list: Members): readonly number[] =>
  (profile[list] as readonly number[] | null | undefined) ?? [];

/** The name of an area, schedule or door. Without a name, its kind and number. */
export const nameOf = (what: string, { name, number }: Item): string =>
  String((name ?? '') as string).trim() || `${what} ${wholeNumber(number)}`;

/** Adds the number to the list, or removes it. */
export function setMember(profile: Item, list: Members, number: number, isIn: boolean): void {
  const others = membersOf(profile, list).filter((member) => member !== number);
  profile[list] = isIn ? [...others, number].toSorted((one, other) => one - other) : others;
}

/** The panel's private doors by number. Undefined while its devices are being read. */
function privateDoorsOf(panel: Panel): ReadonlyMap<number, Item> | undefined {
  const { device_informations: devices, rest } = panel;
  if (!devices || rest.device_informations || panel.isBusy('device_informations')) return undefined;
  const doors = devices.filter(({ tipe, private_door }) => Number(tipe) === 1 && private_door === 'Y');
  return new Map(doors.map((door) => [wholeNumber(door.gy_number), door]));
}

/** The private doors of the profile that still exist on the panel. */
export function existingDoors(panel: Panel, profile: Item): readonly number[] {
  const doors = privateDoorsOf(panel);
  const numbers = membersOf(profile, 'private_doors');
  return doors ? numbers.filter((number) => doors.has(number)) : numbers;
}

/** The private doors to choose from for a profile, and what both front ends say about them. */
export function privateDoorChoice(panel: Panel, profile: Item) {
  const known = privateDoorsOf(panel);
  const isFull = existingDoors(panel, profile).length >= MOST_PRIVATE_DOORS;
  return {
    doors: [...(known?.values() ?? [])],
    isFull,
    empty: known ? 'This system has no private doors' : 'Loading Doors...',
    note: isFull ? `Maximum number (${MOST_PRIVATE_DOORS}) of doors selected` : undefined,
  };
}

/** Removes doors that no longer exist. To be called before a profile is sent, as only opening it must not change it. */
export function dropLostDoors(panel: Panel, profile: Item): void {
  const numbers = existingDoors(panel, profile);
  if (numbers.length < membersOf(profile, 'private_doors').length) profile.private_doors = numbers;
}
