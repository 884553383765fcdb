/*
 * Reads the app users of the customer that is current when `useCustomerUsers` is called, and
 * offers the actions of each table row. Deleting and resetting access both ask first, then show a
 * busy popup while the request runs. A deletion takes the row out of the list at hand, whereas a
 * reset reads the list again. `daysSinceSignIn` stands apart and turns the time of the last
 * sign-in into a state and a label.
 */
import { DAY } from '@/common/lib/time-spans';
import type { PersonUserRow } from '@/common/api/report-rows';
import { CustomerUser, whileDeletingUser } from '@/common/people/customer-user';
import { PersonsService } from '@/common/people/persons-service';
import { PersonUsersService } from '@/common/people/person-users-service';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { Popups } from '@/common/ui/popups';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import type { State } from '@/common/widgets/state-mark';
import type { RowAction } from './row-menu';

const THIRTY_DAYS = 30 * DAY;

/** Whether the user has signed in to the app lately. */
export function daysSinceSignIn(last: string | null | undefined): { state: State; label: string } {
  // Null, undefined and an empty text all end here, so that `Date.parse` gets a text to read.
  if (!last) return { state: 'bad', label: 'Never signed in' };
  // A sign-in 29 days ago gives "ok". Exactly 30 days gives "warn", as the comparison is strict.
  return Date.now() - Date.parse(last) < THIRTY_DAYS
    ? { state: 'ok', label: 'Active last 30 days' }
    : { state: 'warn', label: 'Inactive over 30 days' };
}

/** The app users of the current customer. */
export function useCustomerUsers() {
  const states = useStates();
  // Taken once, so that the reading and the edit link keep to the same customer for as long as the
  // page lives.
  const customer_id = UserService.customer_id!;
  const users = useReading('app users', () => PersonUsersService.getByCustomerId(customer_id), {
    failed: 'error getting app users',
  });
  whenBack(users.read);

  async function deleteUser({ user_id, person_email_address: email }: PersonUserRow): Promise<void> {
    const isMeant = await Popups.confirm('Delete App User', `Deleting ${email}. Are you sure?`, 'Delete', {
      danger: true,
    });
    if (!isMeant) return;
    const deleting = whileDeletingUser(email, () => new CustomerUser({ id: user_id }).delete());
    await Popups.busy(deleting, 'Deleting App User...');
    // Assigns a new array without the deleted row, which saves another reading.
    users.value = users.value!.filter((row) => row.user_id !== user_id);
  }

  async function resetAccess({ person_id, person_email_address: email }: PersonUserRow): Promise<void> {
    const words = 'Reset customer password and email app access details. Are you sure?';
    if (!(await Popups.confirm(`Reset Password of ${email}`, words, 'Confirm'))) return;
    const resetting = named('error resetting password', PersonsService.resetAccess(person_id, email));
    await Popups.busy(resetting, 'Resetting Password...');
    await users.read();
    alerts.push({ type: 'success', text: `Password reset for ${email}` });
  }

  return {
    users,
    // Forbidden actions are returned as well, with `may` false, so leaving them out is up to the
    // caller.
    actionsFor: (user: PersonUserRow): RowAction[] => [
      { label: 'Reset Password', may: UserService.canResetAccess(), run: () => resetAccess(user) },
      {
        label: 'Edit',
        may: UserService.canEditUsers(),
        run: () => states.go('app.user.edituser', { customer_id, user_id: user.user_id }),
      },
      { label: 'Delete', may: UserService.canDeleteUsers(), run: () => deleteUser(user), class: 'text-negative' },
    ],
  };
}
