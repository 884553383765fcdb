import type { Id } from './odata';
import { del, get, type UntypedRecord, post, put, resource } from './resource';
import type { VideoVerification } from './video';

/** What a technician wrote down about a system. */
export interface Note {
  Id: number;
  ControlSystemId: number;
  Title: string;
  Body: string;
  CreatorUserId: number;
  CreatorFirstName: string;
  CreatorLastName: string;
  CreatorEmailAddress: string;
  CreatorImageUUID: string | null;
  CreatedAt: string;
}

/** A system that has replaced one of another maker, for which the dealer gets a rebate. */
export interface CompetitorUpgrade {
  ControlSystemId: number;
  CompetitorName: string;
  /** Unique among all systems. */
  CompetitorCellId: string;
}

export interface CompetitorUpgradeAudit extends CompetitorUpgrade {
  DealerName: string;
  SystemName: string;
  CustomerId: number;
}

export const MoveSystemToCustomerAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/ControlSystem/Move',
  actions: {
    moveSystem: post<UntypedRecord, { controlSystemId: Id; oldCustomerId: Id; newCustomerId: Id; dealerId?: Id }>(),
  },
});

export const ControlSystemNotesAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/ControlSystemNotes/:noteId/:controlSystemRoute/:controlSystemId/:newRoute',
  actions: {
    getNotes: get<Note[]>({ controlSystemRoute: 'ControlSystems' }, { list: true }),
    getNote: get<Note>(),
    update: put<UntypedRecord, Note>(),
    create: post<UntypedRecord, Partial<Note>>(),
    destroy: del(['noteId']),
    getNewNoteTemplate: get<Note>({ controlSystemRoute: 'ControlSystems', newRoute: 'NewNoteTemplate' }),
  },
});

export const CompetitorUpgradeAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/CompetitorUpgrades/Dealer/:dealer_id/ControlSystem/:control_system_id/:action/:CompetitorUpgradeId',
  actions: {
    getCompUpgrade: get<CompetitorUpgrade>(),
    sendRebateInfo: post<CompetitorUpgrade, CompetitorUpgrade>({ dealer_id: '@dealer_id' }),
    changeRebateInfo: put<CompetitorUpgrade, CompetitorUpgrade>({
      dealer_id: '@dealer_id',
      control_system_id: '@control_system_id',
    }),
    deleteRebateInfo: del(undefined, { action: 'Upgrade' }),
  },
});

export const CompetitorUpgradeAuditAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/CompetitorUpgrades',
  actions: {
    getCompUpgrades: get<CompetitorUpgradeAudit[]>(undefined, { list: true }),
  },
});

export const ControlSystemImagesAPI = resource({
  base: 'imageApiUrl',
  path: '/api/v1/ControlSystems/:ControlSystemId/:route',
  actions: {
    getUrls: get<string[], 'ImageSize'>(undefined, { list: true }),
    create: post(),
    destroy: del<UntypedRecord, 'ControlSystemId', 'FileName'>(['ControlSystemId']),
  },
});

export const COMM_TYPES = ['cell', 'network', 'persistent', 'persistent_w_cell_backup'] as const;

export type CommType = (typeof COMM_TYPES)[number];

/** A door, by its place in the panel's programming. */
export interface DoorEntry {
  number: string | number;
  name: string;
  tipe?: string | number;
  door?: 'Y' | 'N';
  hy_number?: string | number;
  /** Offered for door control in the end-user app. */
  tracked: boolean;
  /** Options of the door module, never sent back. */
  device648?: object;
}

/** A zone that sensor-activity reports may use. */
export interface SensorZone {
  /** Null if the zone is not tracked. */
  id: number | null;
  number: string | number;
  name: string;
}

/** An output shown in the end-user app. */
export interface TrackedOutput {
  id?: number;
  number: string | number;
  name: string;
}

/** The SIM that the cloud links to a panel. */
export interface PanelSim {
  iccid?: string | null;
  meid?: string | null;
  msisdn?: string | null;
  imsi?: string | null;
  carrier?: string | null;
  activation_date?: string | null;
}

/** The panel or communicator of a control system, as the cloud keeps it. */
export interface PanelEntry {
  id: number | null;
  /** Programming type, account prefix and number: "ZQ580 1-12". */
  name: string | null;
  comm_type: CommType | '' | null;
  /** A phone number, or a network address. */
  comm_address: string | null;
  account_prefix: number | string | null;
  account_number: number | string | null;
  remote_key: string | null;
  serial_number: string | null;
  sim_identifier: string | null;
  /** "52" for Mexico; empty for the United States. */
  country_code: string | null;
  hardware_model: string | null;
  /** The edition of the model. */
  hardware_model_name: 'ZNLtouch' | null;
  hardware_family: string | null;
  /** Null until the panel has connected and reported its model. */
  arming_system: string | null;
  software_version: string | null;
  software_version_modifier: string | null;
  /** Month, day and year: "10-04-21". */
  software_date: string | null;
  /** Whether programming is sent to the panel, or stored in the cloud's copy only. */
  online: boolean;
  device_informations: DoorEntry[];
  sensor_activity_zones: SensorZone[];
  tracked_outputs: TrackedOutput[];
  sim?: PanelSim | null;
  connection_status: string | null;
  last_connected_at: string | null;
  last_disconnected_at: string | null;
  last_hold_at: string | null;
  last_alarm_at: string | null;
  /** The last command sent to the panel, and its result. */
  last_command: string | null;
  last_command_status: string | null;
  last_command_at: string | null;
  cell_modem_model: string | null;
  cell_modem_firmware: string | null;
}

/** What the end-user app offers on a system. */
export interface ServicesManager {
  id: number | null;
  arming_app_enabled: boolean;
  /** Nearly all other features need this one. */
  full_app_enabled: boolean;
  full_app_enabled_at: string | null;
  store_user_codes: boolean;
  competitor_upgrade_program: boolean;
  favorite_edit_enabled: boolean;
  zwave_node_edit_enabled: boolean;
  zwave_sensor_enabled: boolean;
  output_option_edit_enabled: boolean;
  user_code_edit_enabled: boolean;
  schedule_edit_enabled: boolean;
  door_edit_enabled: boolean;
  geofencing_enabled: boolean;
  thermostat_control_enabled: boolean;
  light_control_enabled: boolean;
  lock_control_enabled: boolean;
  traffic_count_enabled: boolean;
  sensor_activity_enabled: boolean;
  real_time_events_enabled: boolean;
  door_access_level: string | null;
  video_level: 'none' | 'premium';
  video_service_level: 'no_video' | 'standard' | 'standard_plus_four' | 'standard_plus_eight';
  video_verification_enabled: boolean;
  video_analytics: boolean;
  premium_video_enabled: boolean;
  basic_video_enabled: boolean;
  four_additional_video_channels_enabled: boolean;
  hikvision_doorbell_enabled: boolean;
  doorbell_total: number;
  ring_enabled: boolean;
  standard_hikvision_nvr_enabled: boolean;
  open_eye_enabled: boolean;
  eagle_eye_enabled: boolean;
  dw_spectrum_enabled: boolean;
}

/** One alarm system of a customer, with its one panel. */
export interface ControlSystem {
  id: number | null;
  customer_id: number;
  name: string | null;
  address_1: string | null;
  address_2: string | null;
  city: string | null;
  state: string | null;
  postal_code: string | null;
  country: string | null;
  /** The dealer's own reference number. */
  billing_information: string | null;
  installation_type: 'residential' | 'commercial' | null;
  installed_at: string | null;
  created_at: string | null;
  primary_installer_id: number | null;
  primary_installer_first_name: string | null;
  primary_installer_last_name: string | null;
  primary_installer_email_address: string | null;
  sales_person_id: number | null;
  sales_person_first_name: string | null;
  sales_person_last_name: string | null;
  sales_person_email_address: string | null;
  panels: PanelEntry[];
  services_manager: ServicesManager;
}

export interface ControlSystemAnswer {
  control_system: ControlSystem;
}

/** The panel in the body of a save. Its lists have other names there, and `_destroy` marks entries to be deleted. */
export interface PanelAttributes extends Partial<
  Omit<PanelEntry, 'device_informations' | 'sensor_activity_zones' | 'tracked_outputs'>
> {
  device_informations_attributes?: DoorEntry[];
  sensor_activity_zones_attributes?: (SensorZone & { _destroy?: boolean })[];
  tracked_outputs_attributes?: (TrackedOutput & { _destroy?: boolean })[];
}

export interface ControlSystemBody {
  control_system: Partial<Omit<ControlSystem, 'panels' | 'services_manager'>> & {
    panels_attributes?: PanelAttributes[];
    services_manager_attributes?: Partial<ServicesManager>;
  };
}

export const CustomerControlSystemsV2API = resource({
  base: 'apiUrl',
  path: '/v2/customers/:customer_id/control_systems/:control_system_id/:edit/:new',
  actions: {
    new: get<ControlSystemAnswer>({ new: 'new' }),
    create: post<ControlSystemAnswer, ControlSystemBody>({ customer_id: '@customer_id' }),
    edit: get<ControlSystemAnswer>({ edit: 'edit' }),
    update: put<ControlSystemAnswer, ControlSystemBody>({
      customer_id: '@customer_id',
      control_system_id: '@control_system_id',
    }),
    destroy: del(),
  },
});

export const ControlSystemsV2API = resource({
  base: 'apiUrl',
  path: '/v2/control_systems/:control_system_id/:vv',
  actions: {
    show: get<ControlSystemAnswer>(),
    video_verification_info: get<VideoVerification>({ vv: 'video_verification_info' }),
    destroy: del(),
  },
});
