/*
 * Reads the app users of one customer and deletes single users after a confirmation. The list
 * lives in `users`: reading fills it, a return to the screen refreshes it, and a deletion takes
 * out its row without reading again.
 */
import { ignoreNotFound } from '@/common/api/http';
import type { PersonUserRow } from '@/common/api/report-rows';
import { useCustomer } from '@/common/customers/context-customer';
import { holdPage } from '@/common/lib/hold-page';
import { CustomerUser, whileDeletingUser } from '@/common/people/customer-user';
import { PersonUsersService } from '@/common/people/person-users-service';
import { named } from '@/common/ui/failures';
import { Popups } from '@/common/ui/popups';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';

/** The current customer's app users, sorted by email address. */
export function useAppUsers({ isLater = false } = {}) {
  const customer = useCustomer();

  async function read(): Promise<PersonUserRow[]> {
    const rows = await PersonUsersService.getByCustomerId(customer.id!);
    return rows.toSorted((a, b) => a.person_email_address.localeCompare(b.person_email_address));
  }
  const users = useReading('app users', read, { failed: 'error getting app users', isLater });
  // Without a list so far, coming back starts no reading here.
  whenBack(async () => users.value && users.read());

  async function deleteUser({ user_id, person_email_address: email }: PersonUserRow): Promise<void> {
    const words = `Are you sure you want to delete this user? (${email})`;
    if (!(await Popups.confirm('Delete App User', words, 'Delete', { danger: true }))) return;
    const user = new CustomerUser({ id: user_id });
    async function destroy(): Promise<void> {
      // A user who is not found does not stop the deletion. Other failures of this step do, and
      // carry this name.
      await named('error getting user', ignoreNotFound(user.get(user_id)));
      await user.delete();
    }
    const deleting = whileDeletingUser(email, () => holdPage(destroy));
    await Popups.busy(deleting, 'Deleting...');
    // Reached only once the deletion has resolved, so a rejected one keeps its row.
    users.value = users.value!.filter((row) => row.user_id !== user_id);
  }
  return { customer, users, deleteUser };
}
