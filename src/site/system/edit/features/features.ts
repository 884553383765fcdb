/*
 * Lists the service flags that the feature forms offer as switches, with their titles, and tells
 * whether a panel's zones can report activity. MANAGEMENT and Z_WAVE are constant, whereas
 * includedFeatures builds its list on each call, because one entry depends on the current
 * dealer_id. The flags for user codes, schedules and geofencing occur in both MANAGEMENT and
 * includedFeatures under different titles, so a change to one of them concerns both lists.
 */
import type { ServicesManager } from '@/common/api/systems';
import { hasZonesOnly, isOldZQ } from '@/common/config/panel-models';
import { PROPS } from '@/common/config/props';
import { UserService } from '@/common/session/user-service';
import type { ControlSystemEditor } from '@/common/systems/editor/editor';

/**
 * Turns each boolean property of ServicesManager into its own name and the others into never,
 * which vanishes from the union. A flag that is misspelt or isn't boolean therefore doesn't
 * compile.
 */
type Flag = { [K in keyof ServicesManager]: ServicesManager[K] extends boolean ? K : never }[keyof ServicesManager];
interface Switch {
  readonly flag: Flag;
  readonly title: string;
}

// What panels can offer

/** Whether the panel's zones can report activity. */
export const hasActivity = ({ panel }: ControlSystemEditor): boolean =>
  !hasZonesOnly(panel.programming_type) && !isOldZQ(panel.hardware_model);

// Plain switches

export const MANAGEMENT: readonly (Switch & { readonly about: string })[] = [
  {
    flag: 'user_code_edit_enabled',
    title: 'User Code Management',
    about: 'Fully manage user codes and credentials.',
  },
  {
    flag: 'schedule_edit_enabled',
    title: 'Schedule Management',
    about: 'Maintain Arming, Doors, Favorites and Output Schedules based on a system configuration.',
  },
  {
    flag: 'geofencing_enabled',
    title: 'Geofencing',
    about:
      'Create a virtual boundary around a location and activate Favorites or other notifications upon entry or exit.',
  },
];

/** For the older form, which has a switch for each part of the app. */
export const includedFeatures = (): readonly Switch[] => [
  { flag: 'favorite_edit_enabled', title: 'Favorite Edit' },
  { flag: 'zwave_node_edit_enabled', title: 'Z-Wave Device Edit' },
  ...(PROPS.FORERUN_DEALERS.includes(UserService.dealer_id!)
    ? [{ flag: 'zwave_sensor_enabled', title: 'Z-Wave Sensor Type' } as const]
    : []),
  { flag: 'output_option_edit_enabled', title: 'Favorite Actions Edit' },
  { flag: 'user_code_edit_enabled', title: 'User Codes Management' },
  { flag: 'schedule_edit_enabled', title: 'Schedules Management' },
  { flag: 'geofencing_enabled', title: 'Geofences' },
];
export const Z_WAVE: readonly Switch[] = [
  { flag: 'thermostat_control_enabled', title: 'Z-Wave Thermostat' },
  { flag: 'light_control_enabled', title: 'Z-Wave Lights' },
  { flag: 'lock_control_enabled', title: 'Z-Wave Doors' },
];
