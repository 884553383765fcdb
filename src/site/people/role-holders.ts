import type { Id } from '@/common/api/odata';
import { dealerUser } from '@/common/people/dealer-user';
import type { CustomRole } from '@/common/session/custom-role';
import { CustomRolesService } from '@/common/session/custom-roles-service';

type DealerRole = string | null;

/** Gives the one that the person had. */
async function setDealerRole(userId: Id, role: DealerRole): Promise<DealerRole> {
  const user = new dealerUser();
  await user.get(userId);
  const before = user.role ?? null;
  if (before === role) return before;
  user.role = role;
  await user.update();
  return before;
}

/** The person has the dealer role before the change, and the old one again if that fails. */
async function changeAs(userId: Id, role: DealerRole, change: () => Promise<void>): Promise<void> {
  const before = await setDealerRole(userId, role);
  try {
    await change();
  } catch (failure) {
    await setDealerRole(userId, before);
    throw failure;
  }
}

/**
 * Gives somebody a custom role, in place of another one. Its limits stand before the person becomes an administrator:
 * one without a custom role may do everything.
 */
export async function giveRole(role: CustomRole, userId: number): Promise<void> {
  const assign = () => CustomRolesService.assignRoleToUsers(role, { id: userId });
  if (role.parent_user_auth_id === 1) return changeAs(userId, 'technician', assign);
  await assign();
  await setDealerRole(userId, 'admin');
}

/** Takes it away. From then on the person is what `dealerRole` says, so somebody must have chosen it. */
export const takeRole = (role: CustomRole, userId: number, dealerRole: string): Promise<void> =>
  changeAs(userId, dealerRole, () => CustomRolesService.removeRoleFromUsers(role, { id: userId }));
