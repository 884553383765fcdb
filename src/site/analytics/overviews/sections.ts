import type { AccountCount, CellularCount, FeatureCount, ModelCount, SystemCount } from '@/common/api/analytics';
import {
  ACCESS_ROWS,
  ACCOUNT_ROWS,
  CELLULAR_ROWS,
  CUSTOMER_ROWS,
  FEATURE_ROWS,
  MODEL_ROWS,
  SYSTEM_ROWS,
} from '@/common/reports/business-analytics-tables';
import {
  mdiAccountGroupOutline,
  mdiDoor,
  mdiEarth,
  mdiRadioTower,
  mdiShieldHomeOutline,
  mdiShieldOutline,
} from '@quasar/extras/mdi-v7';

/** The texts of the chart that shows a row's figures over the year. A missing text is replaced as described at it. */
interface Year {
  /** The entry in the menu. Default: `label` of the row. */
  readonly menu?: string;
  /** The text of the menu's button after this row was chosen. Default: `menu`. */
  readonly caption?: string;
  /** The heading, without its ending "YTD". Default: `menu`. */
  readonly about?: string;
  readonly axis?: string;
  /** The name of a single month's value. Default: `about`. */
  readonly value?: string;
  /** The title of the axis with the months. Default: "Months". */
  readonly months?: string;
}
export interface Row extends Year {
  readonly field: string;
  readonly label: string;
  /** A percentage: has no total, and is left out of graphs with counts. */
  readonly isRate?: boolean;
  /** Only the current total is known, no monthly figures. */
  readonly isTotalOnly?: boolean;
}

export type Source = 'accounts' | 'cellular' | 'features' | 'systems';
export type Period = 'now' | 'last' | 'toDate' | 'total';

export interface Section {
  readonly title: string;
  readonly icon: string;
  readonly source: Source;
  /** The message if figures are missing. */
  readonly alert: string;
  readonly rowsAre: string;
  readonly rows: readonly Row[];
  /** Adds a row for each panel model that was ever installed. */
  readonly hasModels?: boolean;
  readonly periods: readonly Period[];
  readonly start: 'table' | 'graph';
  readonly horizontal?: boolean;
}

const ACCOUNT_YEARS = {
  customers: { caption: 'New Customers', value: 'New Customers' },
  systems: { axis: 'Systems YTD' },
  systems_with_apps: { menu: 'Systems w/ App', axis: 'Systems w/ App YTD' },
  systems_with_cell: { axis: 'Systems w/ Cell YTD' },
  cellular_devices: {
    menu: 'Cellular Devices',
    about: 'Cellular Devices (LTE)',
    axis: 'Cellular Devices (LTE) YTD',
    value: 'Cellular Devices',
  },
  cameras: { axis: 'Cameras YTD' },
  systems_deleted: { axis: 'Terminations YTD' },
} satisfies Record<AccountCount, Year>;

const CELLULAR_YEARS = {
  activations: { value: 'Activations', months: 'Month' },
  verizon_lte_activations: { about: 'Verizon Activations', axis: 'Activations', months: 'Month' },
  att_lte_activations: { about: 'AT&T Activations', axis: 'Activations', months: 'Month' },
} satisfies Record<CellularCount, Year>;

const FEATURE_YEARS = {
  arm_only_app: { about: 'Arm Only App Activations' },
  full_app: { about: 'Standard App Activations' },
  geofencing: { menu: 'Geofence', axis: 'Geofence Activations', value: 'Geofence Activations' },
  traffic_count: { about: 'Traffic Count Activations' },
  login_rate: { menu: 'Login Rate', axis: 'Login Rate %' },
  doorbell: { value: 'Doorbells' },
  openeye: { about: 'OpenEye Integrations' },
} satisfies Partial<Record<FeatureCount, Year>>;

const SYSTEM_YEARS = {
  total: { value: 'All Systems YTD' },
  total_w_app: { value: 'Systems w/ App YTD' },
  total_w_cell: { value: 'Systems w/ Cell YTD' },
} satisfies Record<Exclude<SystemCount, ModelCount>, Year>;

const ACCESS_YEARS = {
  advanced_reports: { value: 'Advanced Reports' },
  door_access: {
    menu: 'Doors with Advanced Reports',
    caption: 'Doors With Advanced Reports',
    about: 'Doors With Advanced Reports',
    axis: 'Doors with Advanced Reports YTD',
    value: 'Doors of Access',
  },
} satisfies Partial<Record<FeatureCount, Year>>;

const rowsOf = (labels: Readonly<Record<string, string>>, years: Readonly<Record<string, Year>> = {}): Row[] =>
  Object.entries(labels).map(([field, label]) => ({ field, label, isRate: field === 'login_rate', ...years[field] }));

export const MODELS: readonly Row[] = rowsOf(MODEL_ROWS).map((row) => ({
  ...row,
  about: `${row.label} Installations`,
}));

const MONTHS = ['now', 'last'] as const;
const ACCOUNTS: Section = {
  title: 'Account Overview',
  icon: mdiEarth,
  source: 'accounts',
  alert: 'error getting account overview data',
  rowsAre: '',
  rows: rowsOf(ACCOUNT_ROWS, ACCOUNT_YEARS),
  periods: ['now', 'toDate', 'total'],
  start: 'table',
};
const CELLULAR: Section = {
  title: 'Cellular (LTE)',
  icon: mdiRadioTower,
  source: 'cellular',
  alert: 'error getting cellular data',
  rowsAre: 'Service',
  rows: rowsOf(CELLULAR_ROWS, CELLULAR_YEARS),
  periods: MONTHS,
  start: 'graph',
  horizontal: true,
};
const FEATURES: Section = {
  title: 'Hearthview',
  icon: mdiShieldOutline,
  source: 'features',
  alert: 'error getting hearthview data',
  rowsAre: 'Enabled Features',
  rows: rowsOf(FEATURE_ROWS, FEATURE_YEARS),
  periods: [...MONTHS, 'total'],
  start: 'table',
};
const SYSTEMS: Section = {
  title: 'Systems',
  icon: mdiShieldHomeOutline,
  source: 'systems',
  alert: 'error getting systems data',
  rowsAre: 'Systems',
  rows: rowsOf(SYSTEM_ROWS, SYSTEM_YEARS),
  hasModels: true,
  periods: [...MONTHS, 'total'],
  start: 'graph',
};
const CUSTOMERS: Section = {
  title: 'Customers',
  icon: mdiAccountGroupOutline,
  source: 'accounts',
  alert: 'error getting customers data',
  rowsAre: '',
  rows: rowsOf(CUSTOMER_ROWS),
  periods: MONTHS,
  start: 'graph',
  horizontal: true,
};
const ACCESS: Section = {
  title: 'Access Control',
  icon: mdiDoor,
  source: 'features',
  alert: 'error getting hearthview data',
  rowsAre: 'Access Item',
  rows: [...rowsOf(ACCESS_ROWS, ACCESS_YEARS), { field: 'total_doors', label: 'Total Doors', isTotalOnly: true }],
  periods: [...MONTHS, 'total'],
  start: 'table',
  horizontal: true,
};

export const DEALER_SECTIONS = [ACCOUNTS, CELLULAR, FEATURES, SYSTEMS, CUSTOMERS, ACCESS];
/** The sections about all dealers together. */
export const MAKER_SECTIONS = [
  ...DEALER_SECTIONS.slice(0, -1),
  { ...ACCESS, rows: rowsOf({ advanced_reports: 'Advanced Reports', door_access: 'Doors of Access' }) },
];
