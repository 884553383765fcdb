/*
 * Runs the guard against a test cloud, as the router would when the sign-in page is about to open.
 * A table row names the user, the address and the page the guard should lead to; without an email
 * nobody signs in.
 */
import { transport } from '@/common/api/http';
import { useRouter } from '@/common/router/current';
import { createStateRouter } from '@/common/router/router';
import { UserService } from '@/common/session/user-service';
import { beforeEach, expect, test, vi } from 'vitest';
import { createMemoryHistory } from 'vue-router';
import { testCloud } from '../../cloud/core/testing';
import { guard } from './guard';
import { siteStates } from './states';

const { fetch, as, turn } = testCloud();
transport.send = fetch;
useRouter(
  createStateRouter({ states: siteStates, home: 'page.login', notFound: 'page.404', history: createMemoryHistory() }),
);
beforeEach(() => UserService.logout());

const SIGN_IN = undefined; // the page that was asked for opens

test.each([
  ['an administrator', 'admin@example.com', '#/', 'app.dealer.dashboard'],
  ['an accountant', 'books@example.com', '#/', 'app.dealer.dealer-invoices-download'],
  ["the maker's staff", 'kvr.tech@example.org', '#/', 'app.dealer.search'],
  ['a technician whose role is bound to the phone', 'van+3@example.com', '#/', SIGN_IN],
  ['who opens the sign-in page itself', 'admin@example.com', '#/page/login', SIGN_IN],
  ['whose session has ended', 'operator@example.com', '#/', SIGN_IN],
  ['nobody', undefined, '#/', SIGN_IN],
])('the plain address leads on with a session: %s', async (_, email, hash, to) => {
  vi.spyOn(console, 'debug').mockReturnValue();
  if (email) UserService.login(email, (await as(email)).user.authentication_token);
  // Comes after the login and runs in every row, but ends the session of this one user: the tab
  // still holds a token that the cloud refuses.
  await turn('session', { email: 'operator@example.com', action: 'revoke' });
  location.hash = hash;
  const change = { next: 'page.login', nextParams: {}, current: '', currentParams: {}, extra: {} };
  const decision = await guard(change, () => {});
  // A blocked change is `false` and would fail here, as `SIGN_IN` is undefined.
  expect(decision && decision.to).toBe(to);
  // Even the revoked session stays in the tab, because `goOn` doesn't sign out.
  expect(UserService.isAuthenticated()).toBe(email !== undefined);
});
