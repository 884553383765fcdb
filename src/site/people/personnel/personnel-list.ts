import type { UserRecord } from '@/common/api/people';
import { dealerUser } from '@/common/people/dealer-user';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { worked } from '@/common/ui/worked';
import { reactive, shallowRef } from 'vue';
import { heldRoles } from '../held-roles';

/** One of the dealer's people, with the name of the custom role or the code of the dealer role. */
export interface Employee extends UserRecord {
  readonly roleName: string;
}

async function read(): Promise<Employee[]> {
  const [people, roles] = await Promise.all([
    UserService.dealerInfo!.getPersonnel(),
    CustomRolesService.refreshRoles(UserService.dealer_id!),
  ]);
  const users = people.map(({ user }) => user);
  const held = await heldRoles(users, roles);
  return users.map((user) => ({ ...user, roleName: held.get(user.id)?.name || (user.role ?? '') }));
}

/** Who works for the dealer in context. */
export function usePersonnelList() {
  const rows = shallowRef(read);
  const refreshPersonnel = () => {
    rows.value = () => read();
  };

  return reactive({
    rows,
    refreshPersonnel,

    async resetUserAccess({ id, email }: Employee): Promise<void> {
      if (!(await worked(`Unable to reset the password of ${email}`, new dealerUser({ id }).resetAccess()))) return;
      alerts.push({ type: 'success', text: `Password For ${email} reset - email instructions sent` });
      refreshPersonnel(); // the account is unlocked
    },
    async deleteUser({ id, email }: Employee): Promise<void> {
      const isDone = await worked(`Unable to delete ${email}`, new dealerUser({ id }).delete());
      refreshPersonnel(); // the answer may have been lost
      if (isDone) alerts.push({ type: 'success', text: `${email} deleted successfully.` });
    },
  });
}
