import { DealerODataAPI } from '@/common/api/reporting';
import { allPages } from '@/common/reports/dealer-lists';
import { SearchDataService } from '@/common/reports/search-data-service';
import { UserService } from '@/common/session/user-service';
import type { Entry } from '@/common/widgets/entries';

/** The names of all customers found so far, by id. A dialog keeps the name beside the id, to show it after a reload. */
export const customerNames = new Map<number | null, string>();

const FIELDS = [
  'name',
  'dealer_account',
  'email',
  'phone1',
  'address1',
  'address2',
  'city',
  'state_province',
  'postal_code',
];

/**
 * Finds at most 100 customers for a search field. The address is shown too, as a large dealer has many customers of
 * the same name.
 */
export async function findCustomers(text: string): Promise<Entry<number | null>[]> {
  const $filter = SearchDataService.queryStringGenerator(text, FIELDS);
  const rows = await allPages(DealerODataAPI.getCustomers, UserService.dealer_id!, { $filter, $top: 100 });
  for (const { id, name } of rows) customerNames.set(id, name);
  return rows.map(({ id: value, name: label, address1, city, state_province }) => ({
    value,
    label,
    caption: [address1, city, state_province].filter(Boolean).join(', '),
  }));
}
