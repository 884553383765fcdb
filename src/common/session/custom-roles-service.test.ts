/*
 * Runs `CustomRolesService` against a test cloud and checks both its results and the calls it
 * makes. `transport.send` notes each request in a short form in `asked` before passing it on,
 * which shows when a cache answers and in which order a role and its hours are saved. Services and
 * cloud are reset before each test, and the notes are cleared after the sign-in. The first tests
 * need no cloud: they check how lists of rights become the choices of the editor and back.
 */
import { transport } from '@/common/api/http';
import type { RoleKey } from '@/common/api/role-keys';
import { copy } from '@/common/lib/model';
import { resetServices } from '@/common/lib/service';
import { beforeEach, expect, test, vi } from 'vitest';
import { testCloud } from '../../../cloud/core/testing';
import type { CustomRole } from './custom-role';
import { CustomRolesService } from './custom-roles-service';
import { toLevels, withLevels } from './role-levels';

const { fetch, turn, as } = testCloud();
const asked: string[] = [];
transport.send = (request) => {
  // Keeps the method and what follows the last "/roles" in the path, with ids of five digits or
  // more as N. Role ids have four digits and stay readable: reading role 1102 gives "GET /1102",
  // and reading the list gives "GET " with nothing after it.
  asked.push(`${request.method} ${new URL(request.url).pathname.replace(/.*\/roles/, '').replace(/\d{5,}/, 'N')}`);
  return fetch(request);
};

/**
 * Sets just the token of the transport, as the service under test gets dealer and user ids as
 * arguments.
 */
async function signIn(email: string) {
  transport.auth_token = (await as(email)).user.authentication_token;
}
beforeEach(async () => {
  resetServices();
  await turn('reset');
  await signIn('admin@example.com');
  asked.length = 0;
});

/**
 * Rights that aren't named are missing from the result, not false.
 */
const rights = (text: string) =>
  Object.fromEntries(text.split(' ').map((key) => [key, true])) as Partial<Record<RoleKey, boolean>>;

// Rights that match no choice exactly, like viewing and editing customers without adding, give an
// empty level. Saving this must leave them as they are. Deleting without adding still counts as
// the highest choice, so a level can stand for more than what is held.
test.each([
  ['customers', 'customers_view customers_edit customers_delete', 'View, Edit & Delete'],
  ['customers', 'customers_add customers_view customers_edit', 'View & Edit'],
  ['customers', 'customers_view customers_edit', ''],
  ['customers', 'arming', 'Hidden'],
  ['personnel', 'personnel_view personnel_edit personnel_add', ''],
  ['personnel', 'personnel_view personnel_edit personnel_delete', 'View, Edit & Delete'],
  ['included_features', 'included_features_view included_features_edit', 'View & Edit'],
  ['included_features', 'arming', ''],
  ['cellular', 'cellular_view cellular_activate', 'View & Activate'],
  ['cellular', 'cellular_activate cellular_deactivate', ''],
])('%s with %s shows "%s", and saving takes nothing away', (group, held, level) => {
  const levels = toLevels(rights(held));
  expect(levels[group]).toBe(level);
  // `toMatchObject` lets further rights appear, but fails if one that was held has been lost.
  expect(withLevels(rights(held), { [group]: level })).toMatchObject(rights(held));
});

test('a choice sets all rights of its group, also those that no list reads', () => {
  // The input names one right of the group, yet all four come back as false. `arming` belongs to
  // another group and stays.
  expect(withLevels(rights('user_codes_add arming'), { user_codes: 'Hidden' })).toEqual({
    user_codes_add: false,
    user_codes_view: false,
    user_codes_edit: false,
    user_codes_delete: false,
    arming: true,
  });
});

test('a role keeps its hours and days on the way through a screen', async () => {
  const role = await CustomRolesService.getRole(741, '1102');
  expect(role).toMatchObject({
    all_day: false,
    start_time: '2000-01-01T08:00:00.000Z',
    end_time: '2000-01-01T17:00:00.000Z',
    sunday: false,
    monday: true,
  });
  // The whole role goes in, as the screen holds it, with just the name changed.
  const updated = await CustomRolesService.updateRole({ ...role, name: 'Print' });
  expect(updated).toEqual({ ...role, name: 'Print' });
  // Hours and days are the same as before, so there is no call for times, not even for the
  // template of a day.
  expect(asked).toEqual(['GET /1102', 'PUT /1102']);
});

test('other hours and days are changed before the role is saved', async () => {
  const role = await CustomRolesService.getRole(741, 1102);
  // Changes all three kinds at once: new hours for the days that stay, one day more and one day
  // less.
  const wanted = { ...role, start_time: '2000-01-01T09:00:00.000Z', saturday: true, tuesday: false };
  const updated = await CustomRolesService.updateRole(wanted);
  expect(updated).toMatchObject({ start_time: wanted.start_time, saturday: true, tuesday: false, monday: true });
  // The cloud counts days from 1 for Sunday. Monday to Friday were 2 to 6; without Tuesday (3) and
  // with Saturday (7) this leaves 2, 4, 5, 6 and 7.
  expect(updated.user_auth_times.map(({ day_of_week }) => day_of_week)).toEqual([2, 4, 5, 6, 7]);
  expect(asked.at(-1)).toBe('PUT /1102');
});

test('a day that could not be taken away is told, not passed over', async () => {
  vi.spyOn(console, 'debug').mockReturnValue();
  const role = await CustomRolesService.getRole(741, 1102);
  await turn('calls', { path: '/times/', method: 'DELETE', status: 500 });
  const saving = CustomRolesService.updateRole({ ...role, name: 'Print', tuesday: false });
  // The rejection comes after the role has been stored, so it doesn't mean that nothing was saved.
  await expect(saving).rejects.toMatchObject({ name: 'HoursNotSaved', days: ['Tuesday'] });
  // Reads from the cloud, since `updateRole` marks the cache as outdated even when it fails. The
  // new name is there, and so is the Tuesday that could not be removed.
  expect(await CustomRolesService.getRole(741, 1102)).toMatchObject({ name: 'Print', tuesday: true });
});

test.each([
  ['technician', 1, { programming_view: true, programming_edit: false, programming_delete: false }],
  ['custom', 3, { programming_view: true, programming_edit: true, programming_delete: true }],
] as const)('a new %s role', async (_, kind, programming) => {
  // The service keeps the template for the next new role, so the test changes a copy.
  const role: CustomRole = copy(await CustomRolesService.getNewRoleTemplate(741, kind));
  expect(role).toMatchObject({ name: 'New Role', isNew: true });
  Object.assign(role, { monday: true, friday: true, start_time: '2000-01-01T08:00:00.000Z' });
  role.end_time = '2000-01-01T17:00:00.000Z';
  Object.assign(role.user_auth_permissions, {
    programming_view: true,
    programming_edit: true,
    programming_delete: true,
  });
  // Contradicts the three rights set above on purpose. For a technician's role the choice in the
  // list wins, so editing and deleting become false. For kind 3 the single rights win and all
  // three stay true.
  role.GUIPermissions!.programming = 'View Only';
  asked.length = 0;
  const created = await CustomRolesService.createRole(role);
  expect(asked).toEqual(['GET /times/new', 'POST ']);
  // Monday and Friday become 2 and 6, and the one pair of hours of the screen is written to both
  // days, without its date.
  expect(created.user_auth_times).toMatchObject([
    { day_of_week: 2, start_time: '08:00:00', end_time: '17:00:00' },
    { day_of_week: 6, start_time: '08:00:00', end_time: '17:00:00' },
  ]);
  expect(created.user_auth_permissions).toMatchObject(programming);
  // The result is built from the cloud's answer, which doesn't carry the mark of the unsaved role.
  expect(created.isNew).toBeUndefined();
});

test('the roles of a dealer are asked for once, and again after a change', async () => {
  await signIn('kvr.admin@example.org');
  asked.length = 0;
  const [role] = await CustomRolesService.getRoles(741);
  await CustomRolesService.getRoles('741');
  // `toBe` asks for the very same object: roles from the cache are shared, not copied.
  expect(await CustomRolesService.getRole(741, String(role.id))).toBe(CustomRolesService.cachedRoles[0]);
  expect(asked).toEqual(['GET ']);
  expect(await CustomRolesService.getRoles(381)).toEqual([]);
  expect(await CustomRolesService.getRoles(741)).not.toEqual([]);
  // One call for the first list, one for dealer 381 and one more for 741, as the cache holds a
  // single dealer and was given up for 381.
  expect(asked).toHaveLength(3);
});

test('a late answer does not put one dealer’s roles under another’s id', async () => {
  await signIn('kvr.admin@example.org');
  await turn('calls', { path: '/741/roles', wait: 0.05 });
  // Not awaited, so that this answer is still on its way when the other dealer is asked for.
  const late = CustomRolesService.getRoles(741);
  await CustomRolesService.getRoles(381);
  // The late caller still gets the roles it asked for. They just don't enter the cache, which
  // belongs to 381 by now.
  expect(await late).not.toEqual([]);
  expect(await CustomRolesService.getRoles(381)).toEqual([]);
});

test('a role is given and taken back; who has none has null', async () => {
  const role = await CustomRolesService.getRole(741, 1105);
  await CustomRolesService.assignRoleToUsers(role, { id: 41008 });
  expect(await CustomRolesService.getUserRole(741, 41008)).toMatchObject({ id: 1105 });
  await CustomRolesService.removeRoleFromUsers(role, [{ id: 41008 }]);
  expect(await CustomRolesService.getUserRole(741, 41008)).toBeNull();
  // Refused before any call is made, because a role without an id has not been saved yet.
  await expect(CustomRolesService.assignRoleToUsers({ ...role, id: undefined }, [])).rejects.toBe(
    'Not valid parameters',
  );
  await turn('calls', { path: '/users/', status: 500 });
  // Any failure other than 404 must stay a failure. Read as null, it would make a user with a
  // custom role look like one without limits.
  await expect(CustomRolesService.getUserRole(741, 41008)).rejects.toMatchObject({ status: 500 });
});

test('a system that another technician has claimed answers with 410', async () => {
  await signIn('van+3@example.com');
  await CustomRolesService.claimSystem(741, 2002, 5014);
  expect(await CustomRolesService.claimedSystems(741, 41004)).toEqual([{ panel_id: 5014 }]);
  // System 5013 is already claimed in the data of the test cloud, while 5014 was free.
  await expect(CustomRolesService.claimSystem(741, 2002, 5013)).rejects.toMatchObject({ status: 410 });
});

// Technicians may have one even without `user_auth_id`; other roles of a dealer need the id. A
// customer never may, nor a user without a role.
test.each([
  [{ accessible_type: 'Dealer', role: 'technician' }, true],
  [{ accessible_type: 'Dealer', role: 'admin' }, false],
  [{ accessible_type: 'Dealer', role: 'admin', user_auth_id: 7 }, true],
  [{ accessible_type: 'Customer', role: 'admin', user_auth_id: 7 }, false],
  [{ accessible_type: 'Dealer', user_auth_id: 7 }, false],
] as const)('%o may have a custom role: %s', (user, expected) => {
  expect(CustomRolesService.mayHaveCustomRole(user)).toBe(expected);
});
