import { hasStatus, HttpFailure } from '@/common/api/http';
import { type Biometry, device } from '@/common/device/device';
import type { SignInRow } from '@/common/device/sign-in-row';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { states } from '@/common/router/current';
import { useStates } from '@/common/router/use-states';
import { fetchWhileTyping, findLoginService } from '@/common/sign-in/find-login-service';
import { signInWords } from '@/common/sign-in/sign-in-words';
import { untilTyped } from '@/common/sign-in/until-typed';
import { UserService } from '@/common/session/user-service';
import { endedFor, goBack, SESSION_ENDED } from '@/common/session/way-back';
import { Popups } from '@/common/ui/popups';
import { onScopeDispose, reactive, ref, watch } from 'vue';
import { misses, readRow, run, writeRow } from './kept-sign-in';

const NAME = 'username';

fetchWhileTyping(() => import('./behind'));

/** Opens the home of who has just signed in, or what they had open when a session ended, and remembers them if they want. */
async function goHome(keepMeSignedIn = run.keepMeSignedIn): Promise<void> {
  run.isFirst = false;
  run.needsPassword = false;
  const { user } = UserService;
  localStorage.setItem(NAME, user?.email ?? '');
  await writeRow({ keepMeSignedIn }).catch(log.debug); // who is signed in may go on without it
  if (user && (await goBack(user))) return;
  await states.go('dealer.home', { dealer_id: user?.accessible_id });
}

const isAnswer = (failure: unknown) => typeof failure === 'string' || failure instanceof HttpFailure;
/** For the user to read. What is no answer of the cloud goes on to whoever reports it. */
export function wordsFor(failure: unknown): string {
  if (!isAnswer(failure)) throw failure;
  return signInWords(failure);
}

/** One for both screens that sign in: of several sign-ins only the newest counts, and none that was given up. */
const begin = lastRun();
function giveUp(): void {
  begin();
  UserService.logout();
}

/**
 * Signs in with what the phone kept. False when the cloud takes the token no more: the password has changed. Without an
 * answer everything stays, to be tried again.
 */
export const enterWithToken = (row: SignInRow): Promise<boolean> => Popups.busy(tryToken(row), 'Logging In...', giveUp);

async function tryToken({ username, token, keepMeSignedIn }: SignInRow): Promise<boolean> {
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
    run.needsPassword = true;
    return false;
  }
  if (!isLate()) await goHome(keepMeSignedIn || run.keepMeSignedIn);
  return true;
}

/** The sign-in screen: by password, or by what the phone kept of the last user. */
export function usePhoneSignIn() {
  const ended = endedFor();
  const user = reactive({ email: ended?.email ?? localStorage.getItem(NAME) ?? '', password: '' });
  const refusal = ref('');
  const ways = reactive({ sensor: undefined as Biometry | undefined, pin: false });
  let row: SignInRow | undefined;

  // The last user's choice is not the next one's.
  function chooseFor(email: string): void {
    if (row?.keepMeSignedIn) run.keepMeSignedIn = email.toLowerCase() === row.username.toLowerCase();
  }
  watch(() => user.email, chooseFor);

  let isEntering = () => false;
  onScopeDispose(() => {
    if (isEntering()) giveUp();
  });

  /** True when the user is in. */
  async function enter(): Promise<boolean> {
    refusal.value = '';
    const isLate = begin();
    let hasEnded = false;
    isEntering = () => !hasEnded && !isLate();
    UserService.initialize(); // an old token must not speak for the new user
    try {
      const LoginService = await findLoginService();
      const login = await LoginService.getHighestAuthorityUser(user.email, user.password);
      if (isLate()) return false;
      await LoginService.enterFieldkit(login);
      return !isLate();
    } catch (failure) {
      if (!isLate()) refusal.value = wordsFor(failure);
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
    if (!row) return;
    try {
      if (await enterWithToken(row)) return;
      ways.sensor = undefined;
      ways.pin = false;
      await Popups.tell('Password Change', 'Please enter your password.');
    } catch (failure) {
      refusal.value = wordsFor(failure);
    }
  }

  async function askSensor(): Promise<void> {
    if (await device.recognise('Scan your fingerprint please')) await signInAgain();
  }

  const here = useStates();
  const openPin = () => here.go('pinEntry');

  /** What opens by itself, at most one thing. */
  async function start(): Promise<void> {
    const { email } = user;
    UserService.initialize();
    // What the phone kept is refused like the session that ended.
    if (ended || misses.areTooMany()) run.needsPassword = true;
    if (!device.state.isOnline) {
      const text =
        'The Fieldkit requires a network connection.  Please close the app and enable the Network for you device.';
      await Popups.tell('No Network Detected', text);
    }
    row = await readRow();
    run.keepMeSignedIn = row?.keepMeSignedIn ?? false;
    if (!row) return;
    if (user.email === email) user.email = ended?.email ?? row.username;
    else chooseFor(user.email); // they type already
    if (run.needsPassword) return;
    ways.pin = row.pin !== null;
    const sensor = row.biometry && (await device.biometry().catch(() => undefined));
    if (sensor && sensor === row.biometry) ways.sensor = sensor;
    if (!device.state.isOnline) return;
    if (ways.sensor && (run.isFirst || ways.sensor === 'faceID')) await askSensor();
    else if (ways.pin && !run.ignoredPin) await openPin();
    else if (row.keepMeSignedIn && !ways.sensor && !ways.pin) await signInAgain();
  }

  return { user, reason: ended && SESSION_ENDED, refusal, ways, start, signIn, askSensor, openPin };
}
