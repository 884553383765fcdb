import { ODataService } from '@/common/reports/odata-service';
import { UserService } from '@/common/session/user-service';
import type { Entry } from '@/common/widgets/entries';

/** The names of all customers found so far, by id. A dialog keeps the name beside the id, to show it after a reload. */
export const customerNames = new Map<number | null, string>();

/**
 * Finds customers for a search field. The address is shown too, as a large dealer has many customers of the same name.
 */
export async function findCustomers(text: string): Promise<Entry<number | null>[]> {
  const rows = await ODataService.getCustomersForDealer(UserService.dealer_id!, text);
  for (const { id, name } of rows) customerNames.set(id, name);
  return rows.map(({ id: value, name: label, address1, city, state_province }) => ({
    value,
    label,
    caption: [address1, city, state_province].filter(Boolean).join(', '),
  }));
}
