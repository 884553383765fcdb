import { hasStatus, HttpFailure } from '@/common/api/http';
import { device } from '@/common/device/device';
import type { SignInRow } from '@/common/device/sign-in-row';
import { states } from '@/common/router/current';
import { LoginService } from '@/common/session/login-service';
import { UserService } from '@/common/session/user-service';
import { Popups } from '@/common/ui/popups';
import { reactive, ref } from 'vue';
import { run, writeRow } from './kept-sign-in';

const NAME = 'username';

/** Opens the home of who has just signed in, and remembers them as far as they want it. */
async function goHome(): Promise<void> {
  run.isFirst = false;
  run.needsPassword = false;
  const { user } = UserService;
  localStorage.setItem(NAME, user?.email ?? '');
  await writeRow(run.keepMeSignedIn ? { keepMeSignedIn: true } : {});
  await states.go('dealer.home', { dealer_id: user?.accessible_id });
}

/** The user's own words for why they are not in. */
const wordsFor = (failure: unknown): string => {
  if (typeof failure === 'string') return failure;
  if (!(failure instanceof HttpFailure)) throw failure;
  return LoginService.getVLAPISignInErrorDescriptor(failure);
};

/**
 * Signs in with what the phone kept. False when the cloud takes the token no more: the password has changed. Without an
 * answer everything stays, to be tried again.
 */
export async function enterWithToken({ username, token }: SignInRow): Promise<boolean> {
  UserService.login(username, token);
  try {
    await LoginService.enterFieldkit(await LoginService.getLoggedInUser());
  } catch (failure) {
    UserService.logout();
    if (!hasStatus(failure, 401, 403)) throw failure;
    run.needsPassword = true;
    return false;
  }
  await goHome();
  return true;
}

/** The sign-in screen: by password, or by what the phone kept of the last user. */
export function usePhoneSignIn() {
  const user = reactive({ email: localStorage.getItem(NAME) ?? '', password: '' });
  const refusal = ref('');
  const ways = reactive({ sensor: false, pin: false });
  let row: SignInRow | undefined;

  async function signIn(): Promise<void> {
    refusal.value = '';
    UserService.initialize(); // an old token must not speak for the new user
    try {
      await LoginService.enterFieldkit(await LoginService.getHighestAuthorityUser(user.email, user.password));
      await goHome();
    } catch (failure) {
      refusal.value = wordsFor(failure);
    }
  }

  async function signInAgain(): Promise<void> {
    refusal.value = '';
    if (!row) return;
    try {
      if (await Popups.busy(enterWithToken(row), 'Logging In...')) return;
      ways.sensor = false;
      ways.pin = false;
      await Popups.tell('Password Change', 'Please enter your password.');
    } catch (failure) {
      refusal.value = wordsFor(failure);
    }
  }

  async function askSensor(): Promise<void> {
    if (await device.recognise('Scan your fingerprint please')) await signInAgain();
  }

  const openPin = () => states.go('pinEntry');

  /** What opens by itself, at most one thing. */
  async function start(): Promise<void> {
    UserService.initialize();
    if (!device.state.isOnline) {
      const text =
        'The Fieldkit requires a network connection.  Please close the app and enable the Network for you device.';
      await Popups.tell('No Network Detected', text);
    }
    row = await device.readRow();
    run.keepMeSignedIn = row?.keepMeSignedIn ?? false;
    if (!row) return;
    user.email = row.username;
    if (run.needsPassword) return;
    ways.pin = row.pin !== null;
    ways.sensor = row.biometry !== null && (await device.biometry()) === row.biometry;
    if (!device.state.isOnline) return;
    if (ways.sensor && (run.isFirst || row.biometry === 'faceID')) await askSensor();
    else if (ways.pin && !run.ignoredPin) await openPin();
    else if (row.keepMeSignedIn && !ways.sensor && !ways.pin) await signInAgain();
  }

  return { user, refusal, ways, start, signIn, askSensor, openPin };
}
