import { HttpFailure, transport } from '@/common/api/http';
import type { User } from '@/common/api/people';
import { resetServices } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { testCloud } from '../../../cloud/core/testing';
import { LoginService } from './login-service';

const { fetch, as, turn } = testCloud();
// The hook below does not restore this, so a test that puts its own function here must set it back
// to `fetch`.
transport.send = fetch;
const password = 'demo-pass-1';

beforeEach(async () => {
  sessionStorage.clear();
  resetServices();
  vi.spyOn(console, 'debug').mockReturnValue();
  transport.auth_token = undefined;
  await turn('reset');
});

/**
 * Checking the password only returns a login. `UserService.login` then opens the session that
 * `TWLoginRouter` and a later `enterFieldkit()` build on.
 */
async function signIn(email: string): Promise<User> {
  const user = await LoginService.getHighestAuthorityUser(email, password);
  UserService.login(user.email, user.authentication_token);
  return user;
}

// The number is the position of the login that must win. In the first case the dealer's admin
// scores 10 + 5 = 15 and the supervisor's operator 20 + 1 = 21. The last two roles are not listed,
// so both score 10, and the earlier one stays because only a higher score replaces it.
test.each<[string, [type: string, role: string | null][], number]>([
  [
    'the maker’s operator before a dealer’s admin',
    [
      ['Dealer', 'admin'],
      ['Supervisor', 'operator'],
    ],
    1,
  ],
  [
    'a dealer’s sales person before a customer’s admin',
    [
      ['Customer', 'admin'],
      ['DEALER', 'sales_person'],
    ],
    1,
  ],
  [
    'an operator before a technician',
    [
      ['Dealer', 'technician'],
      ['Dealer', 'operator'],
    ],
    1,
  ],
  [
    'a sales person before an accountant',
    [
      ['Dealer', 'accountant'],
      ['Dealer', 'sales_person'],
    ],
    1,
  ],
  [
    'the first of two equals',
    [
      ['Dealer', 'accountant'],
      ['Dealer', 'video_verifier'],
    ],
    0,
  ],
])('a person with two logins signs in as %s', async (_, logins, expected) => {
  const users = logins.map(([accessible_type, role], id) => ({ user: { id, accessible_type, role } }));
  await turn('calls', { path: 'authenticate', status: 200, body: users });
  expect(await LoginService.getHighestAuthorityUser('a@example.com', password)).toMatchObject({ id: expected });
});

test('a kept token opens the login that it belongs to', async () => {
  const answer = await LoginService.getLoggedInPerson().catch((failure: unknown) => failure);
  expect(answer).toMatchObject({ status: 401 });
  await signIn('two@example.com');
  const logins = await LoginService.getLoggedInPerson();
  expect(logins).toHaveLength(2);
  // The second login is taken on purpose: `getLoggedInUser` falls back to the first when no token
  // matches, so the first would prove nothing.
  UserService.auth_token = logins[1].user.authentication_token;
  expect(await LoginService.getLoggedInUser()).toMatchObject({ id: logins[1].user.id });
});

test.each([
  [new HttpFailure(401, '', { error: 'Your account is locked.' }), 'Your account is locked.'],
  [new HttpFailure(401, '', { error: '' }), 'Invalid Login'],
  [new HttpFailure(500, '', 'text'), 'The cloud is in trouble. Try again in a few minutes.'],
  [new HttpFailure(-1), 'Connection Error'],
])('%s is told as "%s"', (failure, words) => {
  expect(LoginService.getVLAPISignInErrorDescriptor(failure)).toBe(words);
});

describe('the site', () => {
  test.each([
    ['admin@example.com', 'app.dealer.dashboard', 741],
    ['tech@example.com', 'app.dealer.dashboard', 741],
    ['parent@example.net', 'app.dealer.dealers', 241],
    ['books@example.com', 'app.dealer.dealer-invoices-download', 741],
    ['verify@example.com', 'page.vvhold', undefined],
    ['kvr.tech@example.org', 'app.dealer.search', 1],
  ])('begins for %s at %s', async (email, to, dealer_id) => {
    const home = await LoginService.TWLoginRouter(await signIn(email));
    expect([home.to, home.toParams?.dealer_id]).toEqual([to, dealer_id]);
    expect(UserService.isAuthenticated()).toBe(true);
  });

  test.each([
    ['an app user', 'una@home.example.com', 'not authorized'],
    ['a technician with a role of their own', 'van+3@example.com', 'not authorized'],
  ])('refuses %s, who keeps no session', async (_, email, reason) => {
    // The reasons are thrown as plain strings, not as errors, so they are compared with `toBe`.
    await expect(LoginService.TWLoginRouter(await signIn(email))).rejects.toBe(reason);
    expect(UserService.isAuthenticated()).toBe(false);
  });

  test('tells who comes outside the hours of their role', async () => {
    const user = await signIn('soon@example.com');
    // Only `Date` is faked, so timers still run for the calls in between. `setHours` returns a
    // timestamp, here today at 23:59:30 local time.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date().setHours(23, 59, 30) });
    onTestFinished(() => void vi.useRealTimers());
    await expect(LoginService.TWLoginRouter(user)).rejects.toBe('outside your working hours');
  });
});

describe('the phone app', () => {
  test.each([
    ['tech@example.com', undefined],
    ['van+3@example.com', undefined],
    ['office@example.com', 'Invalid Role'],
    ['sales@example.com', 'Invalid user role.'],
    ['kvr.admin@example.org', 'Invalid user type.'],
    ['una@home.example.com', 'Invalid user type.'],
  ])('for %s: %s', async (email, refusal) => {
    const user = await LoginService.getHighestAuthorityUser(email, password);
    // Success resolves to undefined and a refusal becomes its reason, so one comparison covers
    // both outcomes.
    const reason = await LoginService.enterFieldkit(user).catch((failure: unknown) => failure);
    expect(reason).toBe(refusal);
    expect([UserService.isAuthenticated(), UserService.dealer_id]).toEqual(refusal ? [false, null] : [true, 741]);
  });

  test.each([
    ['a session outlives a cloud that does not answer', 0, true],
    ['a revoked session is over', 401, false],
  ])('%s', async (_, status, isKept) => {
    await signIn('tech@example.com');
    await turn('calls', { path: 'about_me', status });
    // Without a login as argument, only a refusal ends the session: 401 does, 0 does not.
    await expect(LoginService.enterFieldkit()).rejects.toBeInstanceOf(HttpFailure);
    expect(UserService.isAuthenticated()).toBe(isKept);
  });

  test.each(['about_me', '/roles/users/', '/v2/dealers/741?'])(
    'a sign-in that another one overtakes at %s changes nothing',
    async (place) => {
      const [slow, quick] = [
        await LoginService.getHighestAuthorityUser('tech@example.com', password),
        await LoginService.getHighestAuthorityUser('operator@example.com', password),
      ];
      let goOn = () => {};
      const isHeld = new Promise<void>((held) => {
        // Lets calls pass until one matches `place`, then holds that one and sends later calls
        // straight to `fetch`, so the second sign-in is not held. `goOn` is set before `isHeld`
        // resolves.
        transport.send = async (request) => {
          transport.send = request.url.includes(place) ? fetch : transport.send;
          if (transport.send === fetch) await new Promise<void>((done) => held(void (goOn = done)));
          return fetch(request);
        };
      });
      const overtaken = LoginService.enterFieldkit(slow).catch((failure: unknown) => failure);
      await isHeld;
      await LoginService.enterFieldkit(quick);
      goOn();
      expect(await overtaken).toBe('STALE_STATE_CALL');
      // The overtaken sign-in fails too, but must not log out the session that has replaced its
      // own.
      expect([UserService.user?.email, UserService.auth_token]).toEqual([quick.email, quick.authentication_token]);
    },
  );

  test('a role that the office gives during the sign-in counts at once', async () => {
    const office = await as('kvr.admin@example.org');
    const user = await LoginService.getHighestAuthorityUser('tech@example.com', password);
    let give = () => {};
    const isGiven = new Promise<void>((done) => (give = done));
    transport.send = async (request) => {
      // Holds this answer until the role exists. Only the role request below releases it, so the
      // test relies on that request being sent ahead, before the user's data has arrived.
      if (request.url.includes('about_me')) await isGiven;
      const answer = await fetch(request);
      if (request.url.includes('/roles/users/') && transport.send !== fetch) {
        transport.send = fetch;
        // The role is given after `answer` was fetched, so the answer to the early request does
        // not contain it yet.
        await office('PUT', 'dealerApiUrl/api/v1/dealers/741/roles/1101/add/users', [{ user: { id: user.id } }]);
        give();
      }
      return answer;
    };
    await LoginService.enterFieldkit(user);
    expect(UserService.userHasSystemCheckInRestriction()).toBe(true);
  });

  test('a sign-in that breaks off half-way leaves no session', async () => {
    const user = await LoginService.getHighestAuthorityUser('tech@example.com', password);
    // The dealer is loaded after the session was opened. As a login was passed in, even a 500 must
    // close it again.
    await turn('calls', { path: '/v2/dealers/741', status: 500 });
    await expect(LoginService.enterFieldkit(user)).rejects.toMatchObject({ status: 500 });
    expect(UserService.isAuthenticated()).toBe(false);
  });
});
