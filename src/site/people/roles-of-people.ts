import type { Id } from '@/common/api/odata';
import type { UserRecord } from '@/common/api/people';
import { lastRun } from '@/common/lib/last-run';
import type { CustomRole } from '@/common/session/custom-role';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { alerts } from '@/common/ui/alerts';

type Person = Partial<Pick<UserRecord, 'id' | 'email' | 'accessible_type' | 'role' | 'user_auth_id'>>;

/** Finds the custom roles of a dealer's people, by the ids of these people. */
export function useRolesOfPeople(dealer_id: Id) {
  const begin = lastRun();

  /**
   * Asks only for people who can have a custom role. If the dealer has no such roles, only for those whose record names
   * one.
   */
  return async (people: readonly Person[], roles: readonly CustomRole[]): Promise<ReadonlyMap<number, CustomRole>> => {
    const isLate = begin();
    const found = new Map<number, CustomRole>();
    const known = new Map(roles.map((role) => [role.id, role]));
    async function look({ id, email, user_auth_id }: Person): Promise<void> {
      try {
        const role = known.get(user_auth_id ?? undefined) ?? (await CustomRolesService.getUserRole(dealer_id, id!));
        if (role) found.set(id!, role);
      } catch (failure) {
        if (!isLate()) alerts.push({ type: 'error', text: `Unable to get role for ${email}`, json: failure });
      }
    }
    const asked = people.filter(
      (one) => CustomRolesService.mayHaveCustomRole(one) && (roles.length > 0 || one.user_auth_id),
    );
    await Promise.all(asked.map(look));
    return found;
  };
}
