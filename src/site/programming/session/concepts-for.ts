/*
 * Answers which lists of the programming a screen needs, from the name of its state and a few
 * facts about the panel. The rules stand in an ordered table; the lookup searches the state's name
 * from its last dot on for the text of each rule and runs the first that fits. Their order
 * therefore counts: a name that ends in ".arming_zq" takes the rule of "_zq", not that of
 * "arming". A state without a rule gets an empty list, just like "programming_full".
 */
import type { PanelEntry } from '@/common/api/systems';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { isFrom } from '@/common/programming/gates';

/**
 * The facts on which the rules may depend. A rule that looks at another field needs it here first.
 */
type Of = Pick<PanelEntry, 'hardware_family' | 'hardware_model' | 'software_version' | 'comm_type'>;
/**
 * The answer is readonly because several rules hand out the shared lists below; conceptsFor copies
 * it before a caller gets it.
 */
type Wanted = (panel: Of) => readonly ConceptKey[];

/**
 * Shared by the rules of "area_settings" and "_zq", so a change here reaches both.
 */
const AREA_SETTINGS = [
  'time_schedules',
  'area_informations',
  'favorites',
  'device_informations',
  'system_area_information',
  'system_options',
  'output_informations',
] as const;
/**
 * The rules of "arming" and "output" take this list whole, the other two that use it take it
 * through armingOf.
 */
const SCHEDULES = ['schedules', 'area_informations', 'favorite_schedules', 'favorites', 'system_options'] as const;

const isSmall = ({ hardware_family }: Of) => hardware_family === 'ZN20';
const isLarge = ({ hardware_family }: Of) => hardware_family === 'ZQ580';

/** Outputs that follow a schedule. */
const outputsOf = (panel: Of): readonly ConceptKey[] => {
  const { hardware_model: model, software_version: version } = panel;
  // The family must fit in either case; the version counts for a ZNLP only. A ZN40 of the family
  // ZN20 has outputs whatever its version is.
  const has = isSmall(panel) && (model === 'ZN40' || (model === 'ZNLP' && isFrom(171, version)));
  // The empty list adds nothing where a rule spreads it.
  return has ? ['output_schedules', 'output_informations'] : [];
};
/**
 * The filter makes a new list, so the shared one stays complete for the other panels.
 */
const armingOf = (panel: Of): readonly ConceptKey[] =>
  panel.hardware_model === 'MicroSkyvane' ? SCHEDULES.filter((concept) => concept !== 'schedules') : SCHEDULES;

/** What a communicator tells of its own; its network options also where it is not connected by the network. */
const communicator: Wanted = ({ hardware_model: model, comm_type }) => [
  'communication',
  'system_options',
  ...(comm_type === 'network' || model === 'NetvaneQ' || model === 'Twinvane' ? (['network_options'] as const) : []),
  'remote_options',
  'output_options',
  'zone_informations',
  'area_informations',
  ...(model?.includes('ZNL') ? (['output_informations', 'bell_options'] as const) : []),
];

/** What the screens of a session need, by a part of their state's name: the first that is found counts. */
const WANTED: readonly (readonly [part: string, wanted: Wanted])[] = [
  ['programming_full', () => []],
  ['programming_print', () => []],
  ['programming_com', communicator],
  ['area_settings', () => AREA_SETTINGS],
  ['_zq', () => [...AREA_SETTINGS, 'capabilities']],
  ['schedules_list_zn', (panel) => [...armingOf(panel), 'capabilities', ...outputsOf(panel)]],
  ['arming', (panel) => [...SCHEDULES, ...outputsOf(panel)]],
  ['favorite', (panel) => [...armingOf(panel), 'capabilities', ...outputsOf(panel)]],
  ['output', () => [...SCHEDULES, 'output_schedules', 'output_informations', 'capabilities']],
  [
    'user_codes',
    (panel) => [
      'user_codes',
      'area_informations',
      'system_options',
      'capabilities',
      ...(isLarge(panel) ? (['profiles'] as const) : []),
    ],
  ],
  ['profiles', () => ['profiles', 'area_informations', 'time_schedules', 'system_options', 'device_informations']],
  [
    'system_tests',
    (panel) => [
      'zone_informations',
      ...(isLarge(panel) ? (['communication_paths'] as const) : []),
      ...(isSmall(panel) ? (['communication'] as const) : []),
    ],
  ],
];

/** None means all that the panel has. */
export const conceptsFor = (state: string, panel: Of): ConceptKey[] => [
  ...(WANTED.find(([part]) => state.slice(state.lastIndexOf('.')).includes(part))?.[1](panel) ?? []),
];
