import type { Id } from '@/common/api/odata';
import { dealerUser } from '@/common/people/dealer-user';
import type { CustomRole } from '@/common/session/custom-role';
import { CustomRolesService } from '@/common/session/custom-roles-service';

type DealerRole = string | null;

/** Gives the person as the cloud held them before. */
async function setDealerRole(userId: Id, role: DealerRole): Promise<Pick<dealerUser, 'role' | 'user_auth_id'>> {
  const user = new dealerUser();
  await user.get(userId);
  const before = { role: user.role, user_auth_id: user.user_auth_id };
  if (user.role === role) return before;
  user.role = role;
  await user.update();
  return before;
}

/**
 * The person has the dealer role before the change, and the old one again if that fails. Where only the answer was lost,
 * the old one would make an administrator without limits of somebody who has just left a custom role.
 */
async function changeAs(userId: Id, role: DealerRole, change: () => Promise<void>): Promise<void> {
  const before = await setDealerRole(userId, role);
  try {
    await change();
  } catch (failure) {
    const { user } = await new dealerUser().get(userId);
    const isDone = user.user_auth_id !== before.user_auth_id;
    if (isDone) return;
    await setDealerRole(userId, before.role ?? null);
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
