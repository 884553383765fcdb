import type { Id } from '@/common/api/odata';
import { dealerUser } from '@/common/people/dealer-user';
import type { CustomRole } from '@/common/session/custom-role';
import { CustomRolesService } from '@/common/session/custom-roles-service';

type DealerRole = string | null;

/** Sets the dealer role, and returns the roles that the person had before. */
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
 * Sets the dealer role, then makes the change. If the change fails, restores the old dealer role. But not if only the
 * answer was lost: this could make somebody who has just left a custom role an administrator without limits.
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
 * Gives somebody a custom role, which replaces another one. An administrator without a custom role may do everything,
 * so the custom role is assigned before the person becomes an administrator.
 */
export async function giveRole(role: CustomRole, userId: number): Promise<void> {
  const assign = () => CustomRolesService.assignRoleToUsers(role, { id: userId });
  if (role.parent_user_auth_id === 1) return changeAs(userId, 'technician', assign);
  await assign();
  await setDealerRole(userId, 'admin');
}

/** Takes a custom role from somebody. From then on only `dealerRole` counts, so the user must have chosen it. */
export const takeRole = (role: CustomRole, userId: number, dealerRole: string): Promise<void> =>
  changeAs(userId, dealerRole, () => CustomRolesService.removeRoleFromUsers(role, { id: userId }));
