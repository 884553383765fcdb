/*
 * Runs changePassword against a test cloud whose fetch replaces the transport, and checks both
 * outcomes: the result, "changed" or "signed out", and the value it rejects with. Before each test
 * the state is reset and a user signs in with demo-pass-1. A test may then use turn to disturb a
 * call or the session, and sign in through as to see which password the cloud holds afterwards.
 */
import { transport } from '@/common/api/http';
import { resetServices } from '@/common/lib/service';
import { noteChange, useRouter } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { beforeEach, expect, test, vi } from 'vitest';
import { testCloud } from '../../../cloud/core/testing';
import { LoginService } from './login-service';
import { changePassword } from './password';

const { fetch, turn, as } = testCloud();
transport.send = fetch;

beforeEach(async () => {
  sessionStorage.clear();
  resetServices();
  vi.spyOn(console, 'debug').mockReturnValue();
  await turn('reset');
  // The sign-in has to come last: change reads the id from UserService.user, and would throw
  // without a user.
  await LoginService.enterFieldkit(await LoginService.getHighestAuthorityUser('tech@example.com', 'demo-pass-1'));
});

test('the session goes on after a new password', async () => {
  const old = UserService.auth_token;
  expect(await changePassword('demo-pass-1', 'another-pass-2')).toBe('changed');
  expect(UserService.auth_token).not.toBe(old);
  expect(await LoginService.getMyInformation()).toMatchObject({ email: 'tech@example.com' });
});

test('a new password is taken also where the office has corrected the address', async () => {
  const ada = await as('admin@example.com');
  const user = { email: 'tess@example.com' };
  // The session still has the old address now. ownAddress asks the cloud for the current one, and
  // the new session takes its address from the answer to the second sign-in.
  await ada('PUT', `apiUrl/v2/users/${UserService.user!.id}`, { user });
  expect(await changePassword('demo-pass-1', 'another-pass-2')).toBe('changed');
  expect(UserService.email).toBe('tess@example.com');
});

test('who can not be signed in again has to do it with the new password', async () => {
  await turn('calls', { path: 'authenticate', status: 0 });
  // "signed out" means that the password was changed and only the sign-in after it failed. A
  // failure before that would reject.
  expect(await changePassword('demo-pass-1', 'another-pass-2')).toBe('signed out');
  expect(UserService.isAuthenticated()).toBe(false);
  await as('tech@example.com', 'another-pass-2');
});

test('a new password whose answer was lost holds', async () => {
  // The change is made, but its answer is lost. change keeps that failure and throws it only if
  // the new password does not work either.
  await turn('calls', { path: '/v2/users/', method: 'PUT', status: 0, done: true });
  expect(await changePassword('demo-pass-1', 'another-pass-2')).toBe('changed');
  await as('tech@example.com', 'another-pass-2');
});

test('whose session had ended before has to sign in, with the old password', async () => {
  useRouter({ go: async () => true });
  noteChange({ next: 'changePassword', nextParams: {}, current: '', currentParams: {}, extra: {} });
  await turn('session', { email: 'tech@example.com', action: 'revoke' });
  // ownAddress falls back to the user in the session when its read fails, so a later call brings
  // the 401. It becomes this string only after isSessionOver has confirmed the end.
  await expect(changePassword('demo-pass-1', 'another-pass-2')).rejects.toBe('STALE_STATE_CALL');
  expect(UserService.isAuthenticated()).toBe(false);
  await as('tech@example.com');
});

test.each([
  ['a wrong current password', 'wrong', 'another-pass-2', 'Current password is incorrect'],
  ['a password that the cloud refuses', 'demo-pass-1', 'short', expect.objectContaining({ status: 422 })],
])('%s changes nothing', async (_, current, wanted, failure) => {
  // The catch turns the rejection into a value, so that one comparison fits a string and a failure
  // object. A result of "changed" would match neither.
  expect(await changePassword(current, wanted).catch((refused: unknown) => refused)).toEqual(failure);
  await as('tech@example.com');
  expect(UserService.isAuthenticated()).toBe(true);
});

test('who has tried too many passwords hears that, not that the right one is wrong', async () => {
  // A 401 or 403 normally becomes "Current password is incorrect". Only words that contain
  // "locked" are passed on, even if the password is right.
  for (let guess = 0; guess < 10; guess++) await changePassword('wrong', 'another-pass-2').catch(() => {});
  await expect(changePassword('demo-pass-1', 'another-pass-2')).rejects.toMatch(/locked/);
});
