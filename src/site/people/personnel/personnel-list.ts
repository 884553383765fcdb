import type { UserRecord } from '@/common/api/people';
import { DealerService } from '@/common/customers/dealer-service';
import { dealerUser } from '@/common/people/dealer-user';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import { useRolesOfPeople } from '../roles-of-people';
import { tellLeftWork } from './left-work';

/** One of the dealer's people. `roleName` is the name of the custom role, or else the code of the dealer role. */
export interface Employee extends UserRecord {
  readonly roleName: string;
}

/** The people who work for the current dealer. */
export function usePersonnelList() {
  const dealer_id = UserService.dealer_id!;
  const rolesOfPeople = useRolesOfPeople(dealer_id);

  const personnel = useReading('personnel', async (): Promise<Employee[]> => {
    const [people, roles] = await Promise.all([
      new DealerService().getPersonnel(dealer_id),
      CustomRolesService.refreshRoles(dealer_id),
    ]);
    const users = people.map(({ user }) => user);
    const rolesById = await rolesOfPeople(users, roles);
    return users.map((user) => ({ ...user, roleName: rolesById.get(user.id)?.name || (user.role ?? '') }));
  });
  whenBack(personnel.read);

  return {
    personnel,

    async resetUserAccess({ id, email }: Employee): Promise<void> {
      await named(`Unable to reset the password of ${email}`, new dealerUser({ id }).resetAccess());
      alerts.push({ type: 'success', text: `Password For ${email} reset - email instructions sent` });
      void personnel.read(); // the list then shows that the account is unlocked
    },
    async deleteUser(person: Employee): Promise<void> {
      const { id, email } = person;
      try {
        await named(`Unable to delete ${email}`, new dealerUser({ id }).delete());
      } finally {
        await personnel.read(); // also after a failure, as only the answer may have been lost
      }
      alerts.push({ type: 'success', text: `${email} deleted successfully.` });
      void tellLeftWork(dealer_id, person);
    },
  };
}
