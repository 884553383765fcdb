/** What a custom role can allow. */
export const PERMISSION_KEYS = [
  'tradewell',
  'fieldkit',
  'enforce_ip_whitelist',
  'customers_add',
  'customers_view',
  'customers_edit',
  'customers_delete',
  'app_users_add',
  'app_users_view',
  'app_users_edit',
  'app_users_delete',
  'systems_add',
  'systems_view',
  'systems_edit',
  'systems_delete',
  'programming_add',
  'programming_view',
  'programming_edit',
  'programming_delete',
  'personnel_view',
  'personnel_edit',
  'personnel_delete',
  'personnel_add',
  'user_codes_view',
  'user_codes_edit',
  'user_codes_delete',
  'user_codes_add',
  'schedules_view',
  'schedules_edit',
  'schedules_delete',
  'schedules_add',
  'profiles_view',
  'profiles_edit',
  'profiles_delete',
  'profiles_add',
  'included_features_view',
  'included_features_edit',
  'add_on_features_view',
  'add_on_features_edit',
  'cellular_view',
  'cellular_activate',
  'cellular_deactivate',
  'customers_list_view',
  'dealer_settings_view',
  'receivers_view',
  'temp_customer_user_view',
  'sensor_reset_view',
  'service_request_dashboard_view',
  'move_systems',
  'remote_update_view',
  'bulk_update_view',
  'remote_update_dashboard_view',
  'business_analytics_view',
  'reporting_analytics_view',
  'promo_depot_view',
  'billing_view',
  'system_analytics_view',
  'cellular_sunset_view',
  'print_programming_view',
  'default_programming_view',
  'mass_programming_view',
  'automation_view',
  'user_codes_reveal',
  'tech_tools',
  'arming',
  'create_payments',
] as const;
export type PermissionKey = (typeof PERMISSION_KEYS)[number];

export const WEEKDAY_SWITCHES = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'] as const;
export type WeekdaySwitch = (typeof WEEKDAY_SWITCHES)[number];

/** One day on which a role may be used, as the cloud keeps it. */
export interface RoleTime {
  id?: number;
  user_auth_id?: number;
  /** 1 is Sunday. */
  day_of_week: number;
  /** HH:MM:SS, the wall clock's digits. */
  start_time: string;
  end_time: string;
}

/** A role as the cloud keeps it. */
export interface StoredRole {
  id?: number | null;
  dealer_id: number;
  name: string;
  description: string;
  /** 1 is a technician's role, 3 any other. */
  parent_user_auth_id: number;
  time_zone: string;
  use_dst: boolean;
  /** A technician has to claim a system before opening it. */
  limit_entity: boolean;
  user_auth_permissions: Partial<Record<PermissionKey, boolean>>;
  user_auth_times: RoleTime[];
}

/** A role as screens and the session hold it. */
export interface CustomRole extends StoredRole, Record<WeekdaySwitch, boolean> {
  all_day: boolean;
  /** The clock's digits as a UTC text of 1 January 2000, or empty. */
  start_time: string;
  end_time: string;
  GUIPermissions?: Record<string, string>;
  isNew?: boolean;
}
