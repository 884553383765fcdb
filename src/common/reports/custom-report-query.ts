/*
 * Turns the settings of a custom report into an OData URL and the columns that show its rows. The
 * report type picks a plan, which supplies the list to query, the conditions and the columns, and
 * the conditions are then joined with "and" into one $filter. The small condition helpers return a
 * list with one text or none, so a filter left open adds nothing when it is spread. Field names
 * depend on the list: a model is hardware_model on a panel, panel_hardware_model on an event, and
 * a field within panels on a system. Nothing is sent from here and no state is kept.
 */
import { isBlank } from '@/common/lib/model';
import type { ReportColumn } from '@/common/api/custom-reports';
import { type Id, idText, quoted } from '@/common/api/odata';
import { PROPS } from '@/common/config/props';

/** The services of the end-user app for which a report can have columns, in this order. */
const APP_SERVICES = {
  lock_control: 'Z-Wave Doors',
  light_control: 'Z-Wave Lights',
  thermostat_control: 'Z-Wave Thermostats',
  traffic_count: 'Traffic Count',
  real_time_events: 'Advanced Reports',
  premium_video: 'Video',
  four_additional_video_channels: 'Expanded Video',
  sensor_activity: 'Sensor Activity',
  user_code_edit: 'User Codes Management',
  schedule_edit: 'Schedules Management',
  door_edit: 'Door Control',
  hikvision_doorbell: 'Video Doorbell',
};
/**
 * A key is also the start of a field name in services_managers: premium_video is queried as
 * premium_video_enabled. Saved reports hold these keys too, so renaming one affects both the query
 * and the stored choices.
 */
export type AppService = keyof typeof APP_SERVICES;

const SUBCATEGORY = 'Event::Subcategory';
/**
 * The keys are stored in the ConfigData of saved reports, while the filter uses subcategory_id.
 * Removing a key makes the query fail for a saved report that still has it set to true, as its id
 * is looked up here.
 */
export const TROUBLE_TYPES = {
  zone_trouble: {
    subcategory: `${SUBCATEGORY}::ZoneDeviceTrouble::Base`,
    subcategory_id: 23,
    display_name: 'Zone/Device Trouble',
  },
  zwave_battery: {
    subcategory: `${SUBCATEGORY}::LowBattery::Base`,
    subcategory_id: 30,
    display_name: 'Z-Wave Device Low Battery',
  },
  ac_power: {
    subcategory: `${SUBCATEGORY}::SystemMessage::ACPowerFailure`,
    subcategory_id: 31,
    display_name: 'AC Power Failure',
  },
  ac_power_restored: {
    subcategory: `${SUBCATEGORY}::SystemMessage::ACPowerRestored`,
    subcategory_id: 32,
    display_name: 'AC Power Restored',
  },
  system_low_battery: {
    subcategory: `${SUBCATEGORY}::SystemMessage::LowBattery`,
    subcategory_id: 34,
    display_name: 'Low Battery',
  },
  system_test: {
    subcategory: `${SUBCATEGORY}::SystemMessage::SystemTest`,
    subcategory_id: 36,
    display_name: 'System Test',
  },
  zone_inactivity: {
    subcategory: `${SUBCATEGORY}::SystemMessage::ZoneInactivity`,
    subcategory_id: 77,
    display_name: 'Zone Inactivity',
  },
};
export type TroubleKind = keyof typeof TROUBLE_TYPES;

export interface ServiceChoice {
  /** Whether the report has a column for it. */
  include: boolean;
  /** Only includes systems with this service on or off. Null includes all. */
  enabled: boolean | null;
  title: string;
}

/** The `ConfigData` of a custom report: its kind, filters and columns. "*" means any value. */
export interface ReportConfig {
  report_type?: 'new_systems' | 'hearthview_services' | 'troubles' | 'installs';
  /** "0" means since `start_date`. */
  days_ago?: string;
  start_date?: string | null;
  hardware_model?: string | null;
  /**
   * Not part of the filter. It keeps the edition apart where hardware_model is shared:
   * CustomReport stores a ZNLtouch as model ZNLP with this name.
   */
  hardware_model_name?: string | null;
  comm_type?: string | null;
  services?: Record<AppService, ServiceChoice>;
  troubles?: Record<TroubleKind, boolean>;
  install_type?: string | null;
  installer?: number | null;
  salesperson?: number | null;
  /**
   * Decides for installs both which date the period applies to and which date is shown.
   */
  use_install_date?: boolean | null;
  title?: string;
}

/**
 * An undefined record counts as empty, so a report without services or troubles still gets a
 * query. The cast restores the key type, which Object.entries widens to string.
 */
const entriesOf = <Key extends string, Value>(record: Partial<Record<Key, Value>> = {}) =>
  Object.entries(record) as [Key, Value][];
/**
 * Blank and "*" both leave a filter open. As a type guard, it also lets callers use the value
 * without another null check.
 */
const isChosen = <Value>(value: Value | null | undefined): value is Value => !isBlank(value) && value !== '*';

/**
 * The condition for the start of the period. A number of days is counted back from each run, and takes precedence over
 * a date.
 */
function since(field: string, { days_ago, start_date }: ReportConfig): string[] {
  // "0" needs its own test because it is a truthy text and would otherwise hide the start date.
  // "7" gives "created_at gt now(-7)".
  if (days_ago && days_ago !== '0') return [`${field} gt now(-${idText(days_ago)})`];
  // A date without a time is read as midnight UTC, so 2024-03-01 becomes 2024-03-01T00:00:00.000Z.
  // A text that is no date makes toISOString throw. With neither days nor a date, the period is
  // unlimited.
  return start_date ? [`${field} gt ${new Date(start_date).toISOString()}`] : [];
}
const equal = (field: string, value: string | null | undefined) =>
  isChosen(value) ? [`${field} eq ${quoted(value)}`] : [];
/**
 * For a list of systems, where model and connection belong to the panels. One matching panel is
 * enough to include the system.
 */
const panelWith = (field: string, value: string | null | undefined) =>
  isChosen(value) ? [`panels/any(p:p/${field} eq ${quoted(value)})`] : [];
/**
 * Ids are compared as numbers, without the quotes that text values get: 31003 gives
 * "primary_installer_id eq 31003".
 */
const person = (field: string, id: number | null | undefined) => (isChosen(id) ? [`${field} eq ${idText(id)}`] : []);

/**
 * For lists whose rows are panels, so the fields need no path.
 */
const panelConditions = (config: ReportConfig) => [
  ...since('created_at', config),
  ...equal('hardware_model', config.hardware_model),
  ...equal('comm_type', config.comm_type),
];

const hidden = (name: string, field: string): ReportColumn => ({ name, field, visible: false });
/** Columns with the address, hidden at first. The arguments are the paths to these fields in a row. */
const addressColumns = (customer: string, system: string): ReportColumn[] => [
  hidden('Email', `${customer}email`),
  hidden('Postal Code', `${system}postal_code`),
  hidden('Address', `${system}address_1`),
  hidden('Address 2', `${system}address_2`),
  hidden('City', `${system}city`),
  hidden('State', `${system}state`),
  hidden('Country', `${system}country`),
];
/**
 * Each argument is put directly before the field name, so it must bring its own separator:
 * "control_system.customer." reads a nested object, while "customer_" gives the flat customer_name
 * of an event.
 */
const systemColumns = (customer: string, system: string, panel: string): ReportColumn[] => [
  { name: 'Customer', field: `${customer}name` },
  { name: 'System Name', field: `${system}name` },
  { name: 'Prefix', field: `${panel}account_prefix` },
  { name: 'Account', field: `${panel}account_number` },
  { name: 'System Type', field: `${panel}hardware_model`, type: 'hardware_model' },
  { name: 'Serial', field: `${panel}serial_number` },
];
const panelColumns = (...more: ReportColumn[]): ReportColumn[] => [
  ...systemColumns('control_system.customer.', 'control_system.', ''),
  { name: 'Created', field: 'control_system.created_at', type: 'datetime_tz_12' },
  ...more,
  ...addressColumns('control_system.customer.', 'control_system.'),
];

/**
 * Event rows are flat, so a column of the troubles report must have its field named here. panel_id
 * has no column, but CustomReport.getData needs it to look up the edition of a panel.
 */
const EVENT_FIELDS =
  'panel_id,panel_hardware_model,panel_comm_type,panel_serial_number,panel_account_prefix,panel_account_number,' +
  'control_system_id,control_system_name,control_system_postal_code,control_system_address_1,' +
  'control_system_address_2,control_system_city,control_system_state,control_system_country,customer_name,' +
  'customer_email,event_id,event_message,subcategory,subcategory_display_name,event_event_at,event_history_message';

interface Plan {
  /** The list to query, with its expanded relations. */
  readonly list: string;
  /**
   * Joined with "and", so a condition that contains "or" must bring its own parentheses.
   */
  readonly conditions: readonly string[];
  readonly columns: ReportColumn[];
}

/**
 * The Record type demands a plan for each report type, so a new type without one doesn't compile.
 */
const PLANS: Readonly<Record<NonNullable<ReportConfig['report_type']>, (config: ReportConfig) => Plan>> = {
  new_systems: (config) => ({
    list:
      'hv.GetPanels()?$select=account_prefix,account_number,hardware_model,hardware_model_name,serial_number&$expand=control_system(' +
      '$select=name,postal_code,address_1,address_2,city,state,country,created_at,installed_at;' +
      '$expand=customer($select=name,email))',
    conditions: panelConditions(config),
    columns: panelColumns({
      name: 'Installed',
      field: 'control_system.installed_at',
      type: 'datetime_tz_12',
      visible: false,
    }),
  }),

  hearthview_services(config) {
    const included = entriesOf(config.services).filter(([, { include }]) => include);
    // Filters come only from services that have a column. With enabled null, a service gets its
    // column but no condition, so systems with and without it are listed.
    const wanted = included.filter(([, { enabled }]) => isChosen(enabled));
    const fields = included.map(([service]) => `${service}_enabled`).join();
    return {
      list: `hv.GetPanels()?$expand=control_system($expand=services_managers($select=${fields}),customer($select=name,email))`,
      conditions: [
        ...panelConditions(config),
        ...wanted.map(
          ([service, { enabled }]) => ` control_system/services_managers/any(sm:sm/${service}_enabled eq ${enabled})`,
        ),
      ],
      columns: [
        ...panelColumns(),
        ...included.map(([service, { title }]): ReportColumn => {
          // services_managers is a list even for a single system, so the column reads its first
          // entry. The field must also be in the $select above, which is why both are made from
          // the same included services.
          return { name: title, field: `control_system.services_managers[0].${service}_enabled`, type: 'boolean' };
        }),
      ],
    };
  },

  troubles(config) {
    const kinds = entriesOf(config.troubles).filter(([, isWanted]) => isWanted);
    // For zone_trouble and ac_power this gives ids 23 and 31 joined with "or". The parentheses
    // added below keep them together, since "and" binds tighter and the period would otherwise
    // limit only the first id. With no kind chosen the text is empty and the condition is left
    // out, so the whole Troubles group is listed.
    const chosen = kinds.map(([kind]) => ` subcategory_id eq ${TROUBLE_TYPES[kind].subcategory_id}`).join(' or ');
    return {
      list: `hv.GetReportEvents()?$select=${EVENT_FIELDS}`,
      conditions: [
        // `event_event_at` is the panel's local time, which can't be compared with a moment.
        ...since('event_created_at', config),
        ...equal('panel_hardware_model', config.hardware_model),
        ...equal('panel_comm_type', config.comm_type),
        "subcategory_group eq 'Troubles'",
        ...(chosen ? [`( ${chosen})`] : []),
      ],
      columns: [
        ...systemColumns('customer_', 'control_system_', 'panel_'),
        { name: 'Event', field: 'subcategory_display_name' },
        { name: 'Message', field: 'event_history_message' },
        { name: 'Event Time', field: 'event_event_at', type: 'datetime_raw_12' },
        ...addressColumns('customer_', 'control_system_'),
      ],
    };
  },

  installs(config) {
    const { install_type: type, use_install_date: isInstallDate } = config;
    // Used for the condition and the column alike, so the date shown is the one the period was
    // applied to.
    const dated = isInstallDate ? 'installed_at' : 'created_at';
    return {
      list: 'hv.GetControlSystems?&$expand=panels,customer($select=name,id,email)',
      conditions: [
        ...since(dated, config),
        ...panelWith('hardware_model', config.hardware_model),
        ...panelWith('comm_type', config.comm_type),
        ...(isChosen(type) ? [`installation_type eq Velsor.Models.Enums.installation_type${quoted(type)}`] : []),
        ...person('sales_person_id', config.salesperson),
        ...person('primary_installer_id', config.installer),
      ],
      columns: [
        { name: 'Installer', field: 'primary_installer_full_name' },
        hidden('Installer Email', 'primary_installer_email_address'),
        { name: 'Salesperson', field: 'sales_person_full_name' },
        hidden('Salesperson Email', 'sales_person_email_address'),
        { name: 'System Name', field: 'name' },
        { name: 'System type', field: 'panels[0].hardware_model', type: 'hardware_model' },
        { name: 'Connection type', field: 'panels[0].comm_type', type: 'comm_type' },
        { name: isInstallDate ? 'Install Date' : 'Created', field: dated, type: 'datetime_tz_12' },
        { name: 'Installation Type', field: 'installation_type', type: 'string_titlecase' },
        { name: 'Account Number', field: 'panels[0].account_number' },
        { name: 'Customer', field: 'customer.name' },
        hidden('Serial', 'panels[0].serial_number'),
        ...addressColumns('customer.', ''),
      ],
    };
  },
};

/** The query and the columns of a custom report. Undefined for an unknown type. */
export function reportQuery(config: ReportConfig, dealerId: Id, base: string = PROPS.reportsApiUrl) {
  // The second optional call matters at run time: the settings are parsed from stored JSON, so the
  // type may be one that has no plan.
  const plan = config.report_type && PLANS[config.report_type]?.(config);
  if (!plan) return undefined;
  // Starts with "&" because every list above already contains its "?".
  const filter = plan.conditions.length ? `&$filter=${plan.conditions.join(' and ')}` : '';
  // Encodes the finished URL once, so the plans and conditions must be written unencoded.
  const OdataQuery = encodeURI(`${base}/api/v1/dealers(${idText(dealerId)})/${plan.list}${filter}`);
  // The names match the fields of a saved report, as CustomReport spreads this result over the
  // record when saving.
  return { OdataQuery, HeaderMap: plan.columns };
}

/** The filters of a new report, which include everything. */
export const openFilters = () => ({
  hardware_model: '*',
  hardware_model_name: '*',
  comm_type: '*',
  services: Object.fromEntries(
    entriesOf(APP_SERVICES).map(([service, title]) => [service, { include: false, enabled: null, title }]),
  ) as Record<AppService, ServiceChoice>,
  troubles: Object.fromEntries(entriesOf(TROUBLE_TYPES).map(([kind]) => [kind, false])) as Record<TroubleKind, boolean>,
});
