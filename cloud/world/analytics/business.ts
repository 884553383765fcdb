/*
 * Works out a dealer's level, monthly sales and training facts, mostly from a fixed table looked
 * up by dealer id. A dealer without an entry falls back to level 1, zero sales and empty facts.
 * Sales are formulas counted from the month of the start, so they are first shifted to the current
 * month of the world's clock. The history and the overview then read that list by position, newest
 * first.
 */
import type { DealerInformation, DealerLevel, MonthlySales, SalesOverview } from '@/common/api/analytics';
import { toCents, toDollars } from '@/common/lib/money';
import type { World } from '../../core/world';
import { beginnings } from '../dealers/dealers';
import { logins } from '../people/people';
import { figuresOf } from './figures';
import { averageOf, monthOf, nameMonth, sum } from './months';

/** What the maker's accounts say about a dealer. */
interface Business {
  readonly level: string;
  /** The sales of a month, counted back from the start. */
  readonly sales: (ago: number) => number;
  readonly information?: (world: World) => Partial<DealerInformation>;
}

/**
 * Levels are named from 1 but stored from 0, so a level's number is the index of the next one:
 * level 3 reads LEVELS[3], with the lower limit 20,000. 'O' is not a number and finds no entry,
 * which gives null.
 */
export const LEVELS: readonly DealerLevel[] = [
  { LowerLimit: 0, UpperLimit: 4999 },
  { LowerLimit: 5000, UpperLimit: 9999 },
  { LowerLimit: 10_000, UpperLimit: 19_999 },
  { LowerLimit: 20_000, UpperLimit: 39_999 },
  { LowerLimit: 40_000, UpperLimit: 79_999 },
  { LowerLimit: 80_000, UpperLimit: null },
];

const dayOf = (world: World, daysAgo: number) => world.daysAgo(daysAgo).slice(0, 10);

function certified(world: World, login: number, daysAgo: number) {
  const person = world.of(logins).get(login);
  // An unknown login gives an empty list, which vanishes when it is spread into GatehallCerts.
  return person ? [{ Name: `${person.first_name} ${person.last_name}`, NextTrainingDate: dayOf(world, daysAgo) }] : [];
}

/** How much the sales of a month differ. Over three months this evens out. */
const WAVES = [800, -1500, 700];

const BUSINESS: Readonly<Record<number, Business>> = {
  741: {
    level: '3',
    // After the start ago is negative, and % would keep the minus sign. Adding 3000, a multiple of
    // 3, keeps the index from 0 to 2: ago -1 takes WAVES[2].
    sales: (ago) => 24_600.5 - 600 * ago + WAVES[(ago + 3000) % 3],
    information: (world) => ({
      DealerSince: '2009-05-14',
      AverageDaysToPayInvoices: 21,
      TechSupportCallsLast30Days: 9,
      TechSupportCalls3MonthAvg: 11,
      TechSupportMostCalledAbout: 'Cellular activation',
      LastInstructorLedTrainingDate: dayOf(world, 425),
      LastInstructorLedTrainingTitle: 'Programming large panels',
      LastInstructorLedTrainingInstructor: 'Kit Moss',
      GatehallCerts: [...certified(world, 41003, -40), ...certified(world, 41004, 30)],
    }),
  },
  381: {
    level: 'O',
    sales: () => 31_500,
    information: () => ({
      DealerSince: '2014-03-01',
      AverageDaysToPayInvoices: 34,
      TechSupportCallsLast30Days: 2,
      TechSupportCalls3MonthAvg: 3,
      TechSupportMostCalledAbout: 'Network setup',
    }),
  },
  241: {
    level: '4',
    sales: () => 15_000,
    information: () => ({ DealerSince: '2011-09-30', AverageDaysToPayInvoices: 28 }),
  },
};

const businessOf = (dealerId: number): Business | undefined =>
  Object.hasOwn(BUSINESS, dealerId) ? BUSINESS[dealerId] : undefined;

const levelOf = (dealerId: number) => businessOf(dealerId)?.level ?? '1';

/**
 * The defaults must come first, so that the dealer's own facts replace them, even the recorded
 * DealerSince. Spreading undefined adds nothing.
 */
export const informationOf = (world: World, dealerId: number): DealerInformation => ({
  DealerSince: world.of(beginnings).get(dealerId)?.slice(0, 10) ?? null,
  DealerLevel: levelOf(dealerId),
  AverageDaysToPayInvoices: null,
  TechSupportCallsLast30Days: 0,
  TechSupportCalls3MonthAvg: 0,
  TechSupportMostCalledAbout: null,
  LastInstructorLedTrainingDate: null,
  LastInstructorLedTrainingTitle: null,
  LastInstructorLedTrainingInstructor: null,
  LastInstructorLedSalesTrainingDate: null,
  LastInstructorLedSalesTrainingTitle: null,
  LastInstructorLedSalesTrainingInstructor: null,
  GatehallCerts: [],
  ...businessOf(dealerId)?.information?.(world),
});

/** This year and the two before it, month by month, beginning with the current one. */
const MONTHS = 36;
function salesOf(world: World, dealerId: number): number[] {
  // If the clock is two months past the start, ahead is 2: place 0 asks for sales(-2), and place 2
  // for the month of the start.
  const ahead = monthOf(world.clock.now()) - monthOf(world.start);
  return Array.from({ length: MONTHS }, (_, ago) => businessOf(dealerId)?.sales(ago - ahead) ?? 0);
}

export function salesHistoryOf(world: World, dealerId: number): MonthlySales[] {
  if (!businessOf(dealerId)) return [];
  const sales = salesOf(world, dealerId);
  const now = monthOf(world.clock.now());
  return Array.from({ length: 12 }, (_, place) => {
    // Place 0 is the oldest month, eleven back. The same month a year earlier lies twelve places
    // further on, so this reads up to sales[23].
    const ago = 11 - place;
    const { year, month } = nameMonth(now - ago);
    return { Year: year, Month: month, Sales: sales[ago], PreviousYear: year - 1, PreviousSales: sales[ago + 12] };
  });
}

/** The average value of an order. */
const AN_ORDER = 1500;

export function salesOverviewOf(world: World, dealerId: number): SalesOverview {
  const sales = salesOf(world, dealerId);
  // The month, from 1 to 12, is also the number of months since January, this one included. In
  // March toDate(1) adds places 12 to 14, so last year is counted only up to March.
  const { year, month } = nameMonth(monthOf(world.clock.now()));
  /** The sales from January to the current month, so many years ago. */
  const toDate = (years: number) => toDollars(toCents(sum(sales.slice(years * 12, years * 12 + month))));
  const average = (months: number) => toDollars(toCents(averageOf(sales, months)));
  const accounts = figuresOf(world, 'accounts', dealerId).find((one) => one.year === year && one.month === 0);
  return {
    NextDealerLevelAmount: LEVELS[Number(levelOf(dealerId))]?.LowerLimit ?? null,
    Sales3MonthAverage: average(3),
    Sales6MonthAverage: average(6),
    Sales12MonthAverage: average(12),
    SalesMonthToDate: sales[0],
    SalesYearToDate: toDate(0),
    SalesLastYear: toDate(1),
    SalesPreviousYear: toDate(2),
    OrdersShippedYtd: Math.round(toDate(0) / AN_ORDER),
    RanUnitsYtd: accounts?.cellular_devices ?? 0,
  };
}
