import { isBlank } from './model';

/** An amount in dollars, as a number or as the text from a field. */
export type Amount = number | string | null | undefined;

const shown = new Intl.NumberFormat('en-US', { style: 'currency', currency: 'USD' });

/**
 * Calculate with whole cents, because 19.99 * 100 is 1998.9999999999998. Half a cent is rounded up, as in displayed
 * amounts.
 */
export const toCents = (dollars: Amount): number => Math.round(Number((Number(dollars ?? 0) * 100).toPrecision(15)));

export const toDollars = (cents: number): number => cents / 100;

/** "$1,234.50" */
export const showCents = (cents: number): string => shown.format(toDollars(cents));
export const showDollars = (dollars: Amount): string => showCents(toCents(dollars));

/** Whether two prices are equal. A typed price is a text, a price from the cloud is a number. */
export const samePrice = (one: Amount, other: Amount): boolean =>
  isBlank(one) || isBlank(other) ? isBlank(one) === isBlank(other) : toCents(one) === toCents(other);

/** A price that was typed, as it is stored: a number in whole cents. */
export const toPrice = (amount: Amount): Amount => (isBlank(amount) ? null : toDollars(toCents(amount)));
