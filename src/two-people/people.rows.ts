/*
 * Supplies the rows that check saves of app users, personnel and custom roles. Each opening
 * function sets up a screen's editor under a made-up address, waits until its data is there and
 * returns an object that the row's functions change, save and read. A test opens a row three
 * times: for the colleague, for the user and once more at the end, so `seen` reads a fresh opening
 * and not the editors that were changed.
 */
import { Customer } from '@/common/customers/customer';
import { useUserEdit } from '@/common/people/editor/user-edit';
import { UserService } from '@/common/session/user-service';
import { usePersonnelEdit } from '@/site/people/personnel/personnel-edit';
import { useCustomRoles } from '@/site/people/roles/custom-roles';
import { useCustomRolesEdit } from '@/site/people/roles/custom-roles-edit';
import { atPlace, form, hasRead, row } from './play';

async function openAppUser() {
  UserService.setCustomerInfo(new Customer({ id: 2001 }));
  const editor = atPlace('app.user.edituser', {}, () => useUserEdit(form, 41204, { leave: () => {} }));
  await Promise.all([hasRead(editor.reading), hasRead(editor.systems)]);
  return editor;
}

async function openPersonnel() {
  const editor = atPlace('app.dealer.personnel_edit', { user_id: '41008' }, () => usePersonnelEdit(form));
  await hasRead(editor.person);
  return editor;
}

async function openRole() {
  const editor = atPlace('app.dealer.personnel_custom_roles_edit', { role_id: '1107' }, () => useCustomRolesEdit(form));
  await hasRead(editor.role);
  // `hasRead` has waited until the value is defined, so the `!` holds. The rows change `role`
  // itself, while the save goes through the editor.
  return { editor, role: editor.role.value! };
}

export const rows = [
  row({
    what: 'rights of an app user',
    open: openAppUser,
    theirs: ({ rows: [first], grantClicked }) => grantClicked(first, 'arming_enabled', true),
    mine: ({ rows: [first], grantClicked }) => grantClicked(first, 'reports_enabled', false),
    save: (editor) => editor.save(),
    seen: ({ rows: [first] }) => [first.arming_enabled, first.reports_enabled],
    expected: [true, false],
  }),
  row({
    what: 'an administrator who gets a permission and then another level',
    open: openAppUser,
    theirs: ({ rows: [first], grantClicked }) => grantClicked(first, 'arming_enabled', true),
    // Giving up the level is expected to outdo the colleague's grant: they set `arming_enabled` to
    // true, yet false is read back.
    mine: ({ user, removeUserRoleActions }) => [(user.role = null), removeUserRoleActions()],
    save: (editor) => editor.save(),
    seen: ({ user, rows: [first] }) => [user.role, first.arming_enabled],
    expected: [null, false],
  }),
  row({
    what: 'name and address of an app user',
    open: openAppUser,
    // Written on `person` but read back from `user.email`, so the row also checks that the address
    // reaches the user's record.
    theirs: ({ person }) => (person.email_address = 'front@home.example.com'),
    mine: ({ person }) => (person.first_name = 'Front'),
    save: (editor) => editor.save(),
    seen: ({ person, user }) => [person.first_name, user.email],
    expected: ['Front', 'front@home.example.com'],
  }),
  row({
    what: 'name of an app user, corrected at once',
    open: openAppUser,
    theirs: ({ person }) => (person.last_name = 'Marshal'),
    mine: ({ person }) => (person.last_name = 'Marshall'),
    save: (editor) => editor.save(),
    seen: ({ person }) => person.last_name,
    expected: 'Marshall',
  }),
  row({
    what: 'personnel',
    open: openPersonnel,
    // Assigned on the editor, because with `displayRole` destructured as a parameter the
    // assignment would only change a local variable.
    theirs: (editor) => (editor.displayRole = 1105),
    mine: ({ thisUser }) => (thisUser.first_name = 'Sally'),
    save: (editor) => editor.save(),
    seen: ({ thisUser, displayRole }) => [thisUser.first_name, displayRole],
    expected: ['Sally', 1105],
  }),
  row({
    what: 'personnel, with two choices of a role: the later one counts',
    open: openPersonnel,
    // The user's save must replace 1105 with 'operator' but leave 'Sally', a name the user's own
    // editor was opened without.
    theirs: (editor) => [(editor.displayRole = 1105), (editor.thisUser.first_name = 'Sally')],
    mine: (editor) => (editor.displayRole = 'operator'),
    save: (editor) => editor.save(),
    seen: ({ thisUser, displayRole }) => [thisUser.first_name, displayRole],
    expected: ['Sally', 'operator'],
  }),
  row({
    what: 'custom role',
    open: openRole,
    theirs: ({ role }) => {
      useCustomRoles(role).allDay = true;
      role.user_auth_permissions.arming = true;
    },
    mine: ({ role }) => Object.assign(role, { name: 'Evening', end_time: '2000-01-01T18:00:00.000Z', sunday: true }),
    save: ({ editor }) => editor.save(),
    // The times become strings such as '1 00:00:00 18:00:00', sorted so that the order in which
    // the days come back doesn't matter. The end is the user's 18:00, without the date it was set
    // with.
    seen: ({ role: { name, user_auth_permissions, user_auth_times } }) => [
      name,
      user_auth_permissions.arming,
      user_auth_times.map(({ day_of_week, start_time, end_time }) => `${day_of_week} ${start_time} ${end_time}`).sort(),
    ],
    expected: ['Evening', true, ['1 00:00:00 18:00:00', '2 00:00:00 18:00:00', '3 00:00:00 18:00:00']],
  }),
];
