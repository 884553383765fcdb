import type { PaymentSource } from '@/common/api/billing';
import type { World } from '../../core/world';
import { firstInvoices, type StoredInvoice } from './invoices';

export interface StoredSource extends PaymentSource {
  /** The processor accepts the card, but every charge fails. */
  readonly fails?: boolean;
}

/** What a dealer owes the maker, in cents, and how it pays. */
export interface Account {
  readonly dealer_id: number;
  /** The day of the month on which its billing period begins. */
  readonly cycle: number;
  /** The oldest first. */
  readonly invoices: readonly StoredInvoice[];
  /** The dealer's record at the payment service. */
  customer: { readonly id: number; readonly orbipay_id: string } | null;
  /** At most one of them is active. */
  readonly sources: StoredSource[];
  /** Set if all that is owed is charged automatically each month. */
  autoPay: { readonly source: StoredSource } | null;
}

/** The payment sources. Northstar has a card and one that it has replaced, the others have a bank account each. */
const SOURCES: Readonly<Record<number, readonly (readonly [name: string, kind: string, ending: string])[]>> = {
  741: [
    ['Old Visa', 'credit_card', '2209'],
    ['Northstar Visa', 'credit_card', '4417'],
  ],
  381: [['Harbrook Checking', 'checking', '0381']],
  241: [['Meridian Savings', 'savings', '0241']],
};
const CYCLES: Readonly<Record<number, number>> = { 741: 1, 381: 15, 241: 22, 801: 1 };

export const masked = (ending: string) => `****${ending}`;
export const customerOf = (dealerId: number) => ({ id: 142_000 + dealerId, orbipay_id: `C${dealerId}` });

/** Branches without people. All of them pay automatically, some by card. */
const isPayingBranch = (id: number) => id >= 802 && id <= 829;

function sourcesOf(dealerId: number): StoredSource[] {
  const branch = [`Branch ${dealerId}`, dealerId % 2 ? 'credit_card' : 'checking', `0${dealerId}`] as const;
  const rows = SOURCES[dealerId] ?? (isPayingBranch(dealerId) ? [branch] : []);
  return rows.map(([name, account_sub_type, ending], place) => ({
    id: 143_000 + 2 * (dealerId % 1000) + place,
    remote_id: `F${dealerId}-${place + 1}`,
    name,
    account_sub_type,
    account_number_masked: masked(ending),
    is_deactivated: place < rows.length - 1,
  }));
}

const accounts = () => new Map<number, Account>();

export function accountOf(world: World, dealer_id: number): Account {
  const all = world.of(accounts);
  const known = all.get(dealer_id);
  if (known) return known;
  const sources = sourcesOf(dealer_id);
  const [source] = sources;
  const account: Account = {
    dealer_id,
    cycle: CYCLES[dealer_id] ?? [1, 15, 22][dealer_id % 3],
    invoices: firstInvoices(world, dealer_id),
    customer: source ? customerOf(dealer_id) : null,
    sources,
    autoPay: source && (dealer_id === 241 || isPayingBranch(dealer_id)) ? { source } : null,
  };
  all.set(dealer_id, account);
  return account;
}

export const owed = ({ invoices }: Account): number => invoices.reduce((sum, { open }) => sum + open, 0);
export const pastDue = ({ invoices }: Account): number =>
  invoices.reduce((sum, { open, isPastDue }) => sum + (isPastDue ? open : 0), 0);

export const activeSource = ({ sources }: Account) => sources.find(({ is_deactivated }) => !is_deactivated);

/** Deactivates the payment source, which also ends automatic payments. */
export function endSource(account: Account): void {
  for (const source of account.sources) source.is_deactivated = true;
  account.autoPay = null;
}

/** Adds a payment source, which replaces the old one. */
export function addSource(world: World, account: Account, source: Omit<StoredSource, 'id' | 'is_deactivated'>): void {
  endSource(account);
  account.customer ??= customerOf(account.dealer_id);
  account.sources.push({ ...source, id: world.serial(), is_deactivated: false });
}
