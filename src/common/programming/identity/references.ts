import type { ConceptKey } from '@/common/config/panel-concepts';
import { GYBusService } from '@/common/lib/bus-addresses';
import { sameId } from '@/common/lib/model';
import { numberRangeToCSV } from '@/common/lib/slots';
import type { Item } from '../types';
import { SLOTS } from '../user-codes/user-code';

// Items of a panel refer to each other by their numbers. These stay when an item is deleted, and mean the next one with
// its number.

/** Items of one kind that refer to items of another by their numbers. */
export interface Reference {
  /** Cameras are no programming, but are recorded on alarms of zones. */
  readonly from: ConceptKey | 'cameras';
  /** What an item of `from` is called in a message if it has no name. */
  readonly what: string;
  readonly to: ConceptKey;
  readonly numbers: (item: Item) => readonly number[];
  /** The number by which `from` knows it. By default its own. */
  readonly numberOf?: (target: Item) => unknown;
  /** The item belongs to the one with its own number, so it always means that one. */
  readonly isPart?: boolean;
}

type Numbers = Reference['numbers'];
const numbersIn = (values: readonly unknown[]) => values.map(Number).filter((number) => number > 0);
const fields =
  (...names: string[]): Numbers =>
  (item) =>
    numbersIn(names.map((name) => item[name]));
const list =
  (name: string): Numbers =>
  (item) =>
    numbersIn((item[name] as readonly unknown[] | null | undefined) ?? []);
/** Areas are stored like "1,3-5". */
const ranges =
  (...names: string[]): Numbers =>
  (item) =>
    numbersIn(names.flatMap((name) => numberRangeToCSV(String((item[name] ?? '') as string))));
const own: Numbers = ({ number }) => numbersIn([number]);

const each = (form: string, places: readonly (string | number)[]) =>
  places.map((place) => form.replace('*', String(place)));
const BUTTONS = [1, 2, 3, 4];
/** Schedules and profiles know a door by its place on the bus. A new one may have the `gy_number` of another address. */
const onBus = { numberOf: ({ number }: Item) => GYBusService.getGyNum(number) };

/** Fields that hold an output, or in its place a favorite ("F01"), an output group ("G01") or a door ("D01"). */
const OUTPUT_FIELDS = [
  { from: 'zone_informations', what: 'Zone', names: each('*_out_num', ['do', 'ds', 'ao', 'as']) },
  { from: 'keyfobs', what: 'Key Fob', names: each('output_b*', BUTTONS) },
  { from: 'output_groups', what: 'Output Group', names: each('output_*', [1, 2, 3, 4, 5, 6, 7, 8]) },
  { from: 'bell_options', what: 'Bell Options', names: ['bell_out'] },
  {
    from: 'output_options',
    what: 'Output Options',
    names: ['comm_fail', 'arm', 'disarm_out', 'r_arm_out', 'hm_per_out', 'all_aw_out'],
  },
] as const;
const OUTPUTS = { output_informations: '', output_groups: 'G', device_informations: 'D' } as const;
const toOutputs = OUTPUT_FIELDS.flatMap(({ from, what, names }) =>
  (Object.keys(OUTPUTS) as (keyof typeof OUTPUTS)[]).map((to): Reference => {
    const letter = OUTPUTS[to];
    const numbers: Numbers = (item) => {
      const texts = names.map((name) => String((item[name] ?? '') as string)).filter((text) => text.startsWith(letter));
      return numbersIn(texts.map((text) => text.slice(letter.length)));
    };
    return { from, what, to, numbers };
  }),
);

export const REFERENCES: readonly Reference[] = [
  { from: 'user_codes', what: 'User', to: 'profiles', numbers: fields(...SLOTS) },
  { from: 'user_codes', what: 'User', to: 'area_informations', numbers: ranges('areas') },
  { from: 'profiles', what: 'Profile', to: 'area_informations', numbers: list('accessible_areas') },
  { from: 'profiles', what: 'Profile', to: 'area_informations', numbers: list('armable_areas') },
  { from: 'profiles', what: 'Profile', to: 'time_schedules', numbers: list('accessible_schedules') },
  { from: 'profiles', what: 'Profile', to: 'device_informations', numbers: list('private_doors'), ...onBus },
  { from: 'profiles', what: 'Profile', to: 'output_groups', numbers: fields('out_grp') },
  { from: 'time_schedules', what: 'Schedule', to: 'area_informations', numbers: list('area_ids') },
  { from: 'time_schedules', what: 'Schedule', to: 'device_informations', numbers: list('door_ids'), ...onBus },
  { from: 'time_schedules', what: 'Schedule', to: 'output_informations', numbers: list('output_ids') },
  { from: 'time_schedules', what: 'Schedule', to: 'favorites', numbers: list('favorite_ids') },
  { from: 'output_schedules', what: 'Output Schedule', to: 'output_informations', numbers: own, isPart: true },
  { from: 'favorite_schedules', what: 'Favorite Schedule', to: 'favorites', numbers: own, isPart: true },
  {
    from: 'zone_informations',
    what: 'Zone',
    to: 'area_informations',
    numbers: ranges('area_list', 'folow_area', 'rptareaacc'),
  },
  { from: 'keyfobs', what: 'Key Fob', to: 'user_codes', numbers: fields('user_num') },
  { from: 'keyfobs', what: 'Key Fob', to: 'area_informations', numbers: ranges(...each('areas_b*', BUTTONS)) },
  { from: 'cameras', what: 'Camera', to: 'zone_informations', numbers: list('zones') },
  ...toOutputs,
];

/** Whether the item refers to this one. */
export const refersTo = (
  { numbers, numberOf = ({ number }) => number }: Reference,
  item: Item,
  target: Item,
): boolean => numbers(item).some((number) => sameId(number, numberOf(target)));

/** The item with the number by which these refer to it. */
export const targetOf = (
  { numberOf = ({ number }) => number }: Reference,
  targets: readonly Item[],
  number: number,
): Item | undefined => targets.find((target) => sameId(numberOf(target), number));
