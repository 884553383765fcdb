import type { PersonUserRow } from '@/common/api/report-rows';
import { CustomerUser } from '@/common/people/customer-user';
import { PersonUsersService } from '@/common/people/person-users-service';
import { Popups } from '@/common/ui/popups';
import { computed, reactive, ref, shallowRef } from 'vue';
import { told } from '@/common/ui/told';
import { useCustomer } from './context-customer';

/** Who uses the end-user app for the customer in context. */
export function useAppUsers() {
  const customer = useCustomer();
  const status = ref<'loading' | 'ready' | 'failed'>('loading');
  const rows = shallowRef<readonly PersonUserRow[]>([]);

  async function getPersonUsers(): Promise<void> {
    status.value = 'loading';
    try {
      rows.value = await told('error getting app users', PersonUsersService.getByCustomerId(customer.id!));
      status.value = 'ready';
    } catch {
      status.value = 'failed';
    }
  }

  async function deleteUser({ user_id, person_email_address: email }: PersonUserRow): Promise<void> {
    const words = `Are you sure you want to delete this user? (${email})`;
    if (!(await Popups.confirm('Delete App User', words, 'Delete', { danger: true }))) return;
    const user = new CustomerUser();
    try {
      await Popups.busy(told('error getting user', user.get(user_id)), 'Deleting...');
      await Popups.busy(told('error deleting user', user.delete()), 'Deleting...');
    } catch {
      return; // told
    }
    rows.value = rows.value.filter((row) => row.user_id !== user_id);
  }

  return reactive({
    customer,
    status,
    personUsers: computed(() =>
      rows.value.toSorted((a, b) => a.person_email_address.localeCompare(b.person_email_address)),
    ),
    getPersonUsers,
    deleteUser,
  });
}
