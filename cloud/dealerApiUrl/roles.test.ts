/*
 * Tests roles, claims on systems and the list of allowed addresses by sending requests to a
 * simulated cloud as different users. Each test gets a new cloud, so roles created, claims made or
 * a clock moved in one can't affect the next. The ids in the paths and the expected states belong
 * to the data the cloud starts with.
 */
import { beforeEach, expect, test } from 'vitest';
import { testCloud } from '../core/testing';

/**
 * The first cloud only gives the variable its type; each test runs on the one made in beforeEach.
 */
let cloud = testCloud();
beforeEach(() => {
  cloud = testCloud();
});
const ROLES = 'dealerApiUrl/api/v1/dealers/741/roles';

test('a role is created with its days, given to a user, can not be deleted meanwhile, and is taken back', async () => {
  const ada = await cloud.as('admin@example.com');
  const { data: template } = await ada('GET', `${ROLES}/new/3`);
  const { data: time } = await ada('GET', `${ROLES}/times/new`);
  // Two entries, so that one can be deleted later and one is left.
  const user_auth_times = [2, 6].map((day_of_week) => ({ ...time, day_of_week, start_time: '08:00:00' }));
  const { data: role } = await ada('POST', ROLES, { ...template, name: 'Mondays', user_auth_times });
  // The arrays must have equal length, so this also proves there are exactly two entries. The
  // first must carry the id of the new role, which was not known when the hours were sent.
  expect(role).toMatchObject({ dealer_id: 741, user_auth_times: [{ user_auth_id: role.id }, { day_of_week: 6 }] });

  // The user has no role yet, which shows that the role found further down comes from the PUT.
  expect((await ada('GET', `${ROLES}/users/41008`)).status).toBe(404);
  expect((await ada('DELETE', `${ROLES}/${role.id}/times/${role.user_auth_times[1].id}`)).status).toBe(200);
  await ada('PUT', `${ROLES}/${role.id}/add/users`, [{ user: { id: 41008 } }]);
  // One empty object matches a list of exactly one entry, so the deleted hours are really gone.
  expect((await ada('GET', `${ROLES}/users/41008`)).data).toMatchObject({ id: role.id, user_auth_times: [{}] });
  expect((await ada('DELETE', `${ROLES}/${role.id}`)).status).toBe(422);
  await ada('PUT', `${ROLES}/${role.id}/remove/users`, [{ user: { id: 41008 } }]);
  expect((await ada('GET', `${ROLES}/users/41008`)).status).toBe(404);
  expect((await ada('DELETE', `${ROLES}/${role.id}`)).status).toBe(200);
});

test('a claimed system can not be claimed by others until the claim ends', async () => {
  const milo = await cloud.as('van+3@example.com');
  const claim = async () => (await milo('PUT', `${ROLES}/customers/2002/panels/5013/claim`, {})).status;
  expect(await claim()).toBe(410);
  // Moves the clock nine hours ahead, 32,400,000 milliseconds, by which time the other user's
  // claim has ended.
  await cloud.turn('clock', { now: String(Date.now() + 9 * 3_600_000) });
  expect(await claim()).toBe(200);
  expect((await milo('GET', `${ROLES}/users/41004/panels/claims`)).data).toEqual([{ panel_id: 5013 }]);
});

// The last and the first second of a day are the edges of the hours 00:00:00 to 23:59:59, and both
// must count as inside.
test.each(['23:59:59', '00:00:00'])('a role for whole days holds at %s', async (time) => {
  const olga = await cloud.as('office@example.com');
  // Without a zone the text is read as local time of the machine that runs the test.
  await cloud.turn('clock', { now: String(new Date(`2027-03-04T${time}`).getTime()) });
  expect((await olga('GET', 'apiUrl/v2/customers/2002')).status).toBe(200);
});

test.each([
  ['203.0.113.10', 741, true],
  ['203.0.113.99', 741, false],
])('the allow list says whether %s may enter', async (address, dealer, isAllowed) => {
  const olga = await cloud.as('office@example.com');
  // The key is the address, a backslash and the dealer in Base64. It is encoded again because
  // Base64 can contain a slash, which would split the path.
  const key = encodeURIComponent(btoa(`${address}\\${dealer}`));
  expect((await olga('POST', `dealerApiUrl/api/v1/Velsor/Checklist/${key}`, {})).data).toBe(isAllowed);
});

test('an address can be allowed only once', async () => {
  const ada = await cloud.as('admin@example.com');
  const add = (IpAddress: string) =>
    ada('POST', 'dealerApiUrl/api/v1/Dealer/741/WhiteListIp', { IpAddress, Description: 'Home' });
  expect((await add('203.0.113.010')).status).toBe(409);
  expect((await add('203.0.113.300')).status).toBe(422);
  expect((await add('203.0.113.12')).status).toBe(201);
});

test('nobody can free themselves from their own role', async () => {
  const olga = await cloud.as('office@example.com');
  const ada = await cloud.as('admin@example.com');
  const { data: own } = await olga('GET', `${ROLES}/1103`);
  const [time] = own.user_auth_times;
  const holders = [{ user: { id: 41006 } }];
  // Different ways to escape a role's limits: widen its rights, drop its hours, leave it, switch
  // to another role, or delete the login.
  const tries = [
    ['PUT', `${ROLES}/1103`, { user_auth_permissions: { user_codes_reveal: true } }],
    ['DELETE', `${ROLES}/1103/times/${time.id}`],
    ['PUT', `${ROLES}/1103/remove/users`, holders],
    ['PUT', `${ROLES}/1106/add/users`, holders],
    ['DELETE', 'apiUrl/v2/users/41006'],
  ] as const;
  for (const [method, path, body] of tries) expect((await olga(method, path, body)).status).toBe(403);
  // The same request succeeds for an administrator, so the refusals depend on who asks and not on
  // the request.
  expect((await ada('PUT', `${ROLES}/1103/remove/users`, holders)).status).toBe(200);
});

// Hours can't run past midnight, as the end must be later than the start on the same day.
test.each([
  ['22:00:00', '06:00:00', 422],
  ['06:00:00', '22:00:00', 201],
])('hours from %s to %s: %i', async (start_time, end_time, status) => {
  const ada = await cloud.as('admin@example.com');
  const time = { day_of_week: 2, start_time, end_time };
  expect((await ada('POST', `${ROLES}/1105/times`, time)).status).toBe(status);
});
