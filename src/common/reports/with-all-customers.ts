/*
 * Joins two reads that are already under way: the systems come first in their own order, followed
 * by a row with just the customer fields for each customer whose id is in none of them. If the
 * systems can't be read, the whole result fails.
 */
import type { CustomerListRow, CustomerRow } from '@/common/api/report-rows';
import { log } from '@/common/lib/log';

type CustomerFields = Pick<
  CustomerListRow,
  'customer_id' | 'customer_dealer_id' | 'customer_name' | 'customer_dealer_account'
>;

/** Adds customers without a system to a list of systems. If they can't be read, returns only the systems. */
export async function withAllCustomers<Row extends Partial<CustomerFields> & { customer_id: number }>(
  systems: Promise<readonly Row[]>,
  customers: Promise<readonly Pick<CustomerRow, 'id' | 'dealer_id' | 'name' | 'dealer_account'>[]>,
): Promise<(Row | CustomerFields)[]> {
  // Attached before the systems are awaited, as customers that fail in the meantime would
  // otherwise be an unhandled rejection.
  const known = customers.catch((failure) => {
    log.error('The customers without a system could not be read', failure);
    return [];
  });
  const rows = await systems;
  const listed = new Set(rows.map(({ customer_id }) => customer_id));
  const others = (await known).filter(({ id }) => !listed.has(id));
  return [
    ...rows,
    ...others.map(({ id, dealer_id, name, dealer_account }) => ({
      customer_id: id,
      customer_dealer_id: dealer_id,
      customer_name: name,
      customer_dealer_account: dealer_account,
    })),
  ];
}
