/*
 * Turns the figures and records of the dashboard into what is read on screen and on paper. The
 * maps give each count or period its label, keyed by the field name in the data, and their order
 * is the order shown. The functions format levels, products, sales and the maker's data as text.
 * Nothing here reads from the cloud or keeps state, and even the current year is passed in.
 */
import { isMissing } from '@/common/lib/model';
import type {
  AccountCount,
  CellularCount,
  DealerInformation,
  DealerLevel,
  FeatureCount,
  ModelCount,
  PurchasedProduct,
  SalesOverview,
  SystemCount,
  WirelessCount,
  WirelessPeriod,
} from '@/common/api/analytics';
import { dayText } from '@/common/filters/dates';
import { addSpaceAfterComma } from '@/common/filters/text';
import { showDollars } from '@/common/lib/money';

// Labels and texts for the dealer's dashboard and its printed report.

/** The label of each figure, in the order of the rows. */
export const ACCOUNT_ROWS = {
  customers: 'Customers',
  systems: 'Systems',
  systems_with_apps: 'Systems w/ Apps',
  systems_with_cell: 'Systems w/ Cell',
  cellular_devices: 'Cellular Devices (LTE)',
  cameras: 'Cameras',
  systems_deleted: 'Terminations',
} satisfies Record<AccountCount, string>;

/**
 * The same `customers` count as in the account rows, under another label. `Partial` allows the
 * other counts to be left out.
 */
export const CUSTOMER_ROWS = { customers: 'New Customers' } satisfies Partial<Record<AccountCount, string>>;

/**
 * `satisfies` with a full `Record` makes the compiler demand a label for every count, while the
 * map keeps its exact keys.
 */
export const CELLULAR_ROWS = {
  activations: 'Total Activations',
  verizon_lte_activations: 'Verizon',
  att_lte_activations: 'AT&T',
} satisfies Record<CellularCount, string>;

/**
 * These two features have a table of their own. The type of `FEATURE_ROWS` leaves out exactly
 * these keys, so a feature moved from one map must be added to the other.
 */
export const ACCESS_ROWS = {
  advanced_reports: 'Advanced Reports Systems',
  door_access: 'Doors With Advanced Reports',
} satisfies Partial<Record<FeatureCount, string>>;

/**
 * All are counts except `login_rate`, which is a percentage, as its label says.
 */
export const FEATURE_ROWS = {
  arm_only_app: 'Arm Only App',
  full_app: 'Standard App',
  cameras: 'Cameras',
  zwave_lights: 'Z-Wave Lights',
  zwave_locks: 'Z-Wave Locks',
  zwave_therms: 'Z-Wave Thermostats',
  geofencing: 'Geofencing',
  traffic_count: 'Traffic Count',
  login_rate: 'Login Rate (%)',
  doorbell: 'Video Doorbells',
  nvr: 'Hikvision NVRs',
  openeye: 'OpenEye',
  video_ver: 'Video Verification',
} satisfies Record<Exclude<FeatureCount, keyof typeof ACCESS_ROWS>, string>;

/** Only models that the dealer has ever installed are shown. */
export const MODEL_ROWS = {
  znl_touch: 'ZNLtouch',
  znl_plus: 'ZNLplus',
  zn_20: 'ZN20',
  zn_40: 'ZN40',
  zq_180: 'ZQ180',
  zq_580: 'ZQ580',
  skyvane: 'Skyvane',
  netvane: 'Netvane',
  twinvane: 'Twinvane',
} satisfies Record<ModelCount, string>;

/**
 * The counts that are not tied to a model. Together with `MODEL_ROWS` this covers every
 * `SystemCount`, and the compiler reports one that is in neither.
 */
export const SYSTEM_ROWS = {
  total: 'All Systems',
  total_w_app: 'Systems w/ App',
  total_w_cell: 'Systems w/ Cell',
} satisfies Record<Exclude<SystemCount, ModelCount>, string>;

export const WIRELESS_ROWS = {
  Activations: 'Activations',
  VaneSeries: 'Vane Series',
  HvStandardApps: 'HV App (Full)',
  HvArmOnlyApps: 'HV App (Arm Only)',
  VideoDoorbell: 'Video Doorbell',
  HvAccess: 'HV Access',
  VideoVerification: 'Video Verification',
} satisfies Record<WirelessCount, string>;

/**
 * The periods overlap: three months and six months are sums or averages over longer spans, so the
 * columns can't be added up.
 */
export const WIRELESS_COLUMNS = {
  ThisMonth: 'This Month',
  LastMonth: 'Last Month',
  LastThreeMonths: '3 Months',
  LastSixMonths: '6 Months',
  LastSixMonthsAverage: '6 Month Avg',
} satisfies Record<WirelessPeriod, string>;

/**
 * For the limits of levels, which are shown without cents: 25000 becomes "$25,000". `levelRanges`
 * makes "$25,000 - $50,000" of two limits, and "$50,000+" for the last level. It goes by place in
 * the list, so the levels must come in ascending order.
 */
const whole = new Intl.NumberFormat('en-US', { style: 'currency', currency: 'USD', maximumFractionDigits: 0 });

/**
 * The code 'O' is the letter, not a zero, and has a name of its own. Any other code gets a "D" in
 * front: '1' becomes "D1".
 */
export const levelName = (code: string): string => (code === 'O' ? 'Pinnacor' : `D${code}`);

/** The range of sales for each level. The highest level has no upper limit, even if the cloud sends one. */
export const levelRanges = (levels: readonly DealerLevel[]): string[] =>
  levels.map(({ LowerLimit, UpperLimit }, place) =>
    place === levels.length - 1
      ? `${whole.format(LowerLimit)}+`
      : `${whole.format(LowerLimit)} - ${whole.format(UpperLimit ?? 0)}`,
  );

/**
 * Expands to the three description fields. `productText` joins them in that order and skips a
 * missing one, so no double space is left in its place.
 */
type Description = Pick<PurchasedProduct, `${'Primary' | 'Secondary' | 'Tertiary'}PartDescription`>;
/** The full description of a product in one line. */
export const productText = (product: Partial<Description>): string =>
  [product.PrimaryPartDescription, product.SecondaryPartDescription, product.TertiaryPartDescription]
    .flatMap((text) => addSpaceAfterComma(text)?.toUpperCase() ?? [])
    .join(' ');

/**
 * Labels are not unique: "Subject Trained" and "Trainer" each occur twice in `informationLines`,
 * and belong to the training named above them. So the order matters, and a label can't serve as a
 * key.
 */
type Line = readonly [label: string, value: string];

/** The dealer's sales, as lines of label and value. */
export function salesLines(sales: SalesOverview, thisYear: number): Line[] {
  // Null and 0 both give a plain "0" without a dollar sign. The sales of the month do not go
  // through this and are always written as dollars.
  const money = (amount: number | null) => (amount ? showDollars(amount) : '0');
  // A missing count becomes 0, and thousands are separated: 1234 gives "1,234".
  const count = (number: number) => (number || 0).toLocaleString('en-US');
  // A missing amount leaves the line empty and not "0", which would read as if nothing were
  // lacking for the next level.
  const { NextDealerLevelAmount: next } = sales;
  return [
    ['Next Dealer Level Amount', isMissing(next) ? '' : showDollars(next)],
    ['Sales 3 Month Avg', money(sales.Sales3MonthAverage)],
    ['Sales 6 Month Avg', money(sales.Sales6MonthAverage)],
    ['Sales 12 Month Avg', money(sales.Sales12MonthAverage)],
    ['MTD Sales', showDollars(sales.SalesMonthToDate || 0)],
    [`YTD Sales (${thisYear})`, money(sales.SalesYearToDate)],
    [`Last YTD Sales (${thisYear - 1})`, money(sales.SalesLastYear)],
    [`Previous YTD Sales (${thisYear - 2})`, money(sales.SalesPreviousYear)],
    [`YTD Orders Shipped (${thisYear})`, count(sales.OrdersShippedYtd)],
    [`YTD RAN Units (${thisYear})`, count(sales.RanUnitsYtd)],
  ];
}

/** The maker's data about the dealer, as lines of label and value. */
export function informationLines(dealer: DealerInformation): Line[] {
  // `??` replaces only null and undefined, so a count of 0 is still shown as "0".
  const text = (value: string | number | null) => String(value ?? '');
  return [
    ['Dealer Since', dayText(dealer.DealerSince) || 'N/A'],
    ['Current Dealer Level', levelName(dealer.DealerLevel)],
    ['Average Days to Pay', text(dealer.AverageDaysToPayInvoices)],
    ['Tech Support Calls Previous Month', text(dealer.TechSupportCallsLast30Days)],
    ['Tech Support Calls 3 Month Avg', text(dealer.TechSupportCalls3MonthAvg)],
    ['Topic Most Called About', text(dealer.TechSupportMostCalledAbout)],
    ['Last Instructor Training Technical', dayText(dealer.LastInstructorLedTrainingDate) || 'N/A'],
    ['Subject Trained', text(dealer.LastInstructorLedTrainingTitle)],
    ['Trainer', text(dealer.LastInstructorLedTrainingInstructor)],
    ['Last Instructor Training Sales', dayText(dealer.LastInstructorLedSalesTrainingDate)],
    ['Subject Trained', text(dealer.LastInstructorLedSalesTrainingTitle)],
    ['Trainer', text(dealer.LastInstructorLedSalesTrainingInstructor)],
  ];
}
