import type { Id } from '@/common/api/odata';
import type { UserRecord } from '@/common/api/people';
import { lastRun } from '@/common/lib/last-run';
import type { CustomRole } from '@/common/session/custom-role';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { alerts } from '@/common/ui/alerts';

type Person = Partial<Pick<UserRecord, 'id' | 'email' | 'accessible_type' | 'role' | 'user_auth_id'>>;

/** Finds the custom roles that people of the dealer hold, by the people's ids. */
export function useHeldRoles(dealer_id: Id) {
  const begin = lastRun();

  /** Only who may hold one that is not on the dealer's list is asked for it, and nobody where the dealer has none. */
  return async (people: readonly Person[], roles: readonly CustomRole[]): Promise<ReadonlyMap<number, CustomRole>> => {
    const isLate = begin();
    const held = new Map<number, CustomRole>();
    const known = new Map(roles.map((role) => [role.id, role]));
    async function look({ id, email, user_auth_id }: Person): Promise<void> {
      try {
        const role = known.get(user_auth_id ?? undefined) ?? (await CustomRolesService.getUserRole(dealer_id, id!));
        if (role) held.set(id!, role);
      } catch (failure) {
        if (!isLate()) alerts.push({ type: 'error', text: `Unable to get role for ${email}`, json: failure });
      }
    }
    const asked = people.filter(
      (one) => CustomRolesService.mayHaveCustomRole(one) && (roles.length > 0 || one.user_auth_id),
    );
    await Promise.all(asked.map(look));
    return held;
  };
}
