/*
 * Describes the checkboxes of a profile editor as data: what the profile gives access to, and
 * which options it has. The functions read the profile and return parts whose ticks hold the
 * present state and a `turn` function that writes straight into the profile. The state is read
 * when a part is built, so parts must be built again after a change.
 */
import { PanelCapabilitiesService, type PanelRecord } from '@/common/programming/capabilities';
import type { Panel } from '@/common/programming/panel';
import {
  membersOf,
  nameOf,
  privateDoorChoice,
  setMember,
  wholeNumber,
} from '@/common/programming/profiles/memberships';
import { profileOptions } from '@/common/programming/profiles/profile-options';
import type { Item } from '@/common/programming/types';

interface Tick {
  readonly name: string;
  readonly label: string;
  readonly isOn: boolean;
  /**
   * Set for a box that can't be changed at present.
   */
  readonly isClosed?: boolean;
  turn(isOn: boolean): void;
}

/** A card with checkboxes. */
export interface Part {
  readonly title: string;
  readonly ticks: readonly Tick[];
  readonly empty?: string;
  /** Why some of the boxes can't be changed. */
  readonly note?: string;
}

/** A checkbox for each thing that the profile gives access to. */
function members(profile: Item, list: Parameters<typeof setMember>[1], what: string, items: readonly Item[] = []) {
  const numbers = membersOf(profile, list);
  // New items that have not been sent are not offered.
  const isSent = ({ isNew }: Item) => !isNew;
  return items.filter(isSent).map((item): Tick => {
    // Private doors are known to a profile by their `gy_number`, other things by their own number.
    // The same number must serve for reading the state and for `turn`.
    const number = wholeNumber(list === 'private_doors' ? item.gy_number : item.number);
    return {
      name: `${list} ${number}`,
      label: nameOf(what, item),
      isOn: numbers.includes(number),
      turn: (isOn) => setMember(profile, list, number, isOn),
    };
  });
}

function doors(panel: Panel, profile: Item): Part {
  // What is left in `texts` is passed on to the part as it is.
  const { doors: all, isFull, ...texts } = privateDoorChoice(panel, profile);
  const ticks = members(profile, 'private_doors', 'Door', all);
  // When no more doors fit, only the boxes that are off are closed. Those that are on can still be
  // turned off, which makes room for another door.
  return {
    ...texts,
    title: 'Private Doors',
    ticks: ticks.map((tick) => ({ ...tick, isClosed: isFull && !tick.isOn })),
  };
}

/** The areas that the users of a profile can enter and arm, and when. */
export function accessOf(panel: Panel, entry: PanelRecord, profile: Item): Part[] {
  const { area_informations: areas, time_schedules: schedules } = panel;
  const empty = 'This system has no areas';
  return [
    { title: 'Access Areas', ticks: members(profile, 'accessible_areas', 'Area', areas), empty },
    { title: 'Arm / Disarm Areas', ticks: members(profile, 'armable_areas', 'Area', areas), empty },
    {
      title: 'Access Schedules',
      ticks: members(profile, 'accessible_schedules', 'Schedule', schedules),
      empty: 'This system has no schedules',
    },
    ...(PanelCapabilitiesService.supportsPrivateDoors(entry) ? [doors(panel, profile)] : []),
  ];
}

/** What the users of a profile may do at the keypad. */
export const optionsOf = (entry: PanelRecord, profile: Item): Part => ({
  title: 'Options',
  ticks: profileOptions('site', entry, profile).map(({ field, label }) => ({
    name: field,
    label,
    isOn: profile[field] === true,
    // Writes a real boolean, because only exactly `true` counts as on.
    turn(isOn) {
      profile[field] = isOn;
    },
  })),
});
