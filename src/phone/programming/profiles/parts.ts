/*
 * Builds the rows of a profile's form and, behind each, a part with switches for areas, schedules,
 * private doors or options. The summaries are worked out as soon as partsOf is called, whereas a
 * part is built only when its row's function is called. The switches work on the profile object
 * that was passed in, through setMember or by setting a field. Nothing is sent to the panel from
 * here.
 */
import { titlecase } from '@/common/filters/text';
import { PanelCapabilitiesService } from '@/common/programming/capabilities';
import type { Panel } from '@/common/programming/panel';
import {
  existingDoors,
  membersOf,
  nameOf,
  privateDoorChoice,
  setMember,
  wholeNumber,
} from '@/common/programming/profiles/memberships';
import { profileOptions } from '@/common/programming/profiles/profile-options';
import type { Item } from '@/common/programming/types';
import type { LoadedPanel } from '@/common/systems/control-system-model';

interface Switch {
  /**
   * Read once, when the switch is built. After a turn, the part has to be built again for this to
   * show the new state.
   */
  readonly isOn: boolean;
  readonly isClosed?: boolean;
  turn(isOn: boolean): void;
}

/** A part of a profile that has a screen of its own, with rows of switches. */
export interface Part {
  readonly title: string;
  /** The headings of the switches, if a row has more than one. */
  readonly heads?: readonly string[];
  readonly rows: readonly { readonly name: string; readonly switches: readonly Switch[] }[];
  readonly empty: string;
  readonly note?: string;
}

/**
 * Taken from the signature of setMember, so a list that it doesn't accept is refused when
 * compiling.
 */
type Members = Parameters<typeof setMember>[1];
const member = (profile: Item, list: Members, number: number): Switch => ({
  isOn: membersOf(profile, list).includes(number),
  turn: (isOn) => setMember(profile, list, number, isOn),
});

const areas = (panel: Panel, profile: Item): Part => ({
  title: 'Areas',
  heads: ['Arm/Disarm', 'Access'],
  rows: (panel.area_informations ?? []).map((area) => ({
    name: titlecase(nameOf('Area', area)),
    switches: (['armable_areas', 'accessible_areas'] as const).map((list) =>
      member(profile, list, wholeNumber(area.number)),
    ),
  })),
  empty: 'No areas have been added',
});

const schedules = (panel: Panel, profile: Item): Part => ({
  title: 'Schedules',
  rows: (panel.time_schedules ?? []).map((schedule) => ({
    name: nameOf('Schedule', schedule),
    switches: [member(profile, 'accessible_schedules', wholeNumber(schedule.number))],
  })),
  empty: 'No schedules have been added',
});

function doors(panel: Panel, profile: Item): Part {
  const { doors: all, isFull, ...texts } = privateDoorChoice(panel, profile);
  // The texts come first, so the title and rows given here win over any of the same name. They
  // have to include the text for an empty list, as no other is set here.
  return {
    ...texts,
    title: 'Private Doors',
    rows: all.map((door) => {
      const one = member(profile, 'private_doors', wholeNumber(door.gy_number));
      // When the choice is full, only doors that are off get closed. One that is already chosen
      // stays open, so it can still be turned off.
      return { name: nameOf('Door', door).toUpperCase(), switches: [{ ...one, isClosed: isFull && !one.isOn }] };
    }),
  };
}

/**
 * Only exactly true counts as on, so a field that is missing shows as off.
 */
const options = (entry: LoadedPanel, profile: Item): Part => ({
  title: 'Profile Options',
  rows: profileOptions('phone', entry, profile).map(({ field, label }) => ({
    name: label,
    switches: [
      {
        isOn: profile[field] === true,
        turn(isOn) {
          profile[field] = isOn;
        },
      },
    ],
  })),
  empty: '',
});

interface Row {
  readonly label: string;
  readonly chosen: string;
  readonly part: () => Part;
}

/**
 * Sorts by value, as the default order compares text and would put 10 before 2: [10, 2] becomes
 * "2,10". The profile's own list keeps its order, because toSorted returns a copy.
 */
const numbers = (members: readonly number[]) => members.toSorted((one, other) => one - other).join(',');

/** The rows of the profile's form that open its parts. Each shows what is chosen there. */
export function partsOf(panel: Panel, entry: LoadedPanel, profile: Item): Row[] {
  const chosen = (list: Members) => numbers(membersOf(profile, list));
  // Both area rows open this same part, where each area has its two switches side by side.
  const toAreas = () => areas(panel, profile);
  return [
    { label: 'Access Areas', chosen: chosen('accessible_areas'), part: toAreas },
    { label: 'Arm/Disarm Areas', chosen: chosen('armable_areas'), part: toAreas },
    { label: 'Access Schedules', chosen: chosen('accessible_schedules'), part: () => schedules(panel, profile) },
    ...(PanelCapabilitiesService.supportsPrivateDoors(entry)
      ? [{ label: 'Private Doors', chosen: numbers(existingDoors(panel, profile)), part: () => doors(panel, profile) }]
      : []),
    { label: 'Profile Options', chosen: '', part: () => options(entry, profile) },
  ];
}
