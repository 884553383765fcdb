/*
 * Edits one custom role, new or existing, together with the set of people who hold it. Reading
 * fills the form's copy of the role, `holders` with those who have it and `chosen` with the ticks,
 * and the difference between these two sets tells who joins and who leaves. Saving first asks for
 * the leavers' next dealer roles, then writes the role, gives it to those who join and takes it
 * from those who leave. `holders` follows each success, so a repeated save deals only with the
 * rest.
 */
import { createOnce } from '@/common/api/create-once';
import { editedRecord } from '@/common/api/keep-edits';
import type { UserRecord } from '@/common/api/people';
import { saveEdits } from '@/common/api/save-edits';
import { DealerService } from '@/common/customers/dealer-service';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { keepRecord, together } from '@/common/forms/keep-record';
import { copy, same, sameId } from '@/common/lib/model';
import { noteRead } from '@/common/lib/record-edits';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import type { CustomRole } from '@/common/session/custom-role';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { WHOLE_DAY } from '@/common/session/role-forms';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { computed, reactive, shallowReactive, shallowRef } from 'vue';
import { useRolesOfPeople } from '../roles-of-people';
import { giveRole } from '../role-holders';
import { askToLeave, forEachHolder } from './leave-role';

/** A custom role, and the people who have it. */
export function useCustomRolesEdit(form: Form) {
  const states = useStates();
  const { role_id } = useParams<{ role_id?: string }>();
  const dealer_id = UserService.dealer_id!;
  const rolesOfPeople = useRolesOfPeople(dealer_id);
  const isNew = !role_id;
  // Users can't edit the custom role that they hold themselves: `mayEdit` is false for it.
  const isOwn = !isNew && sameId(role_id, UserService.user?.customRole?.id);

  const people = shallowRef<readonly UserRecord[]>();
  /** The custom role of each person, by the person's id. */
  const roles = shallowRef<ReadonlyMap<number, CustomRole>>(new Map());
  // Those who have the role as far as this page knows, in contrast to `chosen`. It changes only
  // after a read or a successful change, never by a tick.
  const holders = shallowReactive(new Set<number>());
  /** The people who shall have the role, by their ids. */
  const chosen = reactive({ ids: [] as readonly number[] });
  const isTicked = (id: number) => chosen.ids.includes(id);
  /** In order, so that a tick that is taken back leaves nothing changed. */
  const choose = (ids: Iterable<number>) => (chosen.ids = [...ids].toSorted((one, other) => one - other));

  // With holders 5 and 7 and ticks 5 and 9, person 9 joins and 7 leaves, while 5 is in neither
  // list.
  const joining = computed(() => (people.value ?? []).filter(({ id }) => isTicked(id) && !holders.has(id)));
  const leaving = computed(() => (people.value ?? []).filter(({ id }) => !isTicked(id) && holders.has(id)));

  const readAll = () => CustomRolesService.refreshRoles(dealer_id);
  async function readRole(): Promise<CustomRole> {
    const found = await named('Unable to get role', CustomRolesService.getRole(dealer_id, role_id!));
    const assignees = await named('Unable to get users of role', CustomRolesService.getRoleAssignees(found));
    for (const { user } of assignees) holders.add(user.id);
    choose(holders);
    return found;
  }

  const toList = () => states.closeTo('app.dealer.personnel_custom_roles_list', { dealer_id });
  async function read(): Promise<CustomRole> {
    // Not from the list that the user comes from: colleagues may have changed the role since.
    const reading = named('Unable to get roles', readAll());
    // `readRole` waits for the refreshed list of roles, while the personnel is read at the same
    // time. A new role needs no such wait, as it starts from a template and has no holders.
    const [found, personnel, all] = await Promise.all([
      isNew ? named('Unable to get role', CustomRolesService.getNewRoleTemplate(dealer_id, 3)) : reading.then(readRole),
      named('Unable to get personnel', new DealerService().getPersonnel(dealer_id)),
      reading,
    ]);
    people.value = personnel.map(({ user }) => user);
    // By now `readRole` has ticked the present holders, so these ticks are the starting point and
    // not edits.
    noteRead(chosen);
    // Not awaited, so the form opens before everybody's role is known. Until then `roleOf` returns
    // undefined.
    void rolesOfPeople(people.value, all).then((known) => (roles.value = known));
    const edited = reactive(copy(found));
    noteRead(edited);
    return edited;
  }
  const role = useReading('role', () =>
    read().catch((failure) => {
      // Without a role there is nothing to edit, so the user returns to the list. The failure is
      // thrown on for `useReading`.
      void toList();
      throw failure;
    }),
  );

  keepRecord(form, () => role.value && together({ role: editedRecord(role.value), chosen: editedRecord(chosen) }));

  const update = (edited: CustomRole): Promise<CustomRole> =>
    saveEdits<CustomRole, CustomRole>(`role ${edited.id}`, edited, {
      async read() {
        await readAll();
        return CustomRolesService.getRole(dealer_id, edited.id!);
      },
      // Computed from the merged hours: this user may have opened them for the whole day, while a colleague has limited
      // them.
      finish: (next) => ({ ...next, all_day: same({ ...next, ...WHOLE_DAY }, next) }),
      write: (next) => CustomRolesService.updateRole(next),
    });
  /** If the answer to the creation was lost, the next try doesn't create a second role. */
  async function create(edited: CustomRole): Promise<CustomRole> {
    // The ids that exist before the creation tell a new role from an older one of the same name.
    // If 1102 and 1105 were there and the list now also has 1106 with this name, `find` picks
    // 1106.
    const sent = { role: copy(edited), others: (await readAll()).map(({ id }) => id) };
    const created = await createOnce(edited, sent, {
      like: ['role', dealer_id, edited.name],
      create: () => CustomRolesService.createRole(edited),
      find: async ({ role: { name }, others }) =>
        (await readAll()).find((one) => one.name === name && !others.includes(one.id)),
      // The form may have changed since the first try. With what was sent then noted as the last
      // read state, the update can tell these later edits apart.
      update({ id }, before) {
        edited.id = id;
        noteRead(edited, before.role);
        return update(edited);
      },
    });
    // With `isNew` off, a save that is repeated after a failure among the holders updates this
    // role and doesn't create another.
    Object.assign(edited, created, { isNew: false });
    noteRead(edited);
    return created;
  }

  async function write(): Promise<void> {
    const edited = role.value!;
    const joins = joining.value;
    // Asked before anything is written: if the user cancels, this throws and both the role and its
    // holders stay as they were.
    const takeFromLeaving = await askToLeave(edited, leaving.value);
    // Chosen before the save, because `create` switches `isNew` off.
    const done = edited.isNew ? 'Created' : 'Updated';
    const saving = edited.isNew ? create(edited) : update(edited);
    const saved = await named(`Unable to ${edited.isNew ? 'create' : 'update'} role: ${edited.name}`, saving);
    // The role must be saved first, as a new one has no id to assign before. If somebody can't be
    // given it, the others still are, but then this throws and nobody is taken from the role until
    // the next save.
    await forEachHolder(joins, async ({ id }) => {
      await giveRole(saved, id);
      holders.add(id);
    });
    // Also called for people whom a colleague has meanwhile taken out of the role, as they no
    // longer hold it either.
    await takeFromLeaving(({ id }) => holders.delete(id));
    alerts.push({ type: 'success', text: `${done} role: ${saved.name}` });
  }

  const editor = useEditor(form, {
    mayEdit: !isOwn && UserService.canEditPersonnel(),
    write,
    name: () => role.value?.name || 'The new role',
    failed: 'Unable to update the holders of this role',
    leave: toList,
  });
  return reactive({
    ...editor,
    role,
    people,
    isNew,
    isOwn,
    isTicked,
    tick(id: number, isOn: boolean): void {
      // The id is removed first in both cases, so ticking somebody twice doesn't list them twice.
      const others = chosen.ids.filter((one) => one !== id);
      choose(isOn ? [...others, id] : others);
    },
    // Undefined for somebody without a custom role, and also if looking it up failed.
    roleOf: (id: number) => roles.value.get(id),
  });
}
