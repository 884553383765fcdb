import { HOUR, DAY } from '@/common/lib/time-spans';
import type { World } from '../../core/world';
import { type Account, accountOf, activeSource, type StoredSource, owed, pastDue } from './accounts';
import { CARDS, RUN, sumOf } from './invoices';

export const AUTO = 'VELSOR AUTO PYMNT';
export const WEB = 'VELSOR WEB PYMNT';

export interface StoredPayment {
  /** In milliseconds. */
  readonly at: number;
  readonly dealer_id: number;
  /** Including the fee. */
  readonly cents: number;
  readonly kind: string;
  readonly description: string;
  readonly error: string | null;
}

const isCard = (kind: string) => kind.includes('_');

/** For cards, adds a fee of 3 % on what is past due. */
export const withFee = (cents: number, due: number, kind: string): number =>
  cents + (isCard(kind) ? Math.round(Math.min(cents, due) * 0.03) : 0);

const FAILURES = ['insufficient_funds', 'card-expired'];

/** The 250 payments of the 14 months before the start: for the paid invoices, and generated ones of the branches. */
export function pastPayments(world: World): StoredPayment[] {
  const paid = (dealer_id: number, at: number, cents: number, description = AUTO, error: string | null = null) => {
    const { account_sub_type: kind = '' } = activeSource(accountOf(world, dealer_id)) ?? {};
    return { at, dealer_id, cents, kind, description, error };
  };
  const bills = [741, 381].flatMap((dealer) =>
    accountOf(world, dealer).invoices.map(({ date, lines, open }) =>
      paid(dealer, date.getTime() + (CARDS - RUN) * DAY + 9 * HOUR, sumOf(lines) - open, WEB),
    ),
  );
  const today = new Date(world.start).setHours(0, 0, 0, 0);
  const recent = [
    paid(241, world.start - 2 * HOUR, 12_000),
    paid(802, today - 1000, 4850),
    paid(803, today + 1000, 6125),
  ];
  const branches = Array.from({ length: 230 }, (_, place) => {
    const description = place === 12 ? 'REFUND 12' : place % 80 === 0 ? WEB : AUTO;
    const error = place % 46 === 5 ? FAILURES[Math.floor(place / 46) % 2] : null;
    const at = today - (Math.floor(place / 17) * 30 + 3 + (place % 17)) * DAY + (place % 24) * HOUR;
    return paid(802 + (place % 28), at, 4000 + ((place * 737) % 9000), description, error);
  });
  return [...bills, ...recent, ...branches].toSorted((one, other) => one.at - other.at);
}

/** The payments since the start. */
export const payments = (): StoredPayment[] => [];

/** The successful payments since the start, for the console. */
export const ledger = (world: World) =>
  world
    .of(payments)
    .filter(({ error }) => !error)
    .map(({ at, dealer_id, cents, description: what }) => ({ at: new Date(at).toISOString(), dealer_id, cents, what }));

/** Charges a payment source. The money is used for the oldest invoice first. */
export function charge(
  world: World,
  account: Account,
  { account_sub_type: kind, fails }: StoredSource,
  cents: number,
  description: string,
): StoredPayment {
  const payment = {
    at: world.clock.now(),
    dealer_id: account.dealer_id,
    cents: withFee(cents, pastDue(account), kind),
    kind,
    description,
    error: fails ? 'card_declined' : null,
  };
  world.of(payments).push(payment);
  let left = payment.error ? 0 : cents;
  for (const invoice of account.invoices) {
    const part = Math.min(left, invoice.open);
    invoice.open -= part;
    left -= part;
  }
  return payment;
}

/** A payment is pending for a day. */
export const pendingOf = (world: World, dealerId: number): StoredPayment[] =>
  [...world.of(pastPayments), ...world.of(payments)].filter(
    ({ dealer_id, at, error }) => dealer_id === dealerId && !error && at > world.clock.now() - DAY,
  );

/** Bank accounts are charged together with the invoice, cards some days later. */
export const payDay = ({ cycle }: Account, { account_sub_type }: StoredSource): number =>
  cycle + (isCard(account_sub_type) ? CARDS : RUN);

/** Starts automatic payments: from now on, all that is owed is charged each month. */
export function startAutoPay(world: World, account: Account, source: StoredSource): void {
  const autoPay = { source };
  account.autoPay = autoPay;
  const day = payDay(account, source);

  function plan(): void {
    const now = new Date(world.clock.now());
    const month = now.getMonth() + (now.getDate() >= day ? 1 : 0);
    world.clock.at(new Date(now.getFullYear(), month, day).getTime(), () => {
      if (account.autoPay !== autoPay) return;
      const cents = owed(account);
      if (cents) charge(world, account, source, cents, AUTO);
      plan();
    });
  }
  plan();
}
