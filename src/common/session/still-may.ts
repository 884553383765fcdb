import { AboutMeV2API } from '@/common/api/sign-in';
import { refusal } from '@/common/ui/failures';
import { CustomRolesService } from './custom-roles-service';
import { UserService } from './user-service';

const DELETING = { canDeleteSystems: 'systems', canDeleteCustomers: 'customers' } as const;

/**
 * Rejects if the user has lost the right since signing in. To be called before other things are deleted that belong to
 * the record.
 */
export async function mustStillHaveRight(right: keyof typeof DELETING): Promise<void> {
  const { user } = await AboutMeV2API.get({ auth_token: UserService.auth_token });
  const { accessible_id: dealer_id, id } = user;
  const role = CustomRolesService.mayHaveCustomRole(user) ? await CustomRolesService.getUserRole(dealer_id, id) : null;
  const me = UserService.at({ user: { ...user, ...(role && { customRole: role }) } });
  if (!me[right]()) throw refusal(`You are not allowed to delete ${DELETING[right]} now. Nothing was deleted.`);
}
