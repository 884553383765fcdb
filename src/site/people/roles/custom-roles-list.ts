import { ignoreNotFound } from '@/common/api/http';
import type { CustomRole } from '@/common/session/custom-role';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { getCurrentScope } from 'vue';
import { askToLeave } from './leave-role';

const HOLDERS_HAVE_LEFT =
  'Unable to delete role. Its holders have already left it, and have the new roles that you chose. Try again.';

/** The custom roles of the current dealer. */
export function useCustomRolesList() {
  const dealer_id = UserService.dealer_id!;
  const roles = useReading('roles', () => CustomRolesService.refreshRoles(dealer_id));
  const screen = getCurrentScope();

  /** Its holders first get another role, because administrators without a custom role may do everything. */
  async function remove(role: CustomRole): Promise<void> {
    const assignees = (await ignoreNotFound(CustomRolesService.getRoleAssignees(role))) ?? [];
    const holders = assignees.map(({ user }) => user);
    if (screen?.active === false) throw 'STALE_STATE_CALL'; // the user is elsewhere: don't ask there
    const takeFromAll = await askToLeave(role, holders);
    await takeFromAll();
    const deleting = CustomRolesService.deleteRole(role);
    await (holders.length ? named(HOLDERS_HAVE_LEFT, deleting) : deleting);
  }

  async function deleteRole(role: CustomRole): Promise<void> {
    try {
      await named('Unable to delete role', remove(role));
    } finally {
      await roles.read();
    }
    alerts.push({ type: 'success', text: `Deleted role: ${role.name}` });
  }
  return { roles, deleteRole };
}
