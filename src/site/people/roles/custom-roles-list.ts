import { ignoreNotFound } from '@/common/api/http';
import { untilArrived } from '@/common/forms/failed-saves';
import type { CustomRole } from '@/common/session/custom-role';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named, refusal } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import { getCurrentScope } from 'vue';
import { askToLeave } from './leave-role';

const HOLDERS_HAVE_LEFT = 'Its holders have already left it, and have the new roles that you chose. Try again.';
/** For a user who has left the page: the question about the holders would come out of nowhere on another one. */
const HAS_HOLDERS = 'Somebody still has it. Delete it again to choose their new roles.';

/** The custom roles of the current dealer. */
export function useCustomRolesList() {
  const dealer_id = UserService.dealer_id!;
  const roles = useReading('roles', () => CustomRolesService.refreshRoles(dealer_id));
  whenBack(roles.read);
  const screen = getCurrentScope();

  /** Its holders first get another role, because administrators without a custom role may do everything. */
  async function remove(role: CustomRole, failed: string): Promise<void> {
    const assignees = (await ignoreNotFound(CustomRolesService.getRoleAssignees(role))) ?? [];
    const holders = assignees.map(({ user }) => user);
    if (holders.length) await untilArrived();
    if (holders.length && screen?.active === false) throw refusal(`${failed}. ${HAS_HOLDERS}`);
    const takeFromAll = await askToLeave(role, holders);
    await takeFromAll();
    const deleting = CustomRolesService.deleteRole(role);
    await (holders.length ? named(`${failed}. ${HOLDERS_HAVE_LEFT}`, deleting) : deleting);
  }

  async function deleteRole(role: CustomRole): Promise<void> {
    const failed = `Unable to delete role: ${role.name}`;
    try {
      await named(failed, remove(role, failed));
    } finally {
      await roles.read();
    }
    alerts.push({ type: 'success', text: `Deleted role: ${role.name}` });
  }
  return { roles, deleteRole };
}
