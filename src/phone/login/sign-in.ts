import { hasStatus, HttpFailure } from '@/common/api/http';
import { type Biometry, device } from '@/common/device/device';
import type { StoredSignIn } from '@/common/device/stored-sign-in';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { states } from '@/common/router/current';
import { useStates } from '@/common/router/use-states';
import { fetchWhileTyping, findLoginService } from '@/common/sign-in/find-login-service';
import { signInWords } from '@/common/sign-in/sign-in-words';
import { untilTyped } from '@/common/sign-in/until-typed';
import { UserService } from '@/common/session/user-service';
import { expiredSession, returnToPlace, SESSION_ENDED } from '@/common/session/return-place';
import { Popups } from '@/common/ui/popups';
import { onScopeDispose, reactive, ref, watch } from 'vue';
import { wrongPins, readSignIn, signInState, storeSignIn } from './stored-sign-in';

const NAME = 'username';

fetchWhileTyping(() => import('./preloaded'));

/**
 * Called after a sign-in. Stores it if the user wants that, and opens what they had open when their last session ended,
 * or the home screen.
 */
async function goHome(keepMeSignedIn = signInState.keepMeSignedIn): Promise<void> {
  signInState.isFirst = false;
  signInState.needsPassword = false;
  const { user } = UserService;
  localStorage.setItem(NAME, user?.email ?? '');
  await storeSignIn({ keepMeSignedIn }).catch(log.debug); // signing in works without it
  if (user && (await returnToPlace(user))) return;
  await states.go('dealer.home', { dealer_id: user?.accessible_id });
}

const isAnswer = (failure: unknown) => typeof failure === 'string' || failure instanceof HttpFailure;
/**
 * The message for the user about a failed sign-in. Failures that are no answer of the cloud are thrown again, to be
 * reported.
 */
export function signInMessage(failure: unknown): string {
  if (!isAnswer(failure)) throw failure;
  return signInWords(failure);
}

/** Shared by both screens that sign in. Only the newest sign-in counts, and none that the user has cancelled. */
const begin = lastRun();
function giveUp(): void {
  begin();
  UserService.logout();
}

/**
 * Signs in with the stored token. False if the cloud no longer accepts it, as after a change of password. If there is
 * no answer, the stored sign-in stays for another try.
 */
export const enterWithToken = (stored: StoredSignIn): Promise<boolean> =>
  Popups.busy(tryToken(stored), 'Logging In...', giveUp);

async function tryToken({ username, token, keepMeSignedIn }: StoredSignIn): Promise<boolean> {
  const isLate = begin();
  UserService.login(username, token);
  try {
    const LoginService = await findLoginService();
    const login = await LoginService.getLoggedInUser();
    if (isLate()) return true;
    await LoginService.enterFieldkit(login);
  } catch (failure) {
    if (isLate()) return true;
    UserService.logout();
    if (!hasStatus(failure, 401, 403)) throw failure;
    signInState.needsPassword = true;
    return false;
  }
  if (!isLate()) await goHome(keepMeSignedIn || signInState.keepMeSignedIn);
  return true;
}

/** The sign-in screen: by password, or with what the phone has stored of the last user. */
export function usePhoneSignIn() {
  const ended = expiredSession();
  const user = reactive({ email: ended?.email ?? localStorage.getItem(NAME) ?? '', password: '' });
  const refusal = ref('');
  const ways = reactive({ sensor: undefined as Biometry | undefined, pin: false });
  let stored: StoredSignIn | undefined;

  // "Keep me signed in" holds only for the user who chose it.
  function chooseFor(email: string): void {
    if (stored?.keepMeSignedIn) signInState.keepMeSignedIn = email.toLowerCase() === stored.username.toLowerCase();
  }
  watch(() => user.email, chooseFor);

  let isEntering = () => false;
  onScopeDispose(() => {
    if (isEntering()) giveUp();
  });

  /** True if the user is signed in. */
  async function enter(): Promise<boolean> {
    refusal.value = '';
    const isLate = begin();
    let hasEnded = false;
    isEntering = () => !hasEnded && !isLate();
    UserService.initialize(); // drops the old token, so that it isn't sent for the new user
    try {
      const LoginService = await findLoginService();
      const login = await LoginService.getHighestAuthorityUser(user.email, user.password);
      if (isLate()) return false;
      await LoginService.enterFieldkit(login);
      return !isLate();
    } catch (failure) {
      if (!isLate()) refusal.value = signInMessage(failure);
      return false;
    } finally {
      hasEnded = true;
    }
  }

  const wait = untilTyped(user, giveUp);
  async function signIn(): Promise<void> {
    if (await wait(enter())) await goHome();
  }

  async function signInAgain(): Promise<void> {
    refusal.value = '';
    if (!stored) return;
    try {
      if (await enterWithToken(stored)) return;
      ways.sensor = undefined;
      ways.pin = false;
      await Popups.tell('Password Change', 'Please enter your password.');
    } catch (failure) {
      refusal.value = signInMessage(failure);
    }
  }

  async function askSensor(): Promise<void> {
    if (await device.recognise('Scan your fingerprint please')) await signInAgain();
  }

  const here = useStates();
  const openPin = () => here.go('pinEntry');

  /** Starts at most one way of signing in by itself. */
  async function start(): Promise<void> {
    const { email } = user;
    UserService.initialize();
    // After the end of a session, the cloud would refuse the stored token as well.
    if (ended || wrongPins.areTooMany()) signInState.needsPassword = true;
    if (!device.state.isOnline) {
      const text =
        'The Fieldkit requires a network connection.  Please close the app and enable the Network for you device.';
      await Popups.tell('No Network Detected', text);
    }
    stored = await readSignIn();
    signInState.keepMeSignedIn = stored?.keepMeSignedIn ?? false;
    if (!stored) return;
    if (user.email === email) user.email = ended?.email ?? stored.username;
    else chooseFor(user.email); // the user has already begun to type
    if (signInState.needsPassword) return;
    ways.pin = stored.pin !== null;
    const sensor = stored.biometry && (await device.biometry().catch(() => undefined));
    if (sensor && sensor === stored.biometry) ways.sensor = sensor;
    if (!device.state.isOnline) return;
    // A sensor that is locked or switched off for the app can't recognise anybody. The PIN or the password is left then.
    if (ways.sensor && (signInState.isFirst || ways.sensor === 'faceID')) await askSensor();
    else if (ways.pin && !signInState.ignoredPin) await openPin();
    else if (stored.keepMeSignedIn && !stored.biometry && !ways.pin) await signInAgain();
  }

  return { user, reason: ended && SESSION_ENDED, refusal, ways, start, signIn, askSensor, openPin };
}
