/*
 * Plays an office that changes roles, custom roles or features of a dealer while another user is
 * signed in, and checks what `updateRights` reports and which rights the screens then show. The
 * program's calls go through `transport.send` to a test cloud, while the office calls that cloud
 * directly and so leaves the signed-in user of `UserService` alone. `standing` sums up the current
 * rights in one line of text, which the tests compare before and after. Cloud, services and
 * transport are set up afresh before each test, so changed roles don't carry over.
 */
import { transport } from '@/common/api/http';
import type { RoleKey } from '@/common/api/role-keys';
import { resetServices } from '@/common/lib/service';
import { LoginService } from '@/common/sign-in/login-service';
import { beforeEach, expect, test, vi } from 'vitest';
import { testCloud } from '../../../cloud/core/testing';
import { updateRights } from './current-user';
import { UserService } from './user-service';
import { watch } from 'vue';

const { fetch, as, turn } = testCloud();
let office: Awaited<ReturnType<typeof as>>;

const ROLES = 'dealerApiUrl/api/v1/dealers/741/roles';
/**
 * The keys are also the first part of the users' sign-in names, from which `signIn` builds the
 * whole name.
 */
const IDS = { admin: 41001, operator: 41002, tech: 41003, 'van+3': 41004, office: 41006 } as const;
type Who = keyof typeof IDS;

/**
 * Takes the token from the test cloud instead of sending a password. `login` has to come first, as
 * it hands over the token before the user's own record is read.
 */
async function signIn(who: Who): Promise<void> {
  const { user } = await as(`${who}@example.com`);
  UserService.login(user.email, user.authentication_token);
  await LoginService.signInDealerUser(await LoginService.getMyInformation());
}

/** What the office can do, in the order in which the site does it. */
const standard = (who: Who, role: string) => office('PUT', `apiUrl/v2/users/${IDS[who]}`, { user: { role } });
/**
 * The body is a list of `{ user: { id } }`, the same shape that `CustomRolesService` sends when it
 * assigns a role.
 */
const give = (who: Who, role: number) => office('PUT', `${ROLES}/${role}/add/users`, [{ user: { id: IDS[who] } }]);
const take = (who: Who, role: number) => office('PUT', `${ROLES}/${role}/remove/users`, [{ user: { id: IDS[who] } }]);
/**
 * Sends the whole role back with the changes merged in. `rights` go into its permissions, while
 * `more` is spread last and so replaces fields of the role itself: `edit(1101, {}, { limit_entity:
 * true })` leaves the permissions alone.
 */
async function edit(id: number, rights: Partial<Record<RoleKey, boolean>>, more: object = {}) {
  const { data: role } = await office('GET', `${ROLES}/${id}`);
  Object.assign(role.user_auth_permissions, rights);
  await office('PUT', `${ROLES}/${id}`, { ...role, ...more });
}

beforeEach(async () => {
  vi.spyOn(console, 'debug').mockReturnValue();
  resetServices();
  // Needed before each test, because `meanwhile` puts its own function here and restores this one
  // only when its path has been called.
  transport.send = fetch;
  await turn('reset');
  office = await as('kvr.admin@example.org');
});

/** The user's role as the screens show it, and some rights that depend on it. */
const standing = () => {
  // Read from the service at each call, so `watch` can also use this function as its source.
  const { user } = UserService;
  const rights = [
    UserService.canDeleteSystems() && 'deletes',
    UserService.canViewPersonnel() && 'personnel',
    UserService.canEditCustomers() && 'edits',
    UserService.userHasSystemCheckInRestriction() && 'claims',
    UserService.enabledCompanyStore() && 'store',
  ];
  // Drops refused rights, and the name of a custom role where there is none: a plain technician
  // gives "technician, edits, store".
  return [user?.role, user?.customRole?.name, ...rights].filter(Boolean).join(', ');
};

// Each row holds the text of `standing` before and after one change by the office. In the first
// row the user becomes an operator and then loses role 1103, so the name "Office" and the rights
// to delete and to see personnel disappear together.
test.each<[what: string, who: Who, before: string, change: () => Promise<unknown>, after: string]>([
  [
    'a custom role is taken away',
    'office',
    'admin, Office, deletes, personnel, edits, store',
    async () => (await standard('office', 'operator'), await take('office', 1103)),
    'operator, edits, store',
  ],
  [
    'a first one is given',
    'tech',
    'technician, edits, store',
    () => give('tech', 1102),
    'technician, Print Only, store',
  ],
  [
    'it is changed',
    'office',
    'admin, Office, deletes, personnel, edits, store',
    () => edit(1103, { personnel_view: false, systems_delete: false }),
    'admin, Office, edits, store',
  ],
  [
    'it is replaced',
    'office',
    'admin, Office, deletes, personnel, edits, store',
    () => give('office', 1105),
    'admin, View Only, personnel, store',
  ],
  [
    'it wants claims from now on',
    'van+3',
    'technician, Check-in Crew, edits, store',
    () => edit(1101, {}, { limit_entity: true }),
    'technician, Check-in Crew, edits, claims, store',
  ],
  [
    'an administrator becomes an operator',
    'admin',
    'admin, deletes, personnel, edits, store',
    () => standard('admin', 'operator'),
    'operator, edits, store',
  ],
  [
    'an operator becomes an administrator',
    'operator',
    'operator, edits, store',
    () => standard('operator', 'admin'),
    'admin, deletes, personnel, edits, store',
  ],
  [
    'a technician becomes an accountant',
    'tech',
    'technician, edits, store',
    () => standard('tech', 'accountant'),
    'accountant, store',
  ],
  [
    'a feature of the dealer is switched off',
    'tech',
    'technician, edits, store',
    () => office('PUT', 'apiUrl/v2/dealers/741', { dealer: { company_store: false } }),
    'technician, edits',
  ],
])('the office changes rights while the program is open: %s', async (_, who, before, change, after) => {
  // The row for this user switches `limit_entity` on. It has to be off at sign-in, or "claims"
  // would be there from the start and nothing would change.
  if (who === 'van+3') await edit(1101, {}, { limit_entity: false });
  await signIn(who);
  expect(standing()).toBe(before);
  // Nothing has changed yet, so this must be false. Without this line, an `updateRights` that
  // reports a change at every call would pass too.
  expect(await updateRights()).toBe(false);
  await change();
  // The elements are evaluated from left to right, so `standing` is read after the update has
  // ended.
  expect([await updateRights(), standing()]).toEqual([true, after]);
});

/** Does something once the cloud has answered the next call to `path`, and before the program gets the answer. */
function meanwhile(path: string, work: () => Promise<unknown>): void {
  transport.send = async (request) => {
    // The answer is fetched before `work` runs, so it holds the state from before the change.
    const answer = await fetch(request);
    if (request.url.includes(path)) {
      // Restored before `work` begins, as `work` may itself call the same path, like the sign-in
      // of another user below, and would otherwise start itself again.
      transport.send = fetch;
      await work();
    }
    return answer;
  };
}

test('who loses a custom role never looks like an administrator without limits, not even for a moment', async () => {
  await signIn('office');
  const seen: string[] = [];
  // With `flush: 'sync'` the callback runs at each change. The default would gather changes, and a
  // short wrong state could go unseen.
  const stop = watch(standing, (now) => seen.push(now), { flush: 'sync' });
  // The first answer still says admin, but by the time the custom role is asked for it is gone.
  // The two don't fit together, so `addRole` reads both again and finds an operator.
  meanwhile('about_me', async () => (await standard('office', 'operator'), await take('office', 1103)));
  await updateRights();
  stop();
  // A single entry shows that the user was replaced in one step. An admin without the custom role
  // would have shown up as an entry before it.
  expect(seen).toEqual(['operator, edits, store']);
});

test('an answer for the user before does not count for the next one', async () => {
  await signIn('admin');
  meanwhile('about_me', () => signIn('tech'));
  // The call rejects here before `updateRights` reaches its own check of the session, which would
  // return false.
  await expect(updateRights()).rejects.toBe('STALE_STATE_CALL');
  expect(standing()).toBe('technician, edits, store');
});

// In the first row the user's record still arrives and the call for the custom role fails. Even so
// nothing of the new record may be stored, since the rights would then lack the limits of the
// role.
test.each([
  ['the cloud does not answer', () => turn('calls', { path: '/roles/users/', status: 0 }), -1],
  ['the session has ended', () => turn('session', { email: 'office@example.com', action: 'lock' }), 401],
  ['the user was deleted', () => office('DELETE', `apiUrl/v2/users/${IDS.office}`), 401],
])('the rights stay as they were when %s', async (_, trouble, status) => {
  await signIn('office');
  const before = standing();
  await trouble();
  await expect(updateRights()).rejects.toMatchObject({ status });
  expect(standing()).toBe(before);
});
