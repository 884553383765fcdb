import { DAY } from '@/common/lib/time-spans';
import type { World } from '../../core/world';
import { pricesOf } from '../dealers/prices';
import { toCents } from '@/common/lib/money';

interface InvoiceLine {
  readonly text: string;
  readonly count: number;
  /** In cents, like all sums here. */
  readonly price: number;
}

export interface StoredInvoice {
  readonly number: string;
  readonly date: Date;
  readonly lines: readonly InvoiceLine[];
  readonly isPastDue: boolean;
  readonly hasPdf: boolean;
  readonly hasZip: boolean;
  /** What still has to be paid. */
  open: number;
}

export const sumOf = (lines: readonly InvoiceLine[]): number =>
  lines.reduce((sum, { count, price }) => sum + count * price, 0);

/** How many days after the beginning of the billing period the invoice is made, and cards are charged. */
export const RUN = 3;
export const CARDS = 6;

/** The date of an invoice, counted back from the newest. Even that one is old enough for its payment to be complete. */
function dateOf(world: World, cycle: number, before: number): Date {
  const latest = new Date(world.start - (CARDS - RUN + 2) * DAY);
  const month = latest.getMonth() - before - (latest.getDate() < cycle + RUN ? 1 : 0);
  return new Date(latest.getFullYear(), month, cycle + RUN);
}

interface Seed {
  readonly count: number;
  readonly cycle: number;
  readonly first: number;
  /** The open sums, beginning with the newest invoice. */
  readonly open: readonly number[];
  /** How many of the newest invoices are not due yet. */
  readonly current: number;
  /** Invoices that lack one of their documents, by their position. */
  readonly noPdf?: readonly number[];
  readonly noZip?: readonly number[];
}

const SEEDS: Readonly<Record<number, Seed>> = {
  741: { count: 14, cycle: 1, first: 141_001, open: [1575, 1000], current: 1 },
  381: { count: 3, cycle: 15, first: 141_101, open: [40], current: 0, noPdf: [0, 2], noZip: [1, 2] },
};

function linesOf(dealerId: number, place: number): InvoiceLine[] {
  const { RatePlanZNL = 0, ChargeFullAppCell = 0, Charge8Video = 0 } = pricesOf(dealerId);
  return [
    { text: 'Cellular service', count: 62 + place, price: toCents(RatePlanZNL) },
    { text: 'App for customers, cellular', count: 48 + place, price: toCents(ChargeFullAppCell) },
    { text: 'Video, 8 cameras', count: 3, price: toCents(Charge8Video) },
  ];
}

/** The invoices of a dealer at the start, the oldest first. Later no new ones are made, and none becomes past due. */
export function firstInvoices(world: World, dealerId: number): StoredInvoice[] {
  if (dealerId === 801) {
    const lines = [{ text: 'Cellular service', count: 6, price: 500 }];
    const date = dateOf(world, 1, 0);
    return [{ number: '141201', date, lines, isPastDue: false, hasPdf: true, hasZip: true, open: sumOf(lines) }];
  }
  const seed = SEEDS[dealerId];
  if (!seed) return [];
  const { count, cycle, first, open, current, noPdf = [], noZip = [] } = seed;
  return Array.from({ length: count }, (_, place) => {
    const age = count - 1 - place;
    return {
      number: String(first + place),
      date: dateOf(world, cycle, age + 1 - current),
      lines: linesOf(dealerId, place),
      isPastDue: age >= current,
      hasPdf: !noPdf.includes(place),
      hasZip: !noZip.includes(place),
      open: open[age] ?? 0,
    };
  });
}
