import type { UserRecord } from '@/common/api/people';
import type { Form } from '@/common/forms/form';
import { copy, sameId } from '@/common/lib/model';
import { stateChange } from '@/common/router/current';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import type { CustomRole } from '@/common/session/custom-role';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { guardUnsaved, keepUnsaved } from '@/common/ui/leaving';
import { told } from '@/common/ui/told';
import { worked } from '@/common/ui/worked';
import { computed, reactive, ref, shallowReactive, shallowRef } from 'vue';
import { heldRoles } from '../held-roles';
import { giveRole } from '../role-holders';
import { askToLeave, forEachHolder } from './leave-role';

/** A custom role, and who holds it. */
export function useCustomRolesEdit(form: Form) {
  const states = useStates();
  const { role_id } = useParams<{ role_id?: string }>();
  const dealer_id = UserService.dealer_id!;
  const isNew = !role_id;
  const isOwn = !isNew && sameId(role_id, UserService.user?.customRole?.id);
  form.isReadonly = isOwn || !UserService.canEditPersonnel();

  const role = ref<CustomRole>();
  const people = shallowRef<readonly UserRecord[]>();
  /** What everybody holds, by the people's ids. */
  const roles = shallowRef<ReadonlyMap<number, CustomRole>>(new Map());
  const holders = shallowReactive(new Set<number>());
  const ticked = shallowReactive(new Set<number>());

  const joining = computed(() => (people.value ?? []).filter(({ id }) => ticked.has(id) && !holders.has(id)));
  const leaving = computed(() => (people.value ?? []).filter(({ id }) => !ticked.has(id) && holders.has(id)));

  function untick(): void {
    ticked.clear();
    for (const id of holders) ticked.add(id);
  }
  keepUnsaved(form);
  guardUnsaved(() => joining.value.length + leaving.value.length > 0, untick);

  const toList = () => states.closeTo('app.dealer.personnel_custom_roles_list', { dealer_id });

  async function readRole(): Promise<CustomRole> {
    if (isNew) return told('Unable to get role', CustomRolesService.getNewRoleTemplate(dealer_id, 3));
    const found = await told('Unable to get role', CustomRolesService.getRole(dealer_id, role_id));
    const assignees = await told('Unable to get users of role', CustomRolesService.getRoleAssignees(found));
    for (const { user } of assignees) holders.add(user.id);
    untick();
    return found;
  }

  async function load(): Promise<void> {
    try {
      const [found, personnel] = await Promise.all([
        readRole(),
        told('Unable to get personnel', UserService.dealerInfo!.getPersonnel()),
      ]);
      role.value = copy(found);
      people.value = personnel.map(({ user }) => user);
    } catch {
      return toList(); // told
    }
    roles.value = await heldRoles(people.value, await CustomRolesService.getRoles(dealer_id));
  }
  void load();

  /** What was saved is not made again by the next try. */
  function noteSaved(edited: CustomRole, { id, user_auth_times }: CustomRole): void {
    Object.assign(edited, { id, user_auth_times, isNew: false });
  }

  async function write(edited: CustomRole): Promise<CustomRole> {
    if (edited.isNew) return CustomRolesService.createRole(edited);
    try {
      return await CustomRolesService.updateRole(edited);
    } catch (failure) {
      // Some of its days may be changed by now.
      noteSaved(edited, await CustomRolesService.getRole(dealer_id, edited.id!));
      throw failure;
    }
  }

  async function save(edited: CustomRole): Promise<void> {
    const takeFromLeaving = await askToLeave(edited, leaving.value);
    const done = edited.isNew ? 'Created' : 'Updated';
    const saved = await write(edited);
    noteSaved(edited, saved);
    alerts.push({ type: 'success', text: `${done} role: ${saved.name}` });
    await forEachHolder(joining.value, async ({ id }) => {
      await giveRole(saved, id);
      holders.add(id);
    });
    await takeFromLeaving(({ id }) => holders.delete(id));
  }

  return reactive({
    role,
    people,
    isNew,
    isOwn,
    isTicked: (id: number) => ticked.has(id),
    tick(id: number, isOn: boolean): void {
      if (isOn) ticked.add(id);
      else ticked.delete(id);
    },
    roleOf: (id: number) => roles.value.get(id),

    async saveRole(): Promise<void> {
      const edited = role.value!;
      const change = stateChange;
      const failed = `Unable to ${edited.isNew ? 'create' : 'update'} role: ${edited.name}`;
      if (!(await worked(failed, save(edited)))) return;
      form.pristine();
      if (stateChange === change) await toList();
    },
    cancelRoleEdit(): void {
      form.pristine();
      untick();
      void toList();
    },
  });
}
