/*
 * Names a system's services, plans and add-ons, and writes monthly prices. Both name lookups go
 * through `wordsFor` but differ for codes without an entry: `hvAdditionalFeatures` returns the
 * code as it is, while `featureKeys` builds a name from its parts.
 */
import { showDollars } from '@/common/lib/money';
import { wordsFor } from '@/common/lib/words-for';
import { titlecase } from './text';

/**
 * The keys are matched as stored, in their exact case, and mix switches of a system with codes of
 * rate plans.
 */
const FEATURES = {
  full_app_enabled: 'Standard App',
  arming_app_enabled: 'Arming App',
  automation_enabled: 'Home Automation',
  thermostat_control_enabled: 'Z-Wave Thermostat',
  output_option_edit_enabled: 'Visible Outputs',
  zwave_node_edit_enabled: 'Z-Wave Edit',
  favorite_edit_enabled: 'Favorites',
  sensor_activity_enabled: 'Sensor Activity',
  zwave_sensor_enabled: 'Z-Wave Sensors',
  premium_video_enabled: 'Premium Video',
  light_control_enabled: 'Z-Wave Lights',
  lock_control_enabled: 'Z-Wave Locks',
  geofencing_enabled: 'Geofences',
  user_code_edit_enabled: 'User Code Mgt',
  schedule_edit_enabled: 'Schedule Mgt',
  door_edit_enabled: 'Door Control',
  traffic_count_enabled: 'Traffic Count',
  real_time_events_enabled: 'Advanced Rpt',
  store_user_codes: 'User Codes Mgt',
  standard_hikvision_nvr_enabled: 'Hikvision NVR',
  open_eye_enabled: 'OpenEye',
  hikvision_doorbell_enabled: 'Velsor Vd Doorbell',
  eagle_eye_enabled: 'Eagle Eye',
  ring_enabled: 'Ring Doorbell',
  video_verification_enabled: 'Video Verification',
  standard: 'Video (8 Cameras)',
  standard_plus_four: 'Video (12 Cameras)',
  standard_plus_eight: 'Video (16 Cameras)',
  '313': 'Rate Plan (313)',
  '315': 'Rate Plan (315)',
  '323': 'Rate Plan (323)',
  '332': 'Rate Plan (332)',
  '342': 'Rate Plan (342)',
  '352': 'Rate Plan (352)',
  Backup: 'Rate Plan (Backup)',
  SkyvaneV: 'Rate Plan (SkyvaneV)',
  '317': 'Rate Plan (Fire)',
  ZQ: 'Rate Plan (ZQ)',
  ZN: 'Rate Plan (ZN)',
  ZNL: 'Rate Plan (ZNL)',
  video_level: 'Velsor Cameras & NVR',
};

/** A service or plan of a system, as the price list names it. No caller yet. */
export const hvAdditionalFeatures = <T>(input: T) => wordsFor(FEATURES, input, input);

/**
 * Only keys whose own words would say too little need an entry: without one, `door_add_on_a` would
 * read "Door Add On A".
 */
const DOOR_ADD_ONS = { door_add_on_a: '64 Doors', door_add_on_b: '96 Doors' };

/** The name of a panel's feature key. Every word gets a capital. */
export function featureKeys(input: unknown): string | undefined {
  if (typeof input !== 'string') return undefined;
  // Each part is passed to `titlecase` alone, where it is the first word and so never kept small.
  // `one_of_two` becomes "One Of Two", while the joined text would give "One of Two".
  return wordsFor(DOOR_ADD_ONS, input, input.split('_').map(titlecase).join(' '));
}

/** What a service costs a month. */
export function billing(input: number | string | null | undefined): string {
  // Null, undefined and an empty text all count as 0 and are shown as free, like a real price of
  // 0.
  const amount = Number(input ?? 0);
  return amount === 0 ? 'Free' : `${showDollars(amount)}/mo`;
}
