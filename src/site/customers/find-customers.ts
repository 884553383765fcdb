import { ODataService } from '@/common/reports/odata-service';
import { UserService } from '@/common/session/user-service';
import type { Entry } from '@/common/widgets/entries';

/** For a search field: a large dealer has thousands, and many of one name. */
export async function findCustomers(text: string): Promise<Entry<number | null>[]> {
  const rows = await ODataService.getCustomersForDealer(UserService.dealer_id!, text);
  return rows.map(({ id: value, name: label, address1, city, state_province }) => ({
    value,
    label,
    caption: [address1, city, state_province].filter(Boolean).join(', '),
  }));
}
