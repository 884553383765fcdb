import type { UserRecord } from '@/common/api/people';
import type { CustomRole } from '@/common/session/custom-role';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';

type Person = Partial<Pick<UserRecord, 'id' | 'email' | 'accessible_type' | 'role' | 'user_auth_id'>>;

/**
 * The custom roles that people hold, by the people's ids. Only who may hold one that is not on the dealer's list is asked
 * for it, and nobody where the dealer has none.
 */
export async function heldRoles(
  people: readonly Person[],
  roles: readonly CustomRole[],
): Promise<ReadonlyMap<number, CustomRole>> {
  const held = new Map<number, CustomRole>();
  const known = new Map(roles.map((role) => [role.id, role]));
  async function look({ id, email, user_auth_id }: Person): Promise<void> {
    try {
      const role =
        known.get(user_auth_id ?? undefined) ?? (await CustomRolesService.getUserRole(UserService.dealer_id!, id!));
      if (role) held.set(id!, role);
    } catch (json) {
      alerts.push({ type: 'error', text: `Unable to get role for ${email}`, json });
    }
  }
  const asked = people.filter(
    (one) => CustomRolesService.mayHaveCustomRole(one) && (roles.length > 0 || one.user_auth_id),
  );
  await Promise.all(asked.map(look));
  return held;
}
