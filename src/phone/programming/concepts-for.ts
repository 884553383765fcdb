/*
 * Picks the parts of a panel's configuration that a screen needs, from the name of its state and
 * the panel's family and model. `conceptsFor` takes the first entry of the table whose part occurs
 * in the name, though not at its very start, and copies its list into a new array. A state like
 * 'x.sensors' on a ZN20 that is no communicator gets five concepts, the last two being `keyfobs`
 * and `output_informations`. A name that matches no entry gives an empty array.
 */
import type { PanelEntry } from '@/common/api/systems';
import type { ConceptKey } from '@/common/config/panel-concepts';

type Of = Pick<PanelEntry, 'hardware_family' | 'hardware_model'>;
/**
 * A function instead of a fixed list, because the panel can change the answer: 'comTest' needs
 * `communication_paths` on a ZQ580 and `communication` on others.
 */
type Wanted = (panel: Of) => readonly ConceptKey[];

const COMMUNICATORS = ['Twinvane', 'SkyvaneV', 'NetvaneV'];
/**
 * A panel without a model is no communicator, as the empty string is not in the list.
 */
export const isCommunicator = ({ hardware_model }: Pick<Of, 'hardware_model'>): boolean =>
  COMMUNICATORS.includes(hardware_model ?? '');
/**
 * Family and model are tested apart, so a panel can be small and a communicator at once; 'sensors'
 * therefore checks both.
 */
const isSmall = ({ hardware_family }: Of) => hardware_family === 'ZN20';
const isLarge = ({ hardware_family }: Of) => hardware_family === 'ZQ580';

/** What the screens of a panel need, by a part of their state's name: the first that is found counts. */
const WANTED: readonly (readonly [part: string, wanted: Wanted])[] = [
  [
    'sensors',
    (panel) => [
      'zone_informations',
      'area_informations',
      'system_options',
      ...(isSmall(panel) && !isCommunicator(panel) ? (['keyfobs', 'output_informations'] as const) : []),
      ...(isLarge(panel) ? (['device_informations'] as const) : []),
    ],
  ],
  [
    'outputs',
    (panel) => [
      'output_informations',
      'system_options',
      ...(isSmall(panel) ? (['keyfobs', 'zone_informations'] as const) : []),
    ],
  ],
  [
    'usercodes',
    (panel) => [
      'user_codes',
      'area_informations',
      'system_options',
      'capabilities',
      ...(isLarge(panel) ? (['profiles'] as const) : []),
    ],
  ],
  ['profiles', () => ['profiles', 'area_informations', 'system_options', 'time_schedules', 'device_informations']],
  [
    'devices',
    (panel) => ['device_informations', 'system_options', ...(isSmall(panel) ? (['communication'] as const) : [])],
  ],
  ['comTest', (panel) => ['system_options', isLarge(panel) ? 'communication_paths' : 'communication']],
  ['sensorTest', () => ['zone_informations', 'system_options']],
  ['wirelessTest', () => ['zone_informations', 'system_options']],
  ['zWaveTest', () => ['system_options']],
  ['zWaveOptimize', () => ['system_options']],
  ['tech-tools', () => ['system_options', 'zone_informations']],
];

/** None means all that the panel has. */
export const conceptsFor = (state: string, panel: Of): ConceptKey[] => [
  ...(WANTED.find(([part]) => state.indexOf(part) > 0)?.[1](panel) ?? []),
];
