/*
 * Tests the rules, the editor and the handing out of custom roles through the app's own services,
 * with `testCloud` answering the requests. Before each test the cloud is reset, the transport is
 * pointed at it, and an admin of dealer 741 signs in. The transport also notes each path in
 * `asked`, so a test can check what was requested and not only what came back. Tests that need
 * another user call `signIn` again, which starts `asked` afresh.
 */
import { testCloud } from '../../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import { ROLE_KEYS } from '@/common/api/role-keys';
import { DealerService } from '@/common/customers/dealer-service';
import type { CustomRole } from '@/common/session/custom-role';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { withLevels } from '@/common/session/role-levels';
import { UserService } from '@/common/session/user-service';
import { atPlace, form, hasRead } from '@/two-people/play';
import { beforeEach, expect, test } from 'vitest';
import { reactive } from 'vue';
import { giveRole } from '../role-holders';
import { useRolesOfPeople } from '../roles-of-people';
import { useCustomRoles } from './custom-roles';
import { useCustomRolesEdit } from './custom-roles-edit';
import { forEachHolder } from './leave-role';
import { APPLICATIONS, faultOf, hintsFor, kindOf, PERMISSIONS } from './role-fields';

const { fetch, as, turn } = testCloud();
/**
 * Shared by all tests here. The transport adds to it, while `signIn` and some tests put a new
 * array in its place, so the transport has to read the variable on each request instead of keeping
 * the array.
 */
let asked: string[] = [];

async function signIn(email: string, dealer: number): Promise<void> {
  const { user } = await as(email);
  // Ends the former session first, as a test may sign in a second time after `beforeEach` has done
  // so.
  UserService.logout();
  UserService.login(user.email, user.authentication_token);
  UserService.enterDealer(new DealerService({ dealer_id: dealer }));
  // Comes last, so that requests made while signing in don't count in the test.
  asked = [];
}
beforeEach(async () => {
  await turn('reset');
  transport.send = (request) => {
    // Keeps the path without host and query, so that a test can compare its last segment.
    asked.push(new URL(request.url).pathname);
    return fetch(request);
  };
  await signIn('admin@example.com', 741);
});
/**
 * A copy for each call, reactive like the role in an editor. It is shallow: nested objects such as
 * `user_auth_permissions` are still those that the service returned.
 */
const role = async (id: number) => reactive({ ...(await CustomRolesService.getRole(741, id)) });

// Each change is laid over role 1107, which has no fault of its own, as the first row shows. It is
// valid on Monday and Tuesday only, so switching off these two leaves no day, and a start at 22:00
// is not before its end.
test.each<[fault: string, change: Partial<CustomRole>]>([
  ['', {}],
  ['At least 1 Application is required', { user_auth_permissions: { customers_view: true } }],
  ['No day selected', { monday: false, tuesday: false }],
  ['The start and end time are not valid', { start_time: '2000-01-01T22:00:00.000Z' }],
])('a role that nobody could use is recognised: "%s"', async (fault, change) => {
  expect(faultOf({ ...(await role(1107)), ...change })).toBe(fault);
});

// `change` edits the role in place and its result is ignored, so a row can be a bare assignment.
// The second and third rows make the same change but ask for different headings, because one
// missing right is explained wherever something depends on it.
test.each<[what: string, id: number, change: (role: CustomRole) => unknown, heading: string, hints: string[]]>([
  ['enough for all', 1106, () => {}, PERMISSIONS, []],
  [
    'systems, but no programming',
    1106,
    ({ user_auth_permissions }) => (user_auth_permissions.programming_view = false),
    PERMISSIONS,
    ['To change the account of a connected panel or replace it, this role also needs "Full / Fast Programming".'],
  ],
  [
    'automation, but no programming',
    1106,
    ({ user_auth_permissions }) => (user_auth_permissions.programming_view = false),
    'System Programming',
    ['To see automations, this role also needs "Full / Fast Programming".'],
  ],
  [
    'user codes to be revealed, but no users',
    1106,
    ({ GUIPermissions }) => (GUIPermissions!.user_codes = 'Hidden'),
    'System Programming',
    ['To see user codes, this role also needs "Users: View Only".'],
  ],
  [
    'SIMs, but no systems to edit, for technicians',
    1101,
    ({ GUIPermissions }) =>
      Object.assign(GUIPermissions!, {
        systems: 'View Only',
        included_features: 'View Only',
        add_on_features: 'View Only',
      }),
    PERMISSIONS,
    ['To activate SIMs, this role also needs "Systems: View & Edit".'],
  ],
])('the editor tells what a role still needs: %s', async (_, id, change, heading, hints) => {
  // A deep copy, as the rows change nested objects, which the shallow copy made by `role` would
  // share with the service's result.
  const edited = structuredClone(await CustomRolesService.getRole(741, id));
  change(edited);
  expect(hintsFor(edited, heading)).toEqual(hints);
});

/** The rights that the editor can grant to a role of this kind. */
async function grantable(kind: 1 | 3): Promise<Set<string>> {
  // `kindOf` reads nothing but `parent_user_auth_id`, so any role could serve as the base here.
  const { areas, switches } = kindOf({ ...(await role(1107)), parent_user_auth_id: kind });
  // Tries each choice by itself. The result is the union of what single choices grant, not what
  // some combination of them would.
  const levels = areas.flatMap(({ area, choices }) => choices.map((choice) => withLevels({}, { [area]: choice })));
  const chosen = levels.flatMap((rights) => ROLE_KEYS.filter((key) => rights[key]));
  // These rights have fields outside `KINDS`. They are added for kind 3 only, which is why the
  // list for technicians below begins with them.
  const always = kind === 3 ? [...Object.values(APPLICATIONS), 'enforce_ip_whitelist'] : [];
  return new Set([...chosen, ...Object.values(switches).flatMap((group) => Object.values(group)), ...always]);
}

// The lists are exact: a new key in `ROLE_KEYS` fails the row of each kind that has no field for
// it, until it gets one or is listed here. They must also follow the order of `ROLE_KEYS`, because
// arrays are compared in order.
test.each([
  [
    'technicians',
    1,
    `tradewell fieldkit enforce_ip_whitelist customers_delete systems_delete
    personnel_view personnel_edit personnel_delete personnel_add user_codes_view user_codes_edit user_codes_delete
    user_codes_add schedules_view schedules_edit schedules_delete schedules_add profiles_view profiles_edit
    profiles_delete profiles_add customers_list_view dealer_settings_view receivers_view temp_customer_user_view
    sensor_reset_view service_request_dashboard_view move_systems remote_update_view bulk_update_view
    remote_update_dashboard_view business_analytics_view reporting_analytics_view promo_depot_view billing_view
    system_analytics_view cellular_sunset_view print_programming_view default_programming_view mass_programming_view
    automation_view user_codes_reveal arming create_payments`,
  ],
  [
    'others',
    3,
    `programming_add programming_edit programming_delete included_features_view included_features_edit
    add_on_features_view add_on_features_edit create_payments`,
  ],
] as const)(
  'a role for %s can grant every right but those that are not for them',
  async (_people, kind, notForThem) => {
    const can = await grantable(kind);
    expect(ROLE_KEYS.filter((key) => !can.has(key))).toEqual(notForThem.split(/\s+/));
  },
);

test('the former hours return after "All Day"; a role that was always valid all day needs new ones', async () => {
  // Role 1107 has hours, and its start at 09:00 has to come back. Role 1105 has none to return to,
  // so its start must be empty.
  for (const [id, start_time] of [
    [1107, '2000-01-01T09:00:00.000Z'],
    [1105, ''],
  ] as const) {
    const edited = await role(id);
    const times = useCustomRoles(edited);
    times.allDay = true;
    times.allDay = false;
    expect(edited).toMatchObject({ all_day: false, start_time });
  }
});

test('custom roles are requested only for people who may have one that is not in the list', async () => {
  const people = async (dealer: number) => (await new DealerService().getPersonnel(dealer)).map(({ user }) => user);
  const [own, roles] = [await people(741), await CustomRolesService.getRoles(741)];
  // Forgets the requests for people and roles, so that only those of `useRolesOfPeople` are
  // counted.
  asked = [];
  const held = await useRolesOfPeople(741)(own, roles);
  expect([held.get(41004)?.name, held.get(41006)?.name, held.get(41003)]).toEqual([
    'Check-in Crew',
    'Office',
    undefined,
  ]);
  // The last segment of each path is the person's id. 41004 and 41006 are absent because their
  // roles were in the list; 41003 was asked for and still has none, as checked above.
  expect(asked.map((path) => path.split('/').at(-1))).toEqual(['41003', '41012']);

  await signIn('admin@example.net', 381);
  const strangers = await people(381);
  asked = [];
  await useRolesOfPeople(381)(strangers, []);
  // The count of 100 shows that there really were people to look up; with an empty list, no
  // requests would prove nothing.
  expect([strangers.length, asked]).toEqual([100, []]);
});

test('who may not give somebody a role is told why', async () => {
  await signIn('office@example.com', 741);
  const sal = { id: 41008, email: 'sales@example.com' };
  const wider = await role(1106);
  // The pattern includes the address, as the message has to say which holder was refused and not
  // only why.
  await expect(forEachHolder([sal], ({ id }) => giveRole(wider, id))).rejects.toThrow(
    /sales@example.com.*must be a custom role that allows no more than yours/i,
  );
});

test('the editor opens with the role as it is now, not as the list had it', async () => {
  // Reads the list before the change, so that the app has already seen the older description.
  await CustomRolesService.getRoles(741);
  const ada = await as('admin@example.com');
  const path = 'dealerApiUrl/api/v1/dealers/741/roles/1107';
  // Changes the role directly in the cloud, past `CustomRolesService`, so the app isn't told. The
  // whole role is sent back with one property replaced.
  await ada('PUT', path, { ...(await ada('GET', path)).data, description: 'Two days a week' });
  const params = { role_id: '1107' };
  const editor = atPlace('app.dealer.personnel_custom_roles_edit', params, () => useCustomRolesEdit(form));
  await hasRead(editor.role);
  expect(editor.role.value!.description).toBe('Two days a week');
});
