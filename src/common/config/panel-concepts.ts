const concepts = {
  zone_statuses: { api_name: 'zone_statuses', data_name: 'Zone Statuses' },
  communication: { api_name: 'communication', data_name: 'Communication' },
  communication_paths: {
    api_name: 'communication_paths',
    data_name: 'Communication Paths',
    single_name: 'Communication Path',
  },
  remote_options: { api_name: 'remote_options', data_name: 'Remote Options' },
  system_options: { api_name: 'system_options', data_name: 'System Options' },
  system_reports: { api_name: 'system_reports', data_name: 'System Reports' },
  output_options: { api_name: 'output_options', data_name: 'Output Options' },
  output_groups: { api_name: 'output_groups', data_name: 'Output Groups', single_name: 'Output Group' },
  network_options: { api_name: 'network_options', data_name: 'Network Options' },
  messaging_setup: { api_name: 'messaging_setup', data_name: 'Messaging Setup' },
  bell_options: { api_name: 'bell_options', data_name: 'Bell Options' },
  favorites: { api_name: 'favorites', data_name: 'Favorites', single_name: 'Favorite' },
  output_informations: { api_name: 'output_informations', data_name: 'Output Information', single_name: 'Output' },
  device_informations: { api_name: 'device_informations', data_name: 'Device Setup', single_name: 'Device' },
  area_informations: { api_name: 'area_informations', data_name: 'Area Information', single_name: 'Area' },
  zone_informations: { api_name: 'zone_informations', data_name: 'Zone Information', single_name: 'Zone' },
  time_schedules: { api_name: 'time_schedules', data_name: 'Time Schedules', single_name: 'Schedule' },
  system_area_information: { api_name: 'system_area_information', data_name: 'System Area Information' },
  schedules: { api_name: 'schedules', data_name: 'Arming Schedules', single_name: 'Arming Schedule' },
  favorite_schedules: {
    api_name: 'favorite_schedules',
    data_name: 'Favorite Schedules',
    single_name: 'Favorite Schedule',
  },
  output_schedules: { api_name: 'output_schedules', data_name: 'Output Schedules', single_name: 'Output Schedule' },
  user_codes: { api_name: 'user_codes', data_name: 'User Codes', single_name: 'User Code' },
  profiles: { api_name: 'profiles', data_name: 'Profiles', single_name: 'Profile' },
  keyfobs: { api_name: 'keyfobs', data_name: 'Key Fobs', single_name: 'Key Fob' },
  capabilities: { api_name: 'capabilities', data_name: 'Capabilities', single_name: 'Capability' },
  feature_keys: { api_name: 'feature_keys', data_name: 'Feature Keys' },
  status_list: { api_name: 'status_list', data_name: 'Status List' },
  lockout_code: { api_name: 'lockout_code', data_name: 'Lockout Code' },
  zwave_setups: { api_name: 'zwave_setups', data_name: 'Z-Wave Devices', single_name: 'Z-Wave Device' },
  card_formats: { api_name: 'card_formats', data_name: 'Card Formats', single_name: 'Card Format' },
  menu_display: { api_name: 'menu_display', data_name: 'Menu Display' },
  holiday_dates: { api_name: 'holiday_dates', data_name: 'Holiday Dates', single_name: 'Holiday Date' },
} as const;

/** The name of a concept: in calls, in `Panel` and on the screens. */
export type ConceptKey = keyof typeof concepts;

export interface PanelConcept<Key extends ConceptKey = ConceptKey> {
  readonly api_name: Key;
  readonly data_name: string;
  /** One item of the concept, if it has items. */
  readonly single_name?: string;
}

/** The parts of a panel's programming. */
export const PANEL_CONCEPTS: { readonly [Key in ConceptKey]: PanelConcept<Key> } = concepts;

/** Except in the ZQ580 family, the items of these lists share one range of numbers. */
export const PANEL_SHARED_CONCEPTS: readonly ConceptKey[] = ['keyfobs', 'output_informations', 'zone_informations'];

/** Panels of the ZN20 family send the times of these schedules without the weekday. */
export const DAY_NOT_ENCODED_SCHEDULE_CONCEPTS: readonly ConceptKey[] = ['favorite_schedules', 'output_schedules'];

/**
 * Parts of the names of fields that may be empty. If another field is empty, the concept is incomplete and is read from
 * the panel.
 */
export const PANEL_NULL_EXCLUSION_LIST: { readonly [Key in ConceptKey]?: readonly string[] } = {
  user_codes: ['snd_to_lks', 'stl_status', 'user_id'],
  output_schedules: ['_twilight_'],
  favorite_schedules: ['_twilight_'],
  time_schedules: ['_twilight_'],
};

/** Zone status by the letter that the panel reports. */
export const SENSOR_STATUS_READABLE: Readonly<Record<string, string>> = {
  M: 'Missing',
  L: 'Low Battery',
  X: 'Bypassed',
  N: 'Normal',
  S: 'Short',
  O: 'Open',
};

/** The highest schedule number by hardware family. */
export const SCHEDULES: Readonly<Record<`${string}_MAX_SCHEDULES`, string>> = {
  ZQ180_MAX_SCHEDULES: '99',
  ZQ380_MAX_SCHEDULES: '99',
  ZQ580_MAX_SCHEDULES: '99',
};

/** The kinds of a dealer's defaults, as the dealer service calls them. */
export const DEALER_API_DEFAULTS = {
  ZN_DEFAULTS: 'zn_defaults',
  ZQ_DEFAULTS: 'programmingTemplates',
  APP_USER_DEFAULTS: 'app_user_defaults',
  SERVICES_DEFAULTS: 'services_defaults',
} as const;

/** The delay in milliseconds before typed text is written into the model. No caller yet. */
export const INPUT_PROPERTIES = {
  PROGRAMMING_DEBOUNCE_MS: 0,
  PROGRAMMING_BLUR_MS: 0,
  SHORT_DEBOUNCE_MS: 100,
} as const;
