/*
 * Counts customers, systems, apps, modems and features per month, year and in total, for one
 * dealer or for all together. Records are first sorted into a list of months, newest first, and
 * figures from before the start are mixed in where no records exist. Months can be merged into
 * longer periods, and a table of small functions then says what each system adds to each count.
 * The wireless statistics use the same months and the same adding, but with their own table and
 * their own spans. Nothing is stored, so each call counts again from the world's records.
 */
import type {
  AccountCount,
  CellularCount,
  FeatureCount,
  Figures,
  SystemCount,
  WirelessCount,
  WirelessStatistics,
} from '@/common/api/analytics';
import { isCommunicator, isZNLTouch, type PanelModel } from '@/common/config/panel-models';
import type { World } from '../../core/world';
import { isPanelMade } from '../../panels/panels';
import { beginnings } from '../dealers/dealers';
import { programmed } from '../panels/programming';
import { type Customer, customers } from '../people/customers';
import { carrierOf } from '../sims/sim-numbers';
import { isNotLte } from '../sims/sims';
import { systemsOfDealer } from '../systems/dealer-systems';
import { isCellular, type System, systems } from '../systems/systems';
import { terminations } from '../systems/terminations';
import { videoDevices } from '../video/video';
import { monthOf, nameMonth, rounded, sum } from './months';

/** The figures from before the start, for which there are no records. */
const HISTORY = {
  months: 36,
  /** How many systems a dealer lost each month. */
  terminations: new Map([[741, 2]]),
  /** The month without figures, counted back from the start. */
  gaps: new Map([[381, 2]]),
  /** The share of app users who signed in, by the months since then. */
  loginRate: (ago: number) => (ago < 1 ? 42.3 : 41 - (ago - 1) / 2),
};
/** Branches without business, which the service doesn't know. */
const isUnknown = (dealerId = 0) => dealerId >= 802 && dealerId <= 829;

/** What was added and lost in a period. */
interface Period {
  readonly customers: readonly Customer[];
  readonly systems: readonly System[];
  /**
   * A number and not a list, because some of the lost systems come from HISTORY and have no
   * record.
   */
  readonly terminations: number;
  readonly loginRate: number;
}
type Month = Period & { readonly at: number };

/** How much a system adds to each count. */
type Adds<Count extends string> = Readonly<Record<Count, (system: System, world: World) => number | boolean>>;

/**
 * Number turns true into 1 and false into 0, so a table can mix flags with amounts. An empty list
 * still gives every name, each with 0.
 */
const addUp = <Count extends string>(world: World, list: readonly System[], adds: Adds<Count>) =>
  Object.fromEntries(
    Object.entries<Adds<Count>[Count]>(adds).map(([name, add]) => [
      name,
      sum(list.map((system) => Number(add(system, world)))),
    ]),
  ) as Record<Count, number>;

const hasFullApp = ({ services_manager }: System) => services_manager.full_app_enabled;
/**
 * A system with both flags counts only as a full app. The two groups therefore never overlap, and
 * together they make up hasApp.
 */
const hasArmingApp = ({ services_manager: { full_app_enabled, arming_app_enabled } }: System) =>
  arming_app_enabled && !full_app_enabled;
const hasApp = (system: System) => hasFullApp(system) || hasArmingApp(system);
const hasCell = ({ panels }: System) => panels.some(isCellular);
const hasLte = (system: System) => hasCell(system) && !isNotLte(system);
/**
 * The order matters: hasLte is false for a system without panels, so panels[0] is read only where
 * there is one.
 */
const isIn = (carrier: string) => (system: System) => hasLte(system) && carrierOf(system.panels[0].sim) === carrier;

/** Systems up to this id always count. The panels of the many others are counted only if they were created already. */
const SHOWN = 6000;
/**
 * The id is compared first, so isPanelMade is asked only for ids above 6000. If it says no, the
 * system adds 0 doors and its programming is not read.
 */
const doorsOf = ({ id }: System, world: World) =>
  id <= SHOWN || isPanelMade(world, id)
    ? programmed(world, id, 'device_informations').filter(({ tipe }) => tipe === '1').length
    : 0;
const camerasOf = ({ id }: System, world: World) =>
  world.of(videoDevices).filter(({ control_system_id }) => control_system_id === id).length;

/**
 * Only the first panel decides the model. A system without panels gives undefined, which matches
 * no model.
 */
const isModel =
  (...models: PanelModel[]) =>
  ({ panels: [panel] }: System) =>
    models.includes(panel?.hardware_model as PanelModel);
const isTouch = ({ panels: [panel] }: System) => isZNLTouch(panel?.hardware_model_name);

/**
 * The two excluded counts don't come from systems. COUNT adds them from the period itself.
 */
const OF_ACCOUNT: Adds<Exclude<AccountCount, 'customers' | 'systems_deleted'>> = {
  systems: () => 1,
  systems_with_apps: hasApp,
  systems_with_cell: hasCell,
  cellular_devices: hasLte,
  cameras: camerasOf,
};
const OF_CELLULAR: Adds<CellularCount> = {
  activations: hasLte,
  verizon_lte_activations: isIn('Verizon'),
  att_lte_activations: isIn('AT&T'),
};
const OF_FEATURES: Adds<Exclude<FeatureCount, 'login_rate'>> = {
  arm_only_app: hasArmingApp,
  full_app: hasFullApp,
  // Adds 1 for a system with video, however many cameras it has. The accounts count the devices
  // themselves, so the two numbers can differ.
  cameras: ({ services_manager }) => services_manager.video_service_level !== 'no_video',
  zwave_lights: ({ services_manager }) => services_manager.light_control_enabled,
  zwave_locks: ({ services_manager }) => services_manager.lock_control_enabled,
  zwave_therms: ({ services_manager }) => services_manager.thermostat_control_enabled,
  geofencing: ({ services_manager }) => services_manager.geofencing_enabled,
  traffic_count: ({ services_manager }) => services_manager.traffic_count_enabled,
  // This is an amount and not a flag, so the sum can be higher than the number of systems.
  doorbell: ({ services_manager }) => services_manager.doorbell_total,
  nvr: ({ services_manager }) => services_manager.standard_hikvision_nvr_enabled,
  openeye: ({ services_manager }) => services_manager.open_eye_enabled,
  video_ver: ({ services_manager }) => services_manager.video_verification_enabled,
  advanced_reports: ({ services_manager }) => services_manager.real_time_events_enabled,
  door_access: (system, world) => (system.services_manager.real_time_events_enabled ? doorsOf(system, world) : 0),
};
/** Some models are not counted separately. */
const OF_SYSTEMS: Adds<SystemCount> = {
  total: () => 1,
  total_w_app: hasApp,
  total_w_cell: hasCell,
  // The two touch lines split the ZNLP panels: each falls into exactly one of them, depending on
  // its model name.
  znl_touch: (system) => isModel('ZNLP')(system) && isTouch(system),
  znl_plus: (system) => isModel('ZNLP')(system) && !isTouch(system),
  zn_20: isModel('ZN20'),
  zn_40: isModel('ZN40'),
  zq_180: isModel('ZQ180'),
  zq_580: isModel('ZQ580'),
  skyvane: isModel('SkyvaneV', 'MicroSkyvane'),
  netvane: isModel('NetvaneV', 'NetvaneQ'),
  twinvane: isModel('Twinvane'),
};
const OF_WIRELESS: Adds<WirelessCount> = {
  Activations: hasLte,
  VaneSeries: ({ panels: [panel] }) => isCommunicator(panel?.hardware_model),
  HvStandardApps: hasFullApp,
  HvArmOnlyApps: hasArmingApp,
  VideoDoorbell: OF_FEATURES.doorbell,
  HvAccess: ({ services_manager }) => services_manager.door_edit_enabled,
  VideoVerification: OF_FEATURES.video_ver,
};

/**
 * Links each kind to the names of its counts. A new kind also needs an entry in COUNT, or the
 * types no longer match.
 */
interface Counts {
  accounts: AccountCount;
  cellular: CellularCount;
  features: FeatureCount;
  systems: SystemCount;
}
export type Kind = keyof Counts;

const COUNT: { readonly [K in Kind]: (world: World, period: Period) => Record<Counts[K], number> } = {
  accounts: (world, period) => ({
    customers: period.customers.length,
    ...addUp(world, period.systems, OF_ACCOUNT),
    systems_deleted: period.terminations,
  }),
  cellular: (world, period) => addUp(world, period.systems, OF_CELLULAR),
  // Only a single month has a rate. The total and the years come from together, which sets it to
  // 0, since rates can't be added up.
  features: (world, period) => ({ ...addUp(world, period.systems, OF_FEATURES), login_rate: period.loginRate }),
  systems: (world, period) => addUp(world, period.systems, OF_SYSTEMS),
};

/**
 * Groups by UTC month. A month without rows has no entry, so readers must supply their own empty
 * list.
 */
function byMonth<Row extends { created_at: string }>(rows: Iterable<Row>): Map<number, Row[]> {
  const months = new Map<number, Row[]>();
  for (const row of rows) {
    const month = monthOf(row.created_at);
    const list = months.get(month);
    if (list) list.push(row);
    else months.set(month, [row]);
  }
  return months;
}

/** The months of one dealer or of all together, beginning with the current one. */
function monthsOf(world: World, dealerId?: number): Month[] {
  const isMeant = (id: number) => dealerId === undefined || id === dealerId;
  const own = world.of(customers).filter(({ dealer_id }) => isMeant(dealer_id));
  const ids = new Set(own.map(({ id }) => id));
  const came = byMonth(own);
  // Systems are matched to the dealer through their customers, but count in the month of their own
  // creation, not in the customer's.
  const installed = byMonth(world.of(systems).filter(({ customer_id }) => ids.has(customer_id)));
  const lost = byMonth(world.of(terminations).filter(({ dealer_id }) => isMeant(dealer_id)));
  // Gives 2 for dealer 741 and for all together, otherwise 0. It is added to every month up to and
  // including that of the start.
  const lostBefore = sum([...HISTORY.terminations].map(([id, count]) => (isMeant(id) ? count : 0)));

  const [now, start] = [monthOf(world.clock.now()), monthOf(world.start)];
  const beginning = world.of(beginnings).get(dealerId ?? 0);
  // A recorded beginning fixes the first month. Otherwise the list covers 36 months with the
  // current one, or more if a customer or system is older. Spreading the keys of an empty map adds
  // nothing to the comparison.
  const first = beginning
    ? monthOf(beginning)
    : Math.min(now - HISTORY.months + 1, ...came.keys(), ...installed.keys());
  return Array.from({ length: now - first + 1 }, (_, ago) => {
    const at = now - ago;
    return {
      at,
      customers: came.get(at) ?? [],
      systems: installed.get(at) ?? [],
      terminations: (lost.get(at)?.length ?? 0) + (at <= start ? lostBefore : 0),
      loginRate: own.length ? HISTORY.loginRate(start - at) : 0,
    };
  });
}

const together = (months: readonly Month[]): Period => ({
  customers: months.flatMap((month) => month.customers),
  systems: months.flatMap((month) => month.systems),
  terminations: sum(months.map((month) => month.terminations)),
  loginRate: 0,
});

/**
 * One kind of figures of one dealer or of all together: in total, for each year and for each month. If there never was
 * a customer, there is only the total.
 */
export function figuresOf<K extends Kind>(world: World, kind: K, dealerId?: number): Figures<Counts[K]>[] {
  const months = monthsOf(world, dealerId);
  const allTime = together(months);
  const isEmpty = !allTime.customers.length && !allTime.terminations;
  if (isEmpty && isUnknown(dealerId)) return [];

  // Without a gap this is -Infinity, which equals no month. For dealer 381 the row of the second
  // month before the start is left out, though its year and the total still include that month.
  const lostRecord = monthOf(world.start) - (HISTORY.gaps.get(dealerId ?? 0) ?? Infinity);
  const years = [...new Set(months.map(({ at }) => nameMonth(at).year))];
  // Year 0 and month 0 mark the total, and month 0 alone marks a whole year. In March, 36 months
  // touch four calendar years, which makes 1 + 4 + 36 = 41 rows.
  const periods: (readonly [year: number, month: number, Period])[] = [[0, 0, allTime]];
  // A dealer with a recorded beginning gets its years and months even without customers, as rows
  // of zeros.
  if (!isEmpty || world.of(beginnings).has(dealerId ?? 0)) {
    for (const year of years) periods.push([year, 0, together(months.filter(({ at }) => nameMonth(at).year === year))]);
    for (const one of months)
      if (one.at !== lostRecord) periods.push([nameMonth(one.at).year, nameMonth(one.at).month, one]);
  }
  return periods.map(([year, month, period]) => ({
    dealer_id: dealerId ?? 0,
    year,
    month,
    ...COUNT[kind](world, period),
  }));
}

/** What a dealer has installed lately, for the maker's wireless service. */
export function wirelessOf(world: World, dealerId: number): WirelessStatistics {
  const months = monthsOf(world, dealerId).map((month) => month.systems);
  // Place 0 is the current month, so over(1, 7) takes the six complete months before it. A shorter
  // history just gives fewer systems, but the average still divides by 6: 5 activations give 0.8.
  const over = (from: number, to: number) => addUp(world, months.slice(from, to).flat(), OF_WIRELESS);
  const LastSixMonths = over(1, 7);
  const average = Object.entries(LastSixMonths).map(([name, count]) => [name, rounded(count / 6)]);
  return {
    ThisMonth: over(0, 1),
    LastMonth: over(1, 2),
    LastThreeMonths: over(1, 4),
    LastSixMonths,
    LastSixMonthsAverage: Object.fromEntries(average) as typeof LastSixMonths,
    Current3GModems: months.flat().filter((system) => hasCell(system) && isNotLte(system)).length,
  };
}

/**
 * Counts the doors of all the dealer's systems, while door_access counts only those with real-time
 * events enabled.
 */
export const doorsOfDealer = (world: World, dealerId: number): number =>
  sum(systemsOfDealer(world, dealerId).map((system) => doorsOf(system, world)));
