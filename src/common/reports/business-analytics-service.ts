/*
 * Reads the figures for the dealer's dashboard. The four series go through `figures`, which builds
 * a filter from today's date, collects all pages and has `continuous` put the rows in a fixed
 * order with gaps filled. The other calls pass on the answer of the dashboard API as it is.
 */
import { BusinessAnalyticsODataAPI as series, DealerDashboardAPI, type Figures } from '@/common/api/analytics';
import type { Query } from '@/common/api/http';
import { type Id, idText, type Page } from '@/common/api/odata';
import { log } from '@/common/lib/log';
import { OdataPageService } from './odata-page-service';

/**
 * Months count from 1 here, as in the records, where month 0 stands for a whole year and year 0
 * with month 0 for all time.
 */
const today = () => ({ year: new Date().getFullYear(), month: new Date().getMonth() + 1 });

/** In January, also reads the previous year, which contains the last month. */
function filterFor(withYear: boolean): string {
  // In March 2026 without the year this gives "year eq 0 or (year eq 2026 and month gt 0)". In
  // January 2027 "or (year eq 2026 and month eq 12)" is added.
  const { year, month } = today();
  const ofThisYear = `year eq 0 or (year eq ${year}${withYear ? '' : ' and month gt 0'})`;
  return month === 1 ? `${ofThisYear} or (year eq ${year - 1} and month eq 12)` : ofThisYear;
}

/**
 * The figures for all time, the year so far, each month of this year, and in January also last December. Months without
 * a record count as 0. Empty if the dealer has no records at all.
 */
function continuous<Count extends string>(rows: Figures<Count>[], dealerId: Id, withYear: boolean): Figures<Count>[] {
  // The first row also supplies the field names for the zeros below, so there must be one.
  if (!rows.length) return [];
  const now = today();
  const find = (year: number, month: number) => rows.find((row) => row.year === year && row.month === month);
  const zeros = Object.fromEntries(Object.keys(rows[0]).map((field) => [field, 0])) as Figures<Count>;
  const empty = (year: number, month: number) => ({ ...zeros, dealer_id: Number(dealerId), year, month });

  // In March this is 1, 2, 3: later months are not filled in. A missing all-time row is left out
  // and not replaced by zeros, as is the year's row unless `withYear` is set.
  const months = Array.from({ length: now.month }, (_, month) => month + 1);
  return [
    find(0, 0),
    find(now.year, 0) ?? (withYear ? empty(now.year, 0) : undefined),
    now.month === 1 ? (find(now.year - 1, 12) ?? empty(now.year - 1, 12)) : undefined,
    ...months.map((month) => find(now.year, month) ?? empty(now.year, month)),
  ].filter((row) => row !== undefined);
}

type List<Count extends string> = (params?: Query) => Promise<Page<Figures<Count>>>;

/** Reads one kind of figures, for one dealer or for all dealers together. */
const figures =
  <Count extends string>(name: string, own: List<Count>, totals: List<Count>, withYear = false) =>
  async (dealerId: Id, getTotals = false): Promise<Figures<Count>[]> => {
    // Both lists get the same dealer and filter; only the endpoint differs.
    const list = getTotals ? totals : own;
    try {
      // Not awaited here: `getAllPages` takes the promise of the first page. The await in the next
      // line keeps a failure inside this `try`.
      const first = list({ dealer_id: idText(dealerId), $filter: filterFor(withYear) });
      return continuous(await OdataPageService.getAllPages(first), dealerId, withYear);
    } catch (failure) {
      // Logged with the name of the method, then thrown on, so the caller still has to handle it.
      log.error(`BusinessAnalyticsService->${name}() - error: `, failure);
      throw failure;
    }
  };

/**
 * Turns a call with query parameters into one that takes just the dealer's id. Failures are not
 * logged here and reach the caller unchanged.
 */
const ofDealer =
  <Answer>(ask: (params: Query) => Promise<Answer>) =>
  (dealer_id: Id): Promise<Answer> =>
    ask({ dealer_id });

/** The figures of the dealer's dashboard. */
export const BusinessAnalyticsService = {
  getAccountOverviewData: figures(
    'getAccountOverviewData',
    series.getAccountOverviewData,
    series.getAccountOverviewTotalsData,
    true,
  ),
  getCellularData: figures('getCellularData', series.getCellularData, series.getCellularTotalsData),
  getHearthviewData: figures('getHearthviewData', series.getHearthviewData, series.getHearthviewTotalsData),
  getSystemsData: figures('getSystemsData', series.getSystemsData, series.getSystemsTotalsData),

  getDealerInformationData: ofDealer(DealerDashboardAPI.getDealerInformationData),
  // The levels are asked for without a dealer, so this one does not go through `ofDealer`.
  getDealerLevelData: () => DealerDashboardAPI.getDealerLevelData(),
  getMonthlySalesHistoryData: ofDealer(DealerDashboardAPI.getMonthlySalesHistoryData),
  getTopTenProductsPurchasedData: ofDealer(DealerDashboardAPI.getTopTenProductsPurchasedData),
  getSalesOverviewData: ofDealer(DealerDashboardAPI.getSalesOverviewData),
  getNewProductsData: ofDealer(DealerDashboardAPI.getNewProductsData),
  getVelsorStatsData: ofDealer(DealerDashboardAPI.getVelsorStatsData),
  getDoorsTotal: ofDealer(DealerDashboardAPI.getDoorsTotal),
};
