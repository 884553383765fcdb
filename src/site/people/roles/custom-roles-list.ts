import { stateChange } from '@/common/router/current';
import type { CustomRole } from '@/common/session/custom-role';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { worked } from '@/common/ui/worked';
import { reactive, shallowRef } from 'vue';
import { askToLeave } from './leave-role';

/** The custom roles of the dealer in context. */
export function useCustomRolesList() {
  const read = () => CustomRolesService.refreshRoles(UserService.dealer_id!);
  const rows = shallowRef(read);
  const refreshRoles = () => {
    rows.value = () => read();
  };

  /** Who holds it gets another role first: without any they would be administrators. */
  async function remove(role: CustomRole): Promise<void> {
    const change = stateChange;
    const holders = (await CustomRolesService.getRoleAssignees(role)).map(({ user }) => user);
    if (stateChange !== change) throw 'STALE_STATE_CALL'; // a question would stand on another screen
    const takeFromAll = await askToLeave(role, holders);
    await takeFromAll();
    await CustomRolesService.deleteRole(role);
  }

  return reactive({
    rows,
    refreshRoles,
    async deleteRole(role: CustomRole): Promise<void> {
      if (await worked('Unable to delete role', remove(role)))
        alerts.push({ type: 'success', text: `Deleted role: ${role.name}` });
      refreshRoles();
    },
  });
}
