/*
 * Turns a loaded system into titled sheets of rows, each a name with its value. `factsOf` chooses
 * the sheets by the panel's hardware model and calls one builder for each. The builders return all
 * their rows, some with a condition as third element, and `factsOf` drops those whose condition is
 * false. The user's rights and features are asked while the rows are built, so the result is a
 * snapshot that has to be built again after a change.
 */
import { isOldZQ, isProgrammedAsZQ, isVideoOnly } from '@/common/config/panel-models';
import { PROPS } from '@/common/config/props';
import { countryOf } from '@/common/config/regions';
import { date } from '@/common/filters/dates';
import {
  control_system_comm_type,
  control_system_country_code,
  control_system_hardware_model,
  versionOf,
} from '@/common/filters/systems';
import { characters, titlecase } from '@/common/filters/text';
import { sameId } from '@/common/lib/model';
import { PanelCapabilitiesService } from '@/common/programming/capabilities';
import { UserService } from '@/common/session/user-service';
import { ClientEventsService } from '@/common/connections/client-events';
import type { controlSystemModel, LoadedPanel } from '@/common/systems/control-system-model';

interface Numbered {
  readonly number: number | string;
  readonly name: string;
}
type Value = boolean | string | null | undefined | readonly Numbered[];
/**
 * A third element that is missing or undefined counts as shown, because `factsOf` fills in `true`
 * for it.
 */
type Row = readonly [name: string, value: Value, isShown?: boolean];

const CAMERAS: Readonly<Record<string, number>> = { standard: 8, standard_plus_four: 12, standard_plus_eight: 16 };
/**
 * A level that isn't in the table gives 0, so the row then reads "0" instead of being empty.
 */
const getExpandedVideoCount = (level: string): number => CAMERAS[level] ?? 0;

function personOf(system: controlSystemModel, role: 'primary_installer' | 'sales_person'): string | null | undefined {
  const [first, last] = [system[`${role}_first_name`], system[`${role}_last_name`]];
  // Both names are needed. A first name alone, such as "Sal", gives way to the e-mail address.
  return first && last ? `${first} ${last}` : system[`${role}_email_address`];
}

/**
 * The numbers may be texts. Converting them puts "9" before "10", which comparing texts would not.
 */
const byNumber = (one: Numbered, other: Numbered) => Number(one.number) - Number(other.number);

/**
 * A door has to be tracked, and either have `tipe` 1 or be marked with "Y". Sorting comes before
 * mapping, so the order follows the door's own number even where `hy_number` replaces it: door 17
 * listed as 501 is still sorted as 17.
 */
const doorsOf = ({ device_informations }: LoadedPanel): Numbered[] =>
  device_informations
    .filter(({ tracked, tipe, door }) => tracked && (sameId(tipe, 1) || door === 'Y'))
    .toSorted(byNumber)
    .map(({ number, hy_number, name }) => ({ number: hy_number || number, name }));

/** Until a SIM is activated, its own number stands in for its phone number. */
function phoneNumberOf({ comm_address, sim, sim_identifier }: LoadedPanel): string | null {
  // `sim_identifier` is used only if there is no SIM record at all. A record without an `iccid`
  // doesn't fall back to it.
  const { iccid, meid } = sim ?? { iccid: sim_identifier };
  // The address is tested first, so that a missing one is returned as it is and doesn't match a
  // missing `meid`.
  return comm_address && [iccid, meid].includes(comm_address) ? null : comm_address;
}

/**
 * Name and System Type have to stay the first two rows: `factsOf` cuts the list after them for a
 * system with video only.
 */
function systemRows(system: controlSystemModel, panel: LoadedPanel): Row[] {
  const { comm_type, online } = panel;
  const isCellular = comm_type === 'cell' || comm_type === 'persistent_w_cell_backup';
  // An offline panel shows the pre-program row as true. An online one shows it as false until its
  // initial connection has been established, and then the row disappears.
  const hasConnected = ClientEventsService.initialConnection.hasBeenEstablished(panel.id);
  return [
    ['Name', characters(system.name, 25)],
    ['System Type', control_system_hardware_model(panel.hardware_model, panel.hardware_model_name)],
    ['Software Version', versionOf(panel)],
    ['Pre-Program System', !online, !online || !hasConnected],
    ['Account', [panel.account_prefix, panel.account_number].filter(Boolean).join('-')],
    ['Connection Type', control_system_comm_type(comm_type)],
    ['SIM Number', panel.sim_identifier, isCellular],
    ['Phone Number', phoneNumberOf(panel), isCellular],
    ['Country Code', control_system_country_code(panel.country_code), isCellular],
    ['Network Address', panel.comm_address, comm_type === 'network'],
    ['Panel Serial Number', panel.serial_number],
    ['Reference #', system.billing_information],
    ['Remote Key', panel.remote_key, UserService.isSupervisorAccessible()],
  ];
}

/**
 * None of these rows has a condition, so an empty field still gets its row.
 */
const installationRows = (system: controlSystemModel): Row[] => [
  ['Service Address 1', system.address_1],
  ['Service Address 2', system.address_2],
  ['Service City', system.city],
  ['Service State/Province', system.state],
  ['Service Postal Code', system.postal_code],
  ['Service Country', countryOf(system.country)],
  ['Install Type', titlecase(system.installation_type)],
  ['Install Date', date(system.installed_at, 'shortDate')],
  ['Primary Installer', personOf(system, 'primary_installer')],
  ['Sales Person', personOf(system, 'sales_person')],
];

/**
 * A service flag can be the value of a row or its condition. Door Control shows the flag wherever
 * the panel supports it, while Doors is listed only if the same flag is on.
 */
function serviceRows({ services_manager: services }: controlSystemModel, panel: LoadedPanel): Row[] {
  const keepsCodes = UserService.hasFeature('store_user_codes') && !isOldZQ(panel.hardware_model);
  // The access level counts only together with real-time events. Without them the row keeps its
  // place on panels programmed as ZQ, but is empty.
  const reports = services.real_time_events_enabled ? titlecase(services.door_access_level) : '';
  return [
    ['Arming App', services.arming_app_enabled],
    ['Standard App', services.full_app_enabled],
    ['Allows Store User Codes', services.store_user_codes, keepsCodes],
    ['Allows Favorite Edit', services.favorite_edit_enabled],
    ['Allows Z-Wave Device Edit', services.zwave_node_edit_enabled],
    [
      'Allows Z-Wave Sensor Type',
      services.zwave_sensor_enabled,
      PROPS.FORERUN_DEALERS.includes(Number(UserService.dealer_id)),
    ],
    ['Allows Favorite Actions Edit', services.output_option_edit_enabled],
    ['Allows User Codes Management', services.user_code_edit_enabled],
    ['Allows Schedules Management', services.schedule_edit_enabled],
    ['Door Control', services.door_edit_enabled, PanelCapabilitiesService.supportsDoorControl(panel)],
    ['Doors', doorsOf(panel), services.door_edit_enabled],
    ['Geofencing', services.geofencing_enabled],
    ['Z-Wave Thermostats', services.thermostat_control_enabled],
    ['Z-Wave Lights', services.light_control_enabled],
    ['Z-Wave Doors', services.lock_control_enabled],
    ['Traffic Count', services.traffic_count_enabled],
    ['Advanced Reports', reports, isProgrammedAsZQ(panel.programming_type)],
    ['Sensor Activity', services.sensor_activity_enabled],
    // The cloud lists all zones that could report. Only the chosen ones have an id.
    ['Sensor Activity Zones', panel.sensor_activity_zones.filter(({ id }) => id !== null).toSorted(byNumber)],
    ['Visible Outputs', panel.tracked_outputs],
  ];
}

/** Whether the central station can see the video of an alarm. */
export const isVerified = ({ services_manager: services }: controlSystemModel): boolean =>
  UserService.hasFeature('video_verification') && services.video_verification_enabled && services.premium_video_enabled;

/**
 * `hasPanel` chooses the name of the verification row, and the NVR, OpenEye and Eagle Eye rows
 * appear only without a panel. The camera count is turned into text because `Value` allows no
 * plain number: `standard_plus_eight` becomes "16".
 */
function videoRows(system: controlSystemModel, hasPanel: boolean): Row[] {
  const { services_manager: services } = system;
  const cameras = getExpandedVideoCount(services.video_service_level);
  return [
    ['Video', services.premium_video_enabled],
    ['Number of Cameras', String(cameras), services.premium_video_enabled],
    [hasPanel ? VERIFICATION : 'Video Verification', true, isVerified(system)],
    ['Video Doorbell', services.hikvision_doorbell_enabled],
    ['Number of Doorbells', String(services.doorbell_total), services.hikvision_doorbell_enabled],
    ['Hikvision NVR', services.standard_hikvision_nvr_enabled, !hasPanel],
    ['OpenEye', services.open_eye_enabled, !hasPanel],
    ['Eagle Eye', services.eagle_eye_enabled, !hasPanel],
  ];
}
/** The row that has a button to copy its link. */
export const VERIFICATION = 'Central Station Video Verification';

/** Everything that is known of a system, grouped by subject. */
export function factsOf(system: controlSystemModel): { title: string; rows: Row[] }[] {
  // The system must come with its panel loaded, as each sheet reads from the panel or depends on
  // its model.
  const panel = system.panel!;
  const sheets = isVideoOnly(panel.hardware_model)
    ? { System: systemRows(system, panel).slice(0, 2), Video: videoRows(system, false) }
    : {
        System: systemRows(system, panel),
        Installation: installationRows(system),
        Services: serviceRows(system, panel),
        Video: videoRows(system, true),
      };
  // The keys of `sheets` become the titles, and `Object.entries` keeps the order in which they
  // were written, so moving a key above moves its sheet.
  return Object.entries(sheets).map(([title, rows]) => ({
    title,
    rows: rows.filter(([, , isShown = true]) => isShown),
  }));
}
