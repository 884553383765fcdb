import type { PersonUserRow } from '@/common/api/report-rows';
import { log } from '@/common/lib/log';
import { CustomerUser } from '@/common/people/customer-user';
import { PersonsService } from '@/common/people/persons-service';
import { PersonUsersService } from '@/common/people/person-users-service';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';
import type { State } from '@/common/widgets/state-mark';
import { useAsyncState } from '@vueuse/core';
import { computed, reactive } from 'vue';
import type { RowAction } from './row-menu';

const THIRTY_DAYS = 30 * 86_400_000;

/** Whether the user still works with the app. */
export function daysSinceSignIn(last: string | null | undefined): { state: State; label: string } {
  if (!last) return { state: 'bad', label: 'Never signed in' };
  return Date.now() - Date.parse(last) < THIRTY_DAYS
    ? { state: 'ok', label: 'Active last 30 days' }
    : { state: 'warn', label: 'Inactive over 30 days' };
}

/** Who uses the end-user app for the customer in context. */
export function useCustomerUsers() {
  const states = useStates();
  const customer_id = UserService.customer_id!;
  // While they are read again the rows stay.
  const { state, isLoading, error, execute } = useAsyncState(
    () => PersonUsersService.getByCustomerId(customer_id),
    [],
    {
      resetOnExecute: false,
      onError(failure) {
        log.error(failure);
        if (state.value.length) alerts.push({ type: 'error', text: 'error getting app users' });
      },
    },
  );

  async function deleteUser({ user_id, person_email_address: email }: PersonUserRow): Promise<void> {
    const isMeant = await Popups.confirm('Delete App User', `Deleting ${email}. Are you sure?`, 'Delete', {
      danger: true,
    });
    if (!isMeant) return;
    try {
      await Popups.busy(new CustomerUser({ id: user_id }).delete(), 'Deleting App User...');
      state.value = state.value.filter((row) => row.user_id !== user_id);
    } catch (json) {
      alerts.push({ type: 'error', text: 'error deleting user', json });
    }
  }

  async function resetAccess({ person_id, person_email_address: email }: PersonUserRow): Promise<void> {
    const words = 'Reset customer password and email app access details. Are you sure?';
    if (!(await Popups.confirm('Reset Password', words, 'Confirm'))) return;
    try {
      await Popups.busy(PersonsService.resetAccess(person_id, email), 'Resetting Password...');
    } catch (json) {
      alerts.push({ type: 'error', text: 'error resetting password', json });
      return;
    }
    await execute();
    alerts.push({ type: 'success', text: `Password reset for ${email}` });
  }

  return reactive({
    personUsers: state,
    isLoading,
    hasFailed: computed(() => error.value !== undefined),
    refreshAppUsers: () => execute(),
    actionsFor: (user: PersonUserRow): RowAction[] => [
      { label: 'Reset Password', may: UserService.canResetAccess(), run: () => resetAccess(user) },
      {
        label: 'Edit',
        may: UserService.canEditUsers(),
        run: () => states.go('app.user.edituser', { customer_id, user_id: user.user_id }),
      },
      { label: 'Delete', may: UserService.canDeleteUsers(), run: () => deleteUser(user), class: 'text-negative' },
    ],
  });
}
