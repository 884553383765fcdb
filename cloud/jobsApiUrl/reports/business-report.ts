/*
 * Gathers the content of a dealer's dashboard into titled tables of plain text and numbers, so
 * that whoever prints them needs no access to the world. businessReport finds the reader's date
 * from the cloud's clock and the time zone of the report, and passes its year and month on to the
 * monthly overviews. The labels come from shared tables and decide which rows exist. The order of
 * the sections is the order in which they are printed.
 */
import type { Figures, MonthlySales } from '@/common/api/analytics';
import type { ReportRecord } from '@/common/api/custom-reports';
import { dayText } from '@/common/filters/dates';
import {
  ACCESS_ROWS,
  ACCOUNT_ROWS,
  CELLULAR_ROWS,
  CUSTOMER_ROWS,
  FEATURE_ROWS,
  informationLines,
  levelName,
  levelRanges,
  MODEL_ROWS,
  productText,
  salesLines,
  SYSTEM_ROWS,
  WIRELESS_COLUMNS,
  WIRELESS_ROWS,
} from '@/common/reports/business-analytics-tables';
import type { World } from '../../core/world';
import { informationOf, LEVELS, salesHistoryOf, salesOverviewOf } from '../../world/analytics/business';
import { doorsOfDealer, figuresOf, type Kind, wirelessOf } from '../../world/analytics/figures';
import { monthOf, nameMonth } from '../../world/analytics/months';
import { newProductsOf, topProductsOf } from '../../world/analytics/products';
import { dealers } from '../../world/dealers/dealers';
import { TIME_ZONES } from '../../world/places/time-zones';

/**
 * One table. The title is kept apart from the head, so an empty head means a table without column
 * names, not one without a title.
 */
export interface Section {
  readonly title: string;
  readonly head: readonly string[];
  readonly body: readonly (readonly (string | number)[])[];
}

/** The content of the dealer's dashboard at this moment, to be printed. */
export interface BusinessReport {
  readonly dealer: string;
  /** The reader's date, like "2026-03-31". */
  readonly day: string;
  /**
   * The months of the chart; if there are none, the chart is left out.
   */
  readonly sales: readonly MonthlySales[];
  readonly sections: readonly Section[];
}

/**
 * Labels may be given for some of the counts only. A count without a label gets no row, and a
 * label without a figure shows 0.
 */
type Labels<Count extends string> = Partial<Record<Count, string>>;

/** A row for each label, with its count in each period. */
const rowsOf = <Count extends string>(labels: Labels<Count>, ...periods: (Figures<Count> | undefined)[]) =>
  (Object.entries(labels) as [Count, string][]).map(([field, label]): (string | number)[] => [
    label,
    ...periods.map((period) => period?.[field] ?? 0),
  ]);

/**
 * Months count from 1 here but from 0 in Date.UTC, so month 4 of 2026 becomes Date.UTC(2026, 3),
 * the first of April.
 */
const monthName = (year: number, month: number) => dayText(new Date(Date.UTC(year, month - 1)).toISOString(), 'MMMM');

function productSections(world: World, dealerId: number): Section[] {
  // The two lists are paired by rank, not by part: the first row shows the dealer's first product
  // beside the first of all dealers, which may be another one. The dealer's own list sets the
  // number of rows, and the last cell stays empty where the other list is shorter.
  const { TopProducts: own, TopProductsAllDealers: all } = topProductsOf(dealerId);
  return [
    {
      title: 'Top Ten Products Purchased',
      head: ['#', 'Part', 'Last Month', '3 Month Avg', '6 Month Avg', 'All KVR Last Month'],
      body: own.map((product, place) => [
        place + 1,
        `${product.PartNumber}\n${productText(product)}`,
        product.NumLastMonth,
        product.Num3MonthAvg,
        product.Num6MonthAvg,
        all[place] ? `${all[place].PartNumber}\n${productText(all[place])}` : '',
      ]),
    },
    {
      title: 'New Products & Services',
      head: ['Products', 'Release Date', 'Last Month', '3 Month Avg', '6 Month Avg', 'Total'],
      body: newProductsOf(world, dealerId).map((product) => [
        `${product.PartNumber}\n${productText(product)}`,
        dayText(product.ReleaseDate, 'shortDate'),
        product.LastMonth,
        product.LastThreeMonthsAverage,
        product.LastSixMonthsAverage,
        product.AllTimeTotal,
      ]),
    },
  ];
}

function wirelessSection(world: World, dealerId: number): Section {
  // The modems are a single total and not a period, so they are split off before the periods are
  // read by column.
  const { Current3GModems, ...periods } = wirelessOf(world, dealerId);
  // Keys and values of one object have the same order, so the cells match the head. The last row
  // is written by hand with a label, four empty cells and the total, which fits five columns after
  // the label; it must change together with WIRELESS_COLUMNS.
  const columns = Object.keys(WIRELESS_COLUMNS) as (keyof typeof WIRELESS_COLUMNS)[];
  const rows = Object.entries(WIRELESS_ROWS) as [keyof typeof WIRELESS_ROWS, string][];
  return {
    title: 'Velsor Wireless',
    head: ['', ...Object.values(WIRELESS_COLUMNS)],
    body: [
      ...rows.map(([count, label]) => [label, ...columns.map((column) => periods[column][count])]),
      ['Current 3G Modems (Total)', '', '', '', '', Current3GModems],
    ],
  };
}

/** The six overviews, for the current month of the reader. */
function overviews(world: World, dealerId: number, year: number, month: number): Section[] {
  // January looks back to December of the year before: 2026 and 1 give 2025 and 12.
  const lastMonth = month === 1 ? ([year - 1, 12] as const) : ([year, month - 1] as const);
  // Picks four periods of one kind. Month 0 holds the figures of a whole year, and year 0 with
  // month 0 the total. A period that is not found stays undefined, which rowsOf turns into zeros.
  function read<K extends Kind>(kind: K) {
    const figures = figuresOf(world, kind, dealerId);
    const find = (inYear: number, inMonth: number) =>
      figures.find((period) => period.year === inYear && period.month === inMonth);
    return { now: find(year, month), last: find(...lastMonth), toDate: find(year, 0), total: find(0, 0) };
  }
  const [accounts, cellular] = [read('accounts'), read('cellular')];
  const [features, systems] = [read('features'), read('systems')];
  // A model gets a row only if its total is not zero. Without a total period no model is listed.
  const models = Object.entries(MODEL_ROWS).filter(([field]) => systems.total?.[field as keyof typeof MODEL_ROWS]);
  const months = ['This Month', monthName(...lastMonth)];
  // The login rate is a rate and not a count, so it is rounded up, 41.2 to 42 for example, and its
  // total stays blank. The row is recognised by its label, so no other feature may have the same
  // one.
  const featureRows = rowsOf(FEATURE_ROWS, features.now, features.last, features.total).map(
    ([label, now, last, total]) =>
      label === FEATURE_ROWS.login_rate
        ? [label, Math.ceil(Number(now)), Math.ceil(Number(last)), '']
        : [label, now, last, total],
  );
  return [
    {
      title: 'Account Overview',
      head: ['', 'This Month', 'YTD', 'Total'],
      body: rowsOf(ACCOUNT_ROWS, accounts.now, accounts.toDate, accounts.total),
    },
    { title: 'Cellular (LTE)', head: ['Service', ...months], body: rowsOf(CELLULAR_ROWS, cellular.now, cellular.last) },
    { title: 'Hearthview', head: ['Enabled Features', ...months, 'Total'], body: featureRows },
    {
      title: 'Systems',
      head: ['Systems', ...months, 'Total'],
      body: rowsOf({ ...SYSTEM_ROWS, ...Object.fromEntries(models) }, systems.now, systems.last, systems.total),
    },
    { title: 'Customers', head: ['', ...months], body: rowsOf(CUSTOMER_ROWS, accounts.now, accounts.last) },
    {
      title: 'Access Control',
      head: ['Access Item', ...months, 'Total'],
      body: [
        ...rowsOf(ACCESS_ROWS, features.now, features.last, features.total),
        ['Total Doors', '', '', doorsOfDealer(world, dealerId)],
      ],
    },
  ];
}

export function businessReport(world: World, { DealerId, TimeZone }: ReportRecord): BusinessReport {
  // A time zone that is not in the table falls back to UTC.
  const timeZone = TIME_ZONES[TimeZone] ?? 'Etc/UTC';
  // The Swedish format writes dates like 2026-03-31, which can be shown and also split into
  // numbers. The zone matters at the turn of a month: at 03:00 UTC on 1 April it is still 31 March
  // in New York, so "This Month" is March for a reader there.
  const day = new Date(world.clock.now()).toLocaleDateString('sv-SE', { timeZone });
  const [year, month] = day.split('-').map(Number);
  // DealerLevel is text that counts from 1, so it is compared with place + 1 below: level "2"
  // marks the second column.
  const information = informationOf(world, DealerId);
  // If this list is empty, its section is left out instead of being printed without rows.
  const certificates = information.GatehallCerts.map((one) => [one.Name, dayText(one.NextTrainingDate)]);
  return {
    dealer: world.of(dealers).get(DealerId)?.name ?? '',
    day,
    sales: salesHistoryOf(world, DealerId),
    sections: [
      {
        title: 'Dealer Sales Levels (per month)',
        head: LEVELS.map((_, place) => levelName(String(place + 1))),
        body: [
          levelRanges(LEVELS),
          LEVELS.map((_, place) => (information.DealerLevel === String(place + 1) ? 'Current Level' : '')),
        ],
      },
      {
        title: 'Dealer Overview',
        head: [],
        // These sums are for the year on the cloud's clock, not on the reader's.
        body: salesLines(salesOverviewOf(world, DealerId), nameMonth(monthOf(world.clock.now())).year),
      },
      { title: 'Dealer Information', head: [], body: informationLines(information) },
      ...(certificates.length
        ? [
            {
              title: 'Gatehall Certifications (Personnel & Renewal Dates)',
              head: ['Personnel', 'Renewal Date'],
              body: certificates,
            },
          ]
        : []),
      ...productSections(world, DealerId),
      wirelessSection(world, DealerId),
      ...overviews(world, DealerId, year, month),
    ],
  };
}
