/** Dollars as records hold them: a number, or the text that a field has made of it. */
export type Amount = number | string | null | undefined;

const shown = new Intl.NumberFormat('en-US', { style: 'currency', currency: 'USD' });

/**
 * Money counts in whole cents: dollars don't add up, as 19.99 times 100 is 1998.9999999999998. Half a cent goes up, as
 * in what is shown.
 */
export const toCents = (dollars: Amount): number => Math.round(Number((Number(dollars ?? 0) * 100).toPrecision(15)));

export const toDollars = (cents: number): number => cents / 100;

/** "$1,234.50" */
export const showCents = (cents: number): string => shown.format(toDollars(cents));
export const showDollars = (dollars: Amount): string => showCents(toCents(dollars));

/** A price that was typed is a text, the same price as it was read a number. */
export const samePrice = (one: Amount, other: Amount): boolean =>
  isEmpty(one) || isEmpty(other) ? isEmpty(one) === isEmpty(other) : toCents(one) === toCents(other);

/** A price that was typed, as it is stored: a number in whole cents. */
export const toPrice = (amount: Amount): Amount => (isEmpty(amount) ? null : toDollars(toCents(amount)));

const isEmpty = (amount: Amount) => amount === null || amount === undefined || amount === '';
