import type { BillingAccount } from './billing-account';

/** For each first day of a billing cycle: the day when the bills are made, and the day when cards are charged. */
const CYCLES: Readonly<Record<number, { run: string; dip: string }>> = {
  1: { run: '4th', dip: '7th' },
  15: { run: '18th', dip: '21st' },
  22: { run: '25th', dip: '28th' },
};
export const getBillingCycle = ({ billingCycle }: BillingAccount) => CYCLES[billingCycle] ?? { run: '0', dip: '0' };
