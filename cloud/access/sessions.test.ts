/*
 * Tests sessions and the limits of custom roles from outside, through requests to a test cloud.
 * The first group follows passwords, tokens, mailed links and secure ids from sign-in to the point
 * where they stop working. The second turns the cloud's clock and expects a role's hours to be
 * applied to each request. A 401 means that no login was accepted, a 403 that the login may not do
 * this.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { testCloud } from '../core/testing';

/**
 * Tests change passwords, roles and the clock, so each one gets a new cloud. Otherwise the result
 * would depend on their order.
 */
let cloud = testCloud();
beforeEach(() => {
  cloud = testCloud();
});

const signIn = (email: string, password = 'demo-pass-1') =>
  cloud.call('POST', 'apiUrl/users/sign_in', { user: { email, password } });

describe('signing in', () => {
  // The locked login sends the right password and is still refused. `checkPassword` answers 401
  // for a lock as for a wrong password, so the status does not tell them apart.
  test.each([
    ['with the address in other letters', 'Tech@Example.com', 'demo-pass-1', 200],
    ['with a wrong password', 'tech@example.com', 'demo-pass-2', 401],
    ['as nobody', 'nobody@example.com', 'demo-pass-1', 401],
    ['while locked', 'locked@example.com', 'demo-pass-1', 401],
  ])('%s', async (_, email, password, status) => {
    expect((await signIn(email, password)).status).toBe(status);
  });

  test('a person gets all logins, the own one first, and by token the same token', async () => {
    const tom = await cloud.as('two@example.com');
    const { data } = await tom('POST', 'apiUrl/v2/authenticate', {});
    expect(data).toMatchObject([
      { user: { id: 41013, role: 'operator', authentication_token: tom.user.authentication_token } },
      { user: { id: 41213, accessible_type: 'Customer' } },
    ]);
    // The token of a customer's app must not open a login of the dealer's people.
    const asCustomer = await cloud.call('POST', 'apiUrl/v2/authenticate', {}, data[1].user.authentication_token);
    expect(asCustomer.data.map(({ user }: { user: { id: number } }) => user.id)).toEqual([41213]);
  });

  // The request carries the token of one person and the credentials of another. The credentials
  // must win, or somebody signing in on a shared browser would get the previous person's logins.
  test('a password counts more than the token of somebody else', async () => {
    const tess = await cloud.as('tech@example.com');
    const credentials = { user: { email: 'admin@example.com', password: 'demo-pass-1' } };
    const { data } = await tess('POST', 'apiUrl/v2/authenticate', credentials);
    expect(data[0].user.email).toBe('admin@example.com');
  });

  test('a second session leaves the first alone, a new password ends both', async () => {
    const first = await cloud.as('admin@example.com');
    const second = await cloud.as('admin@example.com');
    const statuses = async () =>
      (await Promise.all([first, second].map((ada) => ada('GET', 'apiUrl/v2/about_me')))).map(({ status }) => status);
    expect(await statuses()).toEqual([200, 200]);
    // The session that changes the password ends too, since `endSessions` goes by person and
    // spares no token.
    await second('PUT', 'apiUrl/v2/users/41001', { user: { password: 'another-pass-2' } });
    expect(await statuses()).toEqual([401, 401]);
    expect((await signIn('admin@example.com')).status).toBe(401);
    expect((await signIn('admin@example.com', 'another-pass-2')).status).toBe(200);
  });

  // The second row keeps the password. Links sent to the old address must close all the same, as
  // its mailbox may belong to somebody else.
  test.each([
    ['a new password', { password: 'another-pass-2' }],
    ['a corrected address', { email: 'ada@example.com' }],
  ])('%s closes every link that was mailed for another password', async (_, user) => {
    for (let mail = 0; mail < 2; mail++)
      await cloud.call('POST', 'apiUrl/v2/users/reset_access?email=admin@example.com');
    const links: string[] = (await cloud.call('GET', 'console/outbox')).data.map(
      ({ link }: { link: { href: string } }) => link.href.replace('/cloud/', ''),
    );
    const statuses = () => Promise.all(links.map(async (link) => (await cloud.call('GET', link)).status));
    // Opening a link does not use it up, and the second mail leaves the first link valid. So the
    // 410 below comes from the change alone.
    expect(await statuses()).toEqual([200, 200]);
    const ada = await cloud.as('admin@example.com');
    await ada('PUT', 'apiUrl/v2/users/41001', { user });
    expect(await statuses()).toEqual([410, 410]);
  });

  test('the central station’s secure id opens a session while it is active', async () => {
    const ada = await cloud.as('admin@example.com');
    const { data } = await ada('GET', 'apiUrl/v2/dealers/741');
    const statuses = data.dealer.master_identifiers.map(
      async (one: { authentication_token: string }) =>
        (await cloud.call('GET', 'apiUrl/v2/about_me', undefined, one.authentication_token)).status,
    );
    // The third identifier is not active, and `verifierOf` skips it, so its token belongs to
    // nobody.
    expect(await Promise.all(statuses)).toEqual([200, 200, 401]);
  });

  test.each([
    ['GET', 'dealerApiUrl/api/v1/vv/741/id/5022', 200],
    ['GET', 'dealerApiUrl/api/v1/vv/381/id/7501', 404],
    ['GET', 'apiUrl/v2/dealers/741', 404],
    ['GET', 'reportsApiUrl/api/v1/dealers(741)/customers', 403],
    ['POST', 'apiUrl/v2/panels/5013/disconnect', 403],
  ])('a secure id opens the video of an alarm, and nothing else: %s %s', async (method, path, status) => {
    const ada = await cloud.as('admin@example.com');
    const [{ authentication_token }] = (await ada('GET', 'apiUrl/v2/dealers/741')).data.dealer.master_identifiers;
    expect((await cloud.call(method, path, undefined, authentication_token)).status).toBe(status);
  });
});

describe('a custom role', () => {
  const WEDNESDAY = '2026-03-04T';

  test.each([
    ['before its hours', `${WEDNESDAY}08:00:00`, 403],
    ['in its hours', `${WEDNESDAY}08:00:30`, 200],
    ['after its hours', `${WEDNESDAY}17:00:00`, 403],
    ['at the weekend', '2026-03-07T12:00:00', 403],
  ])('%s', async (_, now, status) => {
    await cloud.turn('clock', { now });
    // Signing in works outside the hours as well. The refusal comes with the request, as 403.
    const pia = await cloud.as('print@example.com');
    expect((await pia('GET', 'apiUrl/v2/customers/2002')).status).toBe(status);
    // A right that the role lacks is refused at any time.
    expect((await pia('PUT', 'apiUrl/v2/customers/2002', { customer: { name: 'X' } })).status).toBe(403);
  });

  // Hawaii is ten hours behind UTC without summer time: 17:59 is 07:59 there, too early, and
  // Saturday 02:59 is Friday 16:59. In July 15:30 is 08:30 Pacific time with summer time, but
  // 07:30 without it, which is before the hours.
  test.each([
    ['Hawaiian Standard Time', true, '2026-03-04T17:59:00Z', 403],
    ['Hawaiian Standard Time', true, '2026-03-07T02:59:00Z', 200], // still Friday there
    ['Pacific Standard Time', true, '2026-07-01T15:30:00Z', 200],
    ['Pacific Standard Time', false, '2026-07-01T15:30:00Z', 403],
  ])('counts by the clock of its zone: %s, summer time: %s, at %s', async (time_zone, use_dst, now, status) => {
    const ada = await cloud.as('admin@example.com');
    await ada('PUT', 'dealerApiUrl/api/v1/dealers/741/roles/1102', { time_zone, use_dst });
    await cloud.turn('clock', { now });
    const pia = await cloud.as('print@example.com');
    expect((await pia('GET', 'apiUrl/v2/customers/2002')).status).toBe(status);
  });

  // At 00:05 an end of 00:06 still allows the request and an end of 00:05 refuses it, so the final
  // minute is excluded. The session stays the same, which shows that the role is read anew for
  // each request.
  test('ends when the console says so', async () => {
    await cloud.turn('clock', { now: `${WEDNESDAY}00:05:00` });
    const sam = await cloud.as('soon@example.com');
    const status = async () => (await sam('GET', 'apiUrl/v2/customers/2002')).status;
    await cloud.turn('role', { id: 1104, end: '00:06' });
    expect(await status()).toBe(200);
    await cloud.turn('role', { id: 1104, end: '00:05' });
    expect(await status()).toBe(403);
  });
});
