import type { Customer } from './customers';
import type { Dealer } from './dealers';
import type { CommType, ControlSystem, PanelEntry, ServicesManager } from './systems';
import type { VideoDevice } from './video';

// The records as the reporting service sends them. Related records are only included if `$expand` asks for them, and
// with `$select` only the fields that it names.

export type DealerRow = Pick<
  Dealer,
  'id' | 'parent_id' | 'name' | 'company_name' | 'dealer_code' | 'cms_account_number'
>;

export interface CustomerRow extends Customer {
  /** Only the reporting service sends it. */
  phone2?: string | null;
  control_systems?: SystemRow[];
}

export interface SystemRow extends Pick<
  ControlSystem,
  | 'customer_id'
  | 'address_1'
  | 'address_2'
  | 'city'
  | 'state'
  | 'postal_code'
  | 'country'
  | 'billing_information'
  | 'installed_at'
  | 'installation_type'
  | 'primary_installer_id'
  | 'primary_installer_email_address'
  | 'sales_person_id'
  | 'sales_person_email_address'
> {
  id: number;
  name: string;
  created_at: string;
  primary_installer_full_name: string | null;
  sales_person_full_name: string | null;
  customer?: CustomerRow;
  /** At most one. */
  panels?: PanelRow[];
  services_managers?: ServicesManager[];
}

export interface PanelRow extends Pick<
  PanelEntry,
  | 'name'
  | 'account_prefix'
  | 'account_number'
  | 'hardware_model'
  | 'hardware_model_name'
  | 'software_version_modifier'
  | 'software_date'
  | 'comm_type'
  | 'comm_address'
  | 'country_code'
  | 'sim_identifier'
  | 'arming_system'
  | 'serial_number'
  | 'online'
  | 'last_connected_at'
  | 'last_hold_at'
> {
  id: number;
  control_system_id: number;
  software_version: number | null;
  created_at: string;
  control_system?: SystemRow;
  panel_users?: UserRow[];
  panel_statistics?: PanelSignal[];
}

/** The higher, the weaker. */
interface PanelSignal {
  panel_id: number;
  weakest_cell_signal: number;
  created_at: string | null;
}

/** The cellular signal of one hour. */
export interface HourlySignalRow {
  reported_at: string;
  /** 0 to 23, on the clock of `reported_at`. */
  hour: number;
  /** Without its minus: 55 is -55 dBm. */
  current_cell_signal: number;
  cell_tower_id: string | null;
}

/** A login of any kind. */
export interface UserRow {
  id: number;
  email: string;
  first_name: string;
  last_name: string;
  person_id: number;
  accessible_type: 'Dealer' | 'Supervisor' | 'Customer';
  accessible_id: number;
  role: string | null;
  locked_at: string | null;
  hidden: boolean;
  last_sign_in_at: string | null;
}

/** An app user of one of the dealer's customers. */
export interface CustomerUserRow extends Omit<UserRow, 'accessible_type' | 'accessible_id'> {
  customer_id: number;
  app_used_at: string | null;
  sign_in_count: number;
  customer?: CustomerRow;
}

/** A login, joined with the person who owns it. */
export interface PersonUserRow {
  user_id: number;
  user_role: string | null;
  user_hidden: boolean;
  user_last_sign_in_at: string | null;
  user_accessible_type: UserRow['accessible_type'];
  /** App users only. */
  customer_id: number | null;
  customer_name: string | null;
  person_id: number;
  person_email_address: string;
  person_first_name: string;
  person_last_name: string;
  person_primary_login_locked: boolean;
}

export interface VideoDeviceRow extends VideoDevice {
  control_system?: SystemRow;
}

/** A device of another maker. */
export interface VendorDeviceRow {
  id: number;
  control_system_id: number;
  name: string;
  device_type: string;
  serial_number: string;
  mac_address: string;
  status: string;
  wifi_rssi: number | null;
  control_system?: SystemRow;
}

/** A system and its panel inside of a row about something else. */
interface PlaceFields {
  control_system_id: number;
  control_system_name: string;
  control_system_address_1: string | null;
  control_system_address_2: string | null;
  control_system_city: string | null;
  control_system_state: string | null;
  control_system_postal_code: string | null;
  control_system_country: string | null;
  control_system_created_at: string;
  /** Null for a system without a panel, like all other fields about the panel. */
  panel_id: number | null;
  panel_account_prefix: number | string | null;
  panel_account_number: number | string | null;
  panel_hardware_model: string | null;
  panel_hardware_model_name: string | null;
  panel_software_version: number | null;
  panel_software_version_modifier: string | null;
  panel_software_date: string | null;
  panel_comm_type: CommType | '' | null;
  panel_comm_address: string | null;
  panel_country_code: string | null;
  panel_serial_number: string | null;
  panel_arming_system: string | null;
  panel_last_connected_at: string | null;
}

/** One row for each system, with its customer and its end-user app. */
export interface CustomerListRow extends PlaceFields {
  customer_id: number;
  customer_dealer_id: number;
  customer_name: string;
  customer_dealer_account: string | null;
  customer_email: string | null;
  customer_address1: string | null;
  customer_address2: string | null;
  customer_city: string | null;
  customer_state_province: string | null;
  customer_postal_code: string | null;
  customer_country: string;
  services_manager_full_app_enabled: boolean;
  services_manager_arming_app_enabled: boolean;
  services_manager_zwave_node_edit_enabled: boolean;
}

/** The current troubles of a system: 1 if there is one, else 0. */
export interface TroubleFlags {
  arm_inactivity: 0 | 1;
  cell_signal: 0 | 1;
  trouble: 0 | 1;
  alarm: 0 | 1;
  low_battery: 0 | 1;
  ac_trouble: 0 | 1;
}

/** One row for each system, as the dealer's map and lists show it. */
export interface MapRow extends PlaceFields, TroubleFlags {
  dealer_id: number;
  customer_id: number;
  customer_name: string;
  customer_dealer_account: string | null;
  postal_code: string | null;
  created_at: string;
  latitude: number | null;
  longitude: number | null;
  account_number: number | string | null;
  hardware_model: string | null;
  hardware_model_name: string | null;
  comm_type: CommType | '' | null;
  sim_identifier: string | null;
  carrier: string | null;
  services_manager_full_app_enabled: boolean;
  services_manager_arming_app_enabled: boolean;
}

export interface EventRow {
  id: number;
  panel_id: number;
  message: string;
  subcategory: string;
  subcategory_id: number;
  /** What the panel's clock showed, written as if it were UTC. */
  event_at: string;
  created_at: string;
  event_group?: { group: string };
}

export interface EventHistoryRow {
  id: number;
  message: string;
  created_at: string;
  updated_at: string;
  _event?: EventRow;
  panel?: PanelRow;
}

/** One event of a panel's report. */
export interface ReportEventRow {
  subcategory_display_name: string;
  event_history_message: string;
  /** What the panel's clock showed, written as if it were UTC. */
  event_event_at: string | null;
  event_created_at: string;
}

export interface PeripheralCounts {
  DevicesCount: number;
  ZonesCount: number;
  OutputsCount: number;
  UserCodesCount: number;
  ZWaveDevicesCount: number;
  VideoDevicesCount: number;
  ProfilesCount: number;
  NotesCount: number;
}

/** An area, a zone, a profile or a user code of a panel, by its number. */
export interface PanelItem {
  record_number: number;
  name: string;
}

/** A kind of event that panels report, and the filters that are possible for it. */
export interface EventKind {
  subcategory_id: number;
  event_report_client_filter: { display_name: string; area: boolean; user: boolean; zone: boolean };
}

/** One user code. Large panels give profiles, the others a level. */
export interface PanelUserRow extends PanelItem {
  user_level: string | null;
  profile1_name: string | null;
  profile2_name: string | null;
  profile3_name: string | null;
  profile4_name: string | null;
}

export interface ProfileRow {
  name: string;
  number: number;
  access_areas: number[];
}

/** A change that somebody has made, with the names as they were at that time. */
export interface AuditRow {
  event_at: string;
  user_id: number | null;
  first_name: string | null;
  last_name: string | null;
  email: string | null;
  accessible_type: string | null;
  role: string | null;
  customer_id: number | null;
  customer_name: string | null;
  control_system: number | null;
  control_system_name: string | null;
  /** The kind of resource, like "panels", and the kind of item in it, like "zone_informations". */
  api: string | null;
  api_id: number | null;
  concept: string | null;
  concept_id: number | null;
  concept_item_name: string | null;
  /** The method of the call, or a kind of event such as "CACHE_SYNC". */
  event_type: string;
  action: string | null;
  /** Details as JSON, by the kind of event. */
  event_data: string | null;
}
