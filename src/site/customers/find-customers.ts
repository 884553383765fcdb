import { ODataService } from '@/common/reports/odata-service';
import { UserService } from '@/common/session/user-service';
import type { Entry } from '@/common/widgets/entries';

/** Of those that were found. After a new sign-in a field gets only the id back. */
export const customerNames = new Map<number | null, string>();

/** For a search field: a large dealer has thousands, and many of one name. */
export async function findCustomers(text: string): Promise<Entry<number | null>[]> {
  const rows = await ODataService.getCustomersForDealer(UserService.dealer_id!, text);
  for (const { id, name } of rows) customerNames.set(id, name);
  return rows.map(({ id: value, name: label, address1, city, state_province }) => ({
    value,
    label,
    caption: [address1, city, state_province].filter(Boolean).join(', '),
  }));
}
