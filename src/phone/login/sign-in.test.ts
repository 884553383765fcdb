/*
 * Runs the phone's sign-in screen against a test cloud, with the device's sensor and storage
 * mocked, and checks what `start()` does by itself. The table varies the sensor's answer, the
 * stored sign-in and whether the PIN was left before; each case then compares the opened screens
 * and the session with what it expects. The last test signs out first and checks that the same
 * start no longer signs in. `signInState`, `UserService` and `go` are shared by the tests, so each
 * sets up what it relies on.
 */
import { transport } from '@/common/api/http';
import { device } from '@/common/device/device';
import type { StoredSignIn } from '@/common/device/stored-sign-in';
import { log } from '@/common/lib/log';
import { useRouter } from '@/common/router/current';
import { ROUTER } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { Popups } from '@/common/ui/popups';
import { expect, test, vi } from 'vitest';
import { createApp, effectScope } from 'vue';
import { testCloud } from '../../../cloud/core/testing';
import { logout } from '../shell/logout';
import { usePhoneSignIn } from './sign-in';
import { signInState } from './stored-sign-in';

const { fetch, as } = testCloud();
transport.send = fetch;
/**
 * One mock stands behind both routes to a screen: the global router that `goHome` uses and the
 * injected one that `openPin` uses. So `go` records either kind of opening.
 */
const go = vi.fn<(name: string) => Promise<boolean>>(async () => true);
useRouter({ go });
const app = createApp({}).provide(ROUTER, { go } as never);

interface Case {
  /**
   * What `device.biometry()` answers, or the error with which it rejects.
   */
  readonly sensor: Awaited<ReturnType<typeof device.biometry>> | Error;
  /** Whether the sensor recognises the user. Not if they cancel. */
  readonly isOwner?: boolean;
  /**
   * Replaces parts of a sign-in kept with Face ID and no PIN. Null means that nothing is stored,
   * while leaving it out keeps the basic sign-in.
   */
  readonly stored?: Partial<StoredSignIn> | null;
  readonly ignoredPin?: boolean;
  /** The screen that opens by itself. If there is none, the user has to enter the password. */
  readonly opens?: string;
}
const pin = '123456';

test.each<[string, Case]>([
  ['recognises its owner', { sensor: 'faceID', opens: 'dealer.home' }],
  ['is cancelled', { sensor: 'faceID', isOwner: false }],
  ['is cancelled, and there is a PIN', { sensor: 'faceID', isOwner: false, stored: { pin } }],
  ['knows nobody any more', { sensor: 'none enrolled' }],
  ['is not built in, is locked after failed tries, or is switched off for the app', { sensor: undefined }],
  ['is locked, and there is a PIN', { sensor: undefined, stored: { pin }, opens: 'pinEntry' }],
  ['is locked, and the user has left the PIN', { sensor: undefined, stored: { pin }, ignoredPin: true }],
  ['does not answer', { sensor: new Error('busy') }],
  ['was never chosen', { sensor: undefined, stored: { biometry: null }, opens: 'dealer.home' }],
  ['works, but the stored sign-in is gone', { sensor: 'faceID', stored: null }],
])('a kept sign-in, when the sensor %s', async (_, { sensor, isOwner = true, stored = {}, ignoredPin, opens }) => {
  const { user } = await as('tech@example.com');
  const kept = { username: user.email, token: user.authentication_token, keepMeSignedIn: true, pin: null } as const;
  Object.assign(signInState, { isFirst: true, ignoredPin, needsPassword: false });
  vi.spyOn(device, 'readSignIn').mockResolvedValue(stored ? { ...kept, biometry: 'faceID', ...stored } : undefined);
  vi.spyOn(device, 'storeSignIn').mockResolvedValue();
  vi.spyOn(device, 'recognise').mockResolvedValue(isOwner);
  // Hands the work through without a dialog, so nothing here can cancel it.
  vi.spyOn(Popups, 'busy').mockImplementation((work) => work);
  const asking = vi.spyOn(device, 'biometry');
  if (sensor instanceof Error) asking.mockRejectedValue(sensor);
  else asking.mockResolvedValue(sensor);
  UserService.logout();
  // The mock outlives a case, so without this the calls of earlier cases would be counted too.
  go.mockClear();

  const screen = effectScope();
  // The app context makes the provided router available outside a component, and the scope gives
  // `onScopeDispose` and the watchers an owner that `stop()` can end.
  await app.runWithContext(() => screen.run(usePhoneSignIn)!.start());
  screen.stop();
  expect(go.mock.calls.map(([name]) => name)).toEqual(opens ? [opens] : []);
  // Opening the PIN screen signs nobody in, so only the cases that reach the home screen end
  // authenticated.
  expect(UserService.isAuthenticated()).toBe(opens === 'dealer.home');
});

test('who signs out is asked for the password, even if the phone can not delete the stored sign-in', async () => {
  const { user } = await as('tech@example.com');
  // With no sensor and no PIN, this is the kind of sign-in that `start()` would enter with by
  // itself, as in the case 'was never chosen'.
  const kept = {
    username: user.email,
    token: user.authentication_token,
    keepMeSignedIn: true,
    biometry: null,
    pin: null,
  };
  vi.spyOn(device, 'readSignIn').mockResolvedValue(kept);
  vi.spyOn(device, 'deleteSignIn').mockRejectedValue(new Error('locked'));
  vi.spyOn(log, 'error').mockReturnValue();
  const tell = vi.spyOn(Popups, 'tell').mockResolvedValue();
  // Resets `needsPassword`, so that a true left by an earlier test can't be what keeps the user
  // out.
  Object.assign(signInState, { ignoredPin: false, needsPassword: false });
  UserService.login(user.email, user.authentication_token);
  UserService.user = user;
  await logout();
  expect(tell).toHaveBeenCalledWith('Sign-In Still Stored', expect.anything());
  const screen = effectScope();
  await app.runWithContext(() => screen.run(usePhoneSignIn)!.start());
  screen.stop();
  expect(UserService.isAuthenticated()).toBe(false);
});
