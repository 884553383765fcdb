import type { World } from '../../core/world';
import { pricesOf } from '../dealers/prices';
import { toCents } from '@/common/lib/money';

interface InvoiceLine {
  readonly text: string;
  readonly count: number;
  /** Cents, as all sums here. */
  readonly price: number;
}

export interface KeptInvoice {
  readonly number: string;
  readonly date: Date;
  readonly lines: readonly InvoiceLine[];
  readonly isPastDue: boolean;
  readonly hasPdf: boolean;
  readonly hasZip: boolean;
  /** What is still to be paid. */
  open: number;
}

export const sumOf = (lines: readonly InvoiceLine[]): number =>
  lines.reduce((sum, { count, price }) => sum + count * price, 0);

const DAY = 86_400_000;
/** Days after the begin of the cycle: the bill is made, and cards are charged. */
export const RUN = 3;
export const CARDS = 6;

/** The day on which that many bills ago was made: the newest was paid, if it was, before yesterday. */
function dateOf(world: World, cycle: number, before: number): Date {
  const latest = new Date(world.start - (CARDS - RUN + 2) * DAY);
  const month = latest.getMonth() - before - (latest.getDate() < cycle + RUN ? 1 : 0);
  return new Date(latest.getFullYear(), month, cycle + RUN);
}

interface Seed {
  readonly count: number;
  readonly cycle: number;
  readonly first: number;
  /** What is open, of the newest first. */
  readonly open: readonly number[];
  /** How many of the newest are not due yet. */
  readonly current: number;
  /** Invoices without one of their documents, by their place. */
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

/** The bills of a dealer at the start, the oldest first. The clock makes no new one, nor an old one past due. */
export function firstInvoices(world: World, dealerId: number): KeptInvoice[] {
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
