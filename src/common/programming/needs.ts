/*
 * Works out the list of concepts for a screen and a panel. conceptsFor picks a builder from NEEDS
 * by the subject, runs it with the panel's record and drops duplicates with a Set. The builders
 * name fixed concepts and spread in others through `when`, depending on the panel's family, model,
 * version and connection.
 */
import type { PanelEntry } from '@/common/api/systems';
import type { ConceptKey } from '@/common/config/panel-concepts';
import {
  hasSeveralConnectionTypes,
  hasZonesOnly,
  isLargePanel,
  isSkyvane,
  isSmallPanel,
  isZNL,
  isZNLPlus,
  knowsOutputSchedules,
} from '@/common/config/panel-models';
import { isFromVersion } from './capabilities';

/**
 * Version and connection type may be missing; without `comm_type`, a panel does not count as
 * connected over the network.
 */
type Of = Pick<PanelEntry, 'hardware_family' | 'hardware_model'> &
  Partial<Pick<PanelEntry, 'software_version' | 'comm_type'>>;

/**
 * Gives an empty list instead of undefined, so that the result can be spread without a check.
 */
const when = (isThere: boolean, ...concepts: ConceptKey[]) => (isThere ? concepts : []);

/**
 * The version decides only for isZNLPlus models; other models that know output schedules have them
 * whatever their version is.
 */
const hasOutputSchedules = ({ hardware_model: model, software_version: version }: Of) =>
  knowsOutputSchedules(model) && (!isZNLPlus(model) || isFromVersion(171, version));

/** On these panels, zones share a range of numbers with key fobs and outputs. */
const sharingNumbers = (panel: Of) => {
  // If such a panel is also an isZNL one, `communicator` lists "output_informations" twice, and
  // the Set in conceptsFor removes the second.
  const isSharing = isSmallPanel(panel) && !isSkyvane(panel.hardware_model) && !hasZonesOnly(panel.hardware_model);
  return when(isSharing, 'keyfobs', 'output_informations');
};

/** The concepts that a screen needs, by the subject of the screen. */
const NEEDS = {
  zones: (panel) => [
    'zone_informations',
    'area_informations',
    'system_options',
    ...sharingNumbers(panel),
    ...when(isLargePanel(panel), 'device_informations'),
  ],
  outputs: (panel) => [
    'output_informations',
    'system_options',
    ...when(isSmallPanel(panel), 'keyfobs', 'zone_informations'),
  ],
  devices: (panel) => [
    'device_informations',
    'system_options',
    ...when(isSmallPanel(panel), 'communication'),
    ...when(isLargePanel(panel), 'feature_keys'),
  ],
  user_codes: (panel) => [
    'user_codes',
    'area_informations',
    'system_options',
    'capabilities',
    ...when(isLargePanel(panel), 'profiles'),
  ],
  profiles: () => ['profiles', 'area_informations', 'time_schedules', 'system_options', 'device_informations'],
  schedules_zq: () => [
    'time_schedules',
    'area_informations',
    'favorites',
    'device_informations',
    'system_area_information',
    'system_options',
    'output_informations',
    'capabilities',
  ],
  schedules_zn: (panel) => [
    ...when(!hasZonesOnly(panel.hardware_model), 'schedules'),
    'area_informations',
    'favorite_schedules',
    'favorites',
    'system_options',
    'capabilities',
    ...when(hasOutputSchedules(panel), 'output_schedules', 'output_informations'),
  ],
  /** Includes the network options, even if the panel is not connected over the network. */
  communicator: (panel) => [
    'communication',
    'system_options',
    ...when(panel.comm_type === 'network' || hasSeveralConnectionTypes(panel.hardware_model), 'network_options'),
    'remote_options',
    'output_options',
    'zone_informations',
    'area_informations',
    ...sharingNumbers(panel),
    ...when(isZNL(panel.hardware_model), 'output_informations', 'bell_options'),
  ],
  zone_tests: () => ['system_options', 'zone_informations'],
  // A panel that is not large gets "communication" here even if it is not small either. Under
  // `tests`, such a panel gets neither of the two.
  path_tests: (panel) => ['system_options', isLargePanel(panel) ? 'communication_paths' : 'communication'],
  tests: (panel) => [
    'zone_informations',
    ...when(isLargePanel(panel), 'communication_paths'),
    ...when(isSmallPanel(panel), 'communication'),
  ],
} satisfies Record<string, (panel: Of) => readonly ConceptKey[]>;
/**
 * Follows the keys of NEEDS, as `satisfies` checks the builders without widening the keys to
 * string. A new subject there is accepted by conceptsFor at once.
 */
export type Needs = keyof typeof NEEDS;

/** The concepts for a screen. Without `needs`, an empty list, which means all. */
export const conceptsFor = (needs: Needs | undefined, panel: Of): ConceptKey[] =>
  needs ? [...new Set(NEEDS[needs](panel))] : [];
