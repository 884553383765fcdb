import { hasStatus, HttpFailure } from '@/common/api/http';
import { device } from '@/common/device/device';
import type { SignInRow } from '@/common/device/sign-in-row';
import { states } from '@/common/router/current';
import { signInWords } from '@/common/session/sign-in-words';
import { UserService } from '@/common/session/user-service';
import { Popups } from '@/common/ui/popups';
import { reactive, ref } from 'vue';
import { run, writeRow } from './kept-sign-in';

const NAME = 'username';

/** The screens open without it. It comes while the user types, so that it is there when the signal goes. */
const findLoginService = () =>
  import('@/common/session/login-service').then(
    ({ LoginService }) => LoginService,
    () => Promise.reject(new HttpFailure(-1)),
  );
setTimeout(() => void findLoginService().catch(() => {}), 1000);

/** Opens the home of who has just signed in, and remembers them as far as they want it. */
async function goHome(): Promise<void> {
  run.isFirst = false;
  run.needsPassword = false;
  const { user } = UserService;
  localStorage.setItem(NAME, user?.email ?? '');
  await writeRow(run.keepMeSignedIn ? { keepMeSignedIn: true } : {});
  await states.go('dealer.home', { dealer_id: user?.accessible_id });
}

const isAnswer = (failure: unknown) => typeof failure === 'string' || failure instanceof HttpFailure;
/** For the user to read. What is no answer of the cloud goes on to whoever reports it. */
export function wordsFor(failure: unknown): string {
  if (!isAnswer(failure)) throw failure;
  return signInWords(failure);
}

/**
 * Signs in with what the phone kept. False when the cloud takes the token no more: the password has changed. Without an
 * answer everything stays, to be tried again.
 */
export async function enterWithToken({ username, token }: SignInRow): Promise<boolean> {
  const LoginService = await findLoginService();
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
      const LoginService = await findLoginService();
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
