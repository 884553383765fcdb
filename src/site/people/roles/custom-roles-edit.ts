import type { UserRecord } from '@/common/api/people';
import type { Form } from '@/common/forms/form';
import { whileClosed } from '@/common/forms/while-closed';
import { copy, sameId } from '@/common/lib/model';
import { editsOf, noteRead } from '@/common/lib/whole-record';
import { stateChange } from '@/common/router/current';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import type { CustomRole } from '@/common/session/custom-role';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { guardUnsaved, keepUnsaved, typedBefore } from '@/common/ui/leaving';
import { told } from '@/common/ui/told';
import { worked } from '@/common/ui/worked';
import { computed, reactive, ref, shallowReactive, shallowRef } from 'vue';
import { heldRoles } from '../held-roles';
import { giveRole } from '../role-holders';
import { askToLeave, forEachHolder } from './leave-role';

/** What is ticked waits under this name while a session ends. */
const TICKS = 'holders';

/** A custom role, and who holds it. */
export function useCustomRolesEdit(form: Form) {
  const states = useStates();
  const { role_id } = useParams<{ role_id?: string }>();
  const dealer_id = UserService.dealer_id!;
  const isNew = !role_id;
  const isOwn = !isNew && sameId(role_id, UserService.user?.customRole?.id);
  const mayEdit = !isOwn && UserService.canEditPersonnel();
  form.isReadonly = !mayEdit;

  const role = ref<CustomRole>();
  const people = shallowRef<readonly UserRecord[]>();
  /** What everybody holds, by the people's ids. */
  const roles = shallowRef<ReadonlyMap<number, CustomRole>>(new Map());
  const holders = shallowReactive(new Set<number>());
  const ticked = shallowReactive(new Set<number>());

  const joining = computed(() => (people.value ?? []).filter(({ id }) => ticked.has(id) && !holders.has(id)));
  const leaving = computed(() => (people.value ?? []).filter(({ id }) => !ticked.has(id) && holders.has(id)));

  function tick(id: number, isOn: boolean): void {
    if (isOn) ticked.add(id);
    else ticked.delete(id);
  }
  function untick(): void {
    ticked.clear();
    for (const id of holders) ticked.add(id);
  }
  keepUnsaved(form);
  const changed = computed(() => [...joining.value, ...leaving.value]);
  // Closed with ticks in it, they are on their way.
  guardUnsaved(() => changed.value.length > 0 && !form.isReadonly, untick, {
    name: () => TICKS,
    take: () => changed.value.map(({ id }) => id),
  });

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
    let all: readonly CustomRole[];
    try {
      const [found, personnel, known] = await Promise.all([
        readRole(),
        told('Unable to get personnel', UserService.dealerInfo!.getPersonnel()),
        told('Unable to get roles', CustomRolesService.getRoles(dealer_id)),
      ]);
      all = known;
      role.value = copy(found);
      noteRead(role.value);
      people.value = personnel.map(({ user }) => user);
    } catch {
      return toList(); // told
    }
    for (const id of typedBefore<number>(TICKS)) tick(id, !holders.has(id));
    roles.value = await heldRoles(people.value, all);
  }
  void load();

  /** What was saved is not made again by the next try. */
  function noteSaved(edited: CustomRole, saved: CustomRole): void {
    const { id, user_auth_times } = saved;
    Object.assign(edited, { id, user_auth_times, isNew: false });
    noteRead(edited, saved);
  }

  /** Onto the role as it is by now: a colleague may have changed it, and a save that failed some of its days. */
  async function update(edited: CustomRole): Promise<CustomRole> {
    const putOn = editsOf(edited);
    await CustomRolesService.refreshRoles(dealer_id);
    return CustomRolesService.updateRole(putOn(await CustomRolesService.getRole(dealer_id, edited.id!)));
  }
  /** Those that were there before the first try. */
  let others: ReadonlySet<unknown> | undefined;
  /** A role that was made though the answer was lost is not made twice. */
  async function create(edited: CustomRole): Promise<CustomRole> {
    const all = await CustomRolesService.refreshRoles(dealer_id);
    const made = others && all.find(({ id, name }) => name === edited.name && !others!.has(id));
    others ??= new Set(all.map(({ id }) => id));
    if (!made) return CustomRolesService.createRole(edited);
    return CustomRolesService.updateRole({ ...edited, id: made.id, user_auth_times: made.user_auth_times });
  }

  async function save(edited: CustomRole): Promise<void> {
    const joins = joining.value;
    const takeFromLeaving = await askToLeave(edited, leaving.value);
    const done = edited.isNew ? 'Created' : 'Updated';
    const saved = await (edited.isNew ? create(edited) : update(edited));
    noteSaved(edited, saved);
    alerts.push({ type: 'success', text: `${done} role: ${saved.name}` });
    await forEachHolder(joins, async ({ id }) => {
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
    mayEdit,
    isTicked: (id: number) => ticked.has(id),
    tick,
    roleOf: (id: number) => roles.value.get(id),

    async saveRole(): Promise<void> {
      const edited = role.value!;
      const change = stateChange;
      const failed = `Unable to ${edited.isNew ? 'create' : 'update'} role: ${edited.name}`;
      if (!(await whileClosed(form, () => worked(failed, save(edited))))) return;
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
