import type { Panel } from '../panel';
import type { Item } from '../types';

// The areas, schedules and doors of a profile, and what a schedule drives: lists of whole numbers in the record.

export type Driven = 'area_ids' | 'door_ids' | 'output_ids' | 'favorite_ids';
type Members = 'accessible_areas' | 'armable_areas' | 'accessible_schedules' | 'private_doors' | Driven;

export const MOST_PRIVATE_DOORS = 4;

export const wholeNumber = (text: unknown): number => parseInt(String(text), 10);
export const membersOf = (profile: Item, list: Members): readonly number[] =>
  (profile[list] as readonly number[] | null | undefined) ?? [];

/** What an area, a schedule or a door is called; not each has a name. */
export const nameOf = (what: string, { name, number }: Item): string =>
  String((name ?? '') as string).trim() || `${what} ${wholeNumber(number)}`;

/** Takes it in or out. */
export function turnMember(profile: Item, list: Members, number: number): void {
  const members = membersOf(profile, list);
  profile[list] = members.includes(number)
    ? members.filter((member) => member !== number)
    : [...members, number].toSorted((one, other) => one - other);
}

/** The panel's private doors by their numbers; nothing while its devices are being read. */
export function privateDoorsOf(panel: Panel): ReadonlyMap<number, Item> | undefined {
  const { device_informations: devices, rest } = panel;
  if (!devices || rest.device_informations || panel.isBusy('device_informations')) return undefined;
  const doors = devices.filter(({ tipe, private_door }) => Number(tipe) === 1 && private_door === 'Y');
  return new Map(doors.map((door) => [wholeNumber(door.gy_number), door]));
}

/** The private doors of the profile that the panel still has. */
export function heldDoors(panel: Panel, profile: Item): readonly number[] {
  const doors = privateDoorsOf(panel);
  const held = membersOf(profile, 'private_doors');
  return doors ? held.filter((number) => doors.has(number)) : held;
}

/** Before a profile is sent, and not when it is opened: who only looks at it changes nothing. */
export function dropLostDoors(panel: Panel, profile: Item): void {
  const held = heldDoors(panel, profile);
  if (held.length < membersOf(profile, 'private_doors').length) profile.private_doors = held;
}
