/*
 * Turns a short list of package letters into a full set of service fields. It starts from a new
 * object with the defaults and lays the packages over it from left to right, so the later one wins
 * where two set the same field. The result is a separate object for each call, and changing it
 * leaves the packages as they are.
 */
import type { ServicesManager } from '@/common/api/systems';

/** The services of a system without the end-user app. */
export const noServices = (): ServicesManager => ({
  id: null,
  arming_app_enabled: false,
  full_app_enabled: false,
  full_app_enabled_at: null,
  store_user_codes: false,
  competitor_upgrade_program: false,
  favorite_edit_enabled: false,
  zwave_node_edit_enabled: false,
  zwave_sensor_enabled: false,
  output_option_edit_enabled: false,
  user_code_edit_enabled: false,
  schedule_edit_enabled: false,
  door_edit_enabled: false,
  geofencing_enabled: false,
  thermostat_control_enabled: false,
  light_control_enabled: false,
  lock_control_enabled: false,
  traffic_count_enabled: false,
  sensor_activity_enabled: false,
  real_time_events_enabled: false,
  door_access_level: null,
  video_level: 'none',
  video_service_level: 'no_video',
  video_verification_enabled: false,
  video_analytics: false,
  premium_video_enabled: false,
  basic_video_enabled: false,
  four_additional_video_channels_enabled: false,
  hikvision_doorbell_enabled: false,
  doorbell_total: 0,
  ring_enabled: false,
  standard_hikvision_nvr_enabled: false,
  open_eye_enabled: false,
  eagle_eye_enabled: false,
  dw_spectrum_enabled: false,
});

/**
 * Sets the level and its flag together, because saving a system derives premium_video_enabled from
 * video_level "premium".
 */
const video = (level: ServicesManager['video_service_level']) =>
  ({ video_level: 'premium', premium_video_enabled: true, video_service_level: level }) as const;

/**
 * Keys are case-sensitive and separated by single spaces in a list. A key that is not found gives
 * undefined, which Object.assign skips, so it adds nothing and raises no error. "S z" switches on
 * eight flags, four from each package.
 */
const PACKAGES: Readonly<Record<string, Partial<ServicesManager>>> = {
  /** The standard app. */
  S: { full_app_enabled: true, favorite_edit_enabled: true, user_code_edit_enabled: true, schedule_edit_enabled: true },
  /** The app that only arms. */
  A: { arming_app_enabled: true },
  /** Stored user codes. */
  c: { store_user_codes: true },
  /** Automation. */
  z: {
    zwave_node_edit_enabled: true,
    thermostat_control_enabled: true,
    light_control_enabled: true,
    lock_control_enabled: true,
  },
  /** Door control. */
  d: { door_edit_enabled: true },
  /** Advanced reports. */
  r: { real_time_events_enabled: true, door_access_level: 'all' },
  /** Cameras. */
  v8: video('standard'),
  v12: video('standard_plus_four'),
  v16: video('standard_plus_eight'),
};

/** The services of a list like "S c z". */
export const servicesOf = (list: string): ServicesManager =>
  Object.assign(noServices(), ...list.split(' ').map((letter) => PACKAGES[letter]));
