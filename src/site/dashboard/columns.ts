/*
 * Defines the columns of the dashboard's table, the list from which users choose, and the columns
 * of the exported file. In a table column `value` gives the value itself, while `text` and `cell`
 * give what is written, so a date can stay a `Date` beside its formatted text. Each key in
 * `CHOICES` must also occur in `COLUMNS`, as the dashboard hides columns by these keys. The search
 * uses the texts of `COLUMNS` too, so changing a `text` also changes what can be found.
 */
import type { MapRow } from '@/common/api/report-rows';
import { isVideoOnly } from '@/common/config/panel-models';
import { date } from '@/common/filters/dates';
import { control_system_comm_type, control_system_hardware_model, versionIn } from '@/common/filters/systems';
import { characters } from '@/common/filters/text';
import { UserService } from '@/common/session/user-service';
import type { Column } from '@/common/widgets/table/columns';
import ConvertBool from '@/common/widgets/display/convert-bool.vue';
import { h } from 'vue';
import { navToCustomerSummary } from '../tables/table-cells';

/**
 * A missing part becomes empty but the dash stays: prefix 1 and number 6258 give "1-6258", and a
 * row with neither gives "-".
 */
const accountOf = (row: MapRow) => `${row.panel_account_prefix ?? ''}-${row.panel_account_number ?? ''}`;
const modelOf = (row: MapRow) => control_system_hardware_model(row.hardware_model, row.hardware_model_name) ?? '';
/**
 * The full app wins if both flags are set. The caller passes the wording for arming only, as the
 * table writes "Arm Only" and the file "Arm".
 */
const appOf = (row: MapRow, armOnly: string) =>
  row.services_manager_full_app_enabled ? 'Standard' : row.services_manager_arming_app_enabled ? armOnly : '-';

/**
 * Without the check, null would become a day in 1970, as `new Date(null)` is time zero.
 */
const moment = (value: string | null) => (value ? new Date(value) : null);
/** Firmware dates are written as MM-DD-YY. */
function firmwareDay(value: string | null): Date | null {
  // If the text doesn't match, the empty array leaves all three parts undefined. "03-15-21" gives
  // "03", "15" and "21".
  const [, month, day, year] = /^(\d\d)-(\d\d)-(\d\d)$/.exec(value ?? '') ?? [];
  // `Date` counts months from 0, so "03-15-21" becomes `new Date(2021, 2, 15)`, which is 15 March
  // in local time. Every two-digit year is taken as 2000 to 2099.
  return year ? new Date(2000 + Number(year), Number(month) - 1, Number(day)) : null;
}

const toSystem: Column<MapRow>['link'] = {
  to: 'app.control_system',
  // Gives parameters only if both ids are there, and as strings, since they become parts of a
  // path.
  params: ({ customer_id, control_system_id }) =>
    customer_id && control_system_id
      ? { customer_id: String(customer_id), control_system_id: String(control_system_id) }
      : undefined,
  // A function, so that the right is looked up when it is needed and not once when this module
  // loads.
  right: () => UserService.canViewSystems(),
};

/** The value of a field, unchanged. */
const plain = (field: keyof MapRow): Pick<Column<MapRow>, 'value'> => ({ value: (row) => row[field] });

/** All columns. The user's choice of columns is stored by these keys. */
export const COLUMNS: readonly Column<MapRow>[] = [
  { key: 'acct_num', label: 'Account', ...plain('panel_account_number'), text: accountOf, link: toSystem },
  {
    key: 'customer',
    label: 'Customer',
    ...navToCustomerSummary('dealer_id', 'customer_id', 'customer_name'),
  },
  {
    key: 'created_at',
    label: 'Created At',
    value: (row) => moment(row.control_system_created_at),
    text: (row) => date(row.control_system_created_at),
    // The hover text has the date and, on a second line, the time. The cell itself shows the date
    // alone.
    cell: ({ control_system_created_at: at }) =>
      h('span', { title: `${date(at)}\n${date(at, 'h:mm:ss a')}` }, date(at)),
  },
  {
    key: 'no_addrs_data',
    label: 'Has Address',
    ...plain('latitude'),
    // One coordinate other than 0 is enough for "Yes", whereas the map takes only rows that have
    // both.
    text: ({ latitude, longitude }) => (latitude || longitude ? 'Yes' : ''),
    cell: ({ latitude, longitude }) => h(ConvertBool, { value: Boolean(latitude || longitude), type: 'check' }),
  },
  { key: 'sys_name', label: 'System', ...plain('control_system_name'), link: toSystem },
  { key: 'sys_type', label: 'Type', ...plain('hardware_model'), text: modelOf },
  {
    key: 'sys_ver',
    label: 'Version',
    value: versionIn,
    text(row) {
      const version = versionIn(row);
      // Only null leaves the text empty, so a version of 0 would still be written. The modifier
      // goes with the number and is left out when there is no version.
      return version === null ? '' : characters(String(version), 3) + (row.panel_software_version_modifier ?? '');
    },
  },
  {
    key: 'sof_date',
    label: 'Software Date',
    value: (row) => firmwareDay(row.panel_software_date),
    // A date in another form than MM-DD-YY makes `firmwareDay` return null, and then the raw text
    // is passed to `date` instead.
    text: (row) => date(firmwareDay(row.panel_software_date) ?? row.panel_software_date),
    cell: ({ panel_software_date: day }) => h('span', { title: day ?? undefined }, date(firmwareDay(day) ?? day)),
  },
  {
    key: 'con_type',
    label: 'Connection',
    ...plain('comm_type'),
    // Blank for video-only hardware, although `value` still gives the raw `comm_type` of such a
    // row.
    text: (row) => (isVideoOnly(row.hardware_model) ? '' : control_system_comm_type(row.comm_type)),
  },
  { key: 'carrier', label: 'Carrier', ...plain('carrier') },
  {
    key: 'app',
    label: 'App',
    // No single field holds this, so the value is the wording itself, worked out from two flags:
    // "Standard", "Arm Only" or "-".
    value: (row) => appOf(row, 'Arm Only'),
    head: () => h('span', 'App'),
  },
  {
    key: 'net_add',
    label: 'Network/Phone',
    ...plain('panel_comm_address'),
    text: (row) => (isVideoOnly(row.hardware_model) ? '' : (row.panel_comm_address ?? '')),
  },
  {
    key: 'last_con',
    label: 'Last Connection',
    value: (row) => moment(row.panel_last_connected_at),
    text: (row) => date(row.panel_last_connected_at, 'short'),
  },
  { key: 'arm_type', label: 'Arming Type', ...plain('panel_arming_system') },
  { key: 'ser_num', label: 'Serial Number', ...plain('panel_serial_number') },
  { key: 'cell_num', label: 'MEID/SIM', ...plain('sim_identifier') },
  { key: 'cust_acc', label: 'CustomerAccount', ...plain('customer_dealer_account') },
];

/** Users who may not view systems don't see their names either. */
export const isOffered = (key: string): boolean => key !== 'sys_name' || UserService.canViewSystems();

/** The columns that users can choose. The customer is always shown. */
export const CHOICES: readonly { value: string; label: string }[] = [
  { value: 'acct_num', label: 'Account' },
  { value: 'created_at', label: 'Created At' },
  { value: 'no_addrs_data', label: 'Has Address' },
  { value: 'sys_name', label: 'System' },
  { value: 'sys_type', label: 'System Type' },
  { value: 'sys_ver', label: 'System Version' },
  { value: 'sof_date', label: 'Software Date' },
  { value: 'con_type', label: 'Connection Type' },
  { value: 'carrier', label: 'Carrier' },
  { value: 'app', label: 'App' },
  { value: 'net_add', label: 'Network/Phone' },
  { value: 'last_con', label: 'Last Connection' },
  { value: 'arm_type', label: 'Arming Type' },
  { value: 'ser_num', label: 'Serial Number' },
  { value: 'cust_acc', label: 'Customer Acct' },
];

/**
 * The label serves as the key too. These keys have nothing to do with those under which the user's
 * choice of columns is stored.
 */
const inFile = (label: string, value: Column<MapRow>['value']): Column<MapRow> => ({ key: label, label, value });

/** The columns of the exported file, whatever the table shows. */
export const FILE_COLUMNS: readonly Column<MapRow>[] = [
  inFile('Account', accountOf),
  inFile('Customer', (row) => row.customer_name),
  inFile('System Name', (row) => row.control_system_name),
  inFile('System Type', modelOf),
  inFile('System Version', versionIn),
  inFile('Software Date', (row) => row.panel_software_date),
  inFile('App', (row) => appOf(row, 'Arm')),
  inFile('Network/Phone', (row) => row.panel_comm_address),
  inFile('Last Connection', (row) => date(row.panel_last_connected_at, 'short')),
  inFile('Arming Type', (row) => row.panel_arming_system),
  inFile('Serial Number', (row) => row.panel_serial_number),
  inFile('Connection Type', (row) => row.comm_type),
  inFile('Carrier', (row) => row.carrier),
];
