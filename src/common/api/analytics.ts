/*
 * Declares the typed calls for a dealer's figures, in two groups that differ in service and in the
 * shape of their answers. The first asks the reports service for rows per period, wrapped in a
 * `Page`; the second asks the dealer service for the parts of a dashboard, as plain objects or
 * arrays. In both, an action fixes one part of the path and leaves `dealer_id` open. The types
 * describe what the services send and check nothing when the code runs.
 */
import type { Page } from './odata';
import { get, resource } from './resource';

/** Figures for a period: all time (year and month 0), one year so far (month 0), or one month (1 to 12). */
export type Figures<Count extends string> = { dealer_id: number; year: number; month: number } & Record<Count, number>;

/**
 * Becomes the keys of a row through `Figures`, for the figures per period as well as for their
 * totals. A name must be spelled as the service sends it, or the value is undefined although its
 * type says number.
 */
export type AccountCount =
  | 'customers'
  | 'systems'
  | 'systems_with_apps'
  | 'systems_with_cell'
  | 'cellular_devices'
  | 'cameras'
  | 'systems_deleted';

export type CellularCount = 'activations' | 'verizon_lte_activations' | 'att_lte_activations';

/** Figures on the end-user app. `login_rate` is a percentage with decimals, and has no total. */
export type FeatureCount =
  | 'arm_only_app'
  | 'full_app'
  | 'cameras'
  | 'zwave_lights'
  | 'zwave_locks'
  | 'zwave_therms'
  | 'geofencing'
  | 'traffic_count'
  | 'login_rate'
  | 'doorbell'
  | 'nvr'
  | 'openeye'
  | 'video_ver'
  | 'advanced_reports'
  | 'door_access';

export type ModelCount =
  | 'znl_touch'
  | 'znl_plus'
  | 'zn_20'
  | 'zn_40'
  | 'zq_180'
  | 'zq_580'
  | 'skyvane'
  | 'netvane'
  | 'twinvane';
/**
 * Each model is also a `SystemCount`, but the three totals are no `ModelCount`. A row of systems
 * thus has 3 + 9 = 12 figures beside its dealer, year and month.
 */
export type SystemCount = 'total' | 'total_w_app' | 'total_w_cell' | ModelCount;

/**
 * The brackets after `dealers` hold the key, and those at the end of a concept belong to its name:
 * the cellular figures of dealer 741 are at `/api/v1/dealers(741)/hv.GetBaCellulars()`.
 */
export const BusinessAnalyticsODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/dealers(:dealer_id)/:concept',
  actions: {
    getAccountOverviewData: get<Page<Figures<AccountCount>>>({ concept: 'hv.GetBaAccountOverviews()' }),
    getCellularData: get<Page<Figures<CellularCount>>>({ concept: 'hv.GetBaCellulars()' }),
    getHearthviewData: get<Page<Figures<FeatureCount>>>({ concept: 'hv.GetBaHearthviews()' }),
    getSystemsData: get<Page<Figures<SystemCount>>>({ concept: 'hv.GetBaSystems()' }),
    getAccountOverviewTotalsData: get<Page<Figures<AccountCount>>>({ concept: 'hv.GetBaAccountOverviewTotals()' }),
    getCellularTotalsData: get<Page<Figures<CellularCount>>>({ concept: 'hv.GetBaCellularTotals()' }),
    getHearthviewTotalsData: get<Page<Figures<FeatureCount>>>({ concept: 'hv.GetBaHearthviewTotals()' }),
    getSystemsTotalsData: get<Page<Figures<SystemCount>>>({ concept: 'hv.GetBaSystemTotals()' }),
  },
});

/** A day without a time, the same in every time zone. */
type Day = string;

export interface DealerInformation {
  DealerSince: Day | null;
  /** "1" to "6", or "O". */
  DealerLevel: string;
  /**
   * Null is not the same as 0 here, so test for null and not for a falsy value.
   */
  AverageDaysToPayInvoices: number | null;
  TechSupportCallsLast30Days: number;
  TechSupportCalls3MonthAvg: number;
  TechSupportMostCalledAbout: string | null;
  /**
   * This date and the two texts below can be null independently: a check of the date tells the
   * compiler nothing about the title or the instructor.
   */
  LastInstructorLedTrainingDate: Day | null;
  LastInstructorLedTrainingTitle: string | null;
  LastInstructorLedTrainingInstructor: string | null;
  LastInstructorLedSalesTrainingDate: Day | null;
  LastInstructorLedSalesTrainingTitle: string | null;
  LastInstructorLedSalesTrainingInstructor: string | null;
  /** The certified people, with the date when the certificate ends. */
  GatehallCerts: { Name: string; NextTrainingDate: Day }[];
}

/** The monthly sales in dollars for a dealer's level. The highest level has no upper limit. */
export interface DealerLevel {
  LowerLimit: number;
  /**
   * Test for null before comparing: JavaScript takes null as 0 there, so `5000 < null` is false
   * and the highest level would match nobody.
   */
  UpperLimit: number | null;
}

/** In dollars. */
export interface MonthlySales {
  Year: number;
  Month: number;
  Sales: number;
  PreviousYear: number;
  PreviousSales: number;
}

/** In dollars, except for the two counts. */
export interface SalesOverview {
  NextDealerLevelAmount: number | null;
  Sales3MonthAverage: number;
  Sales6MonthAverage: number;
  Sales12MonthAverage: number;
  SalesMonthToDate: number;
  SalesYearToDate: number;
  SalesLastYear: number;
  SalesPreviousYear: number;
  OrdersShippedYtd: number;
  RanUnitsYtd: number;
}

export interface PurchasedProduct {
  PartNumber: string;
  PrimaryPartDescription: string;
  SecondaryPartDescription: string | null;
  TertiaryPartDescription: string | null;
  NumLastMonth: number;
  Num3MonthAvg: number;
  Num6MonthAvg: number;
}

/** The most purchased first. */
export interface TopProducts {
  /**
   * Has the name of its interface, so the list is read as `answer.TopProducts`. The answer is an
   * object around two lists, not a list itself.
   */
  TopProducts: PurchasedProduct[];
  TopProductsAllDealers: PurchasedProduct[];
}

/**
 * Not interchangeable with `PurchasedProduct`: the figures have other names, and there is only one
 * description.
 */
export interface NewProduct {
  PartNumber: string;
  PrimaryPartDescription: string;
  ReleaseDate: Day;
  LastMonth: number;
  LastThreeMonthsAverage: number;
  LastSixMonthsAverage: number;
  AllTimeTotal: number;
}

export type WirelessPeriod = 'ThisMonth' | 'LastMonth' | 'LastThreeMonths' | 'LastSixMonths' | 'LastSixMonthsAverage';
export type WirelessCount =
  | 'Activations'
  | 'VaneSeries'
  | 'HvStandardApps'
  | 'HvArmOnlyApps'
  | 'VideoDoorbell'
  | 'HvAccess'
  | 'VideoVerification';
/**
 * Read by period and then by count, as in `LastMonth.Activations`: 5 x 7 = 35 numbers. The number
 * of modems stands beside the periods, so a loop over all keys also meets a plain number.
 */
export type WirelessStatistics = Record<WirelessPeriod, Record<WirelessCount, number>> & {
  /** The number of modems in use whose network will end. */
  Current3GModems: number;
};

/**
 * The action comes before the dealer: `/api/v1/DealerDashboard/SalesOverview/741`. The three
 * actions whose answer is an array have `list: true`; keep the option and the type in step.
 */
export const DealerDashboardAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/DealerDashboard/:action/:dealer_id',
  actions: {
    getDealerInformationData: get<DealerInformation>({ action: 'DealerInformation' }),
    getDealerLevelData: get<DealerLevel[]>({ action: 'DealerLevels' }, { list: true }),
    getMonthlySalesHistoryData: get<MonthlySales[]>({ action: 'MonthlySalesHistory' }, { list: true }),
    getTopTenProductsPurchasedData: get<TopProducts>({ action: 'TopProducts' }),
    getSalesOverviewData: get<SalesOverview>({ action: 'SalesOverview' }),
    getVelsorStatsData: get<WirelessStatistics>({ action: 'VelsorStats' }),
    getNewProductsData: get<NewProduct[]>({ action: 'NewProducts' }, { list: true }),
    getDoorsTotal: get<{ total_doors: number }>({ action: 'TotalDoors' }),
  },
});
