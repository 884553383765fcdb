import { device } from '@/common/device/device';
import type { StoredSignIn } from '@/common/device/stored-sign-in';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { UserService } from '@/common/session/user-service';
import { reactive } from 'vue';

/** What the app remembers about signing in until it is closed. */
export const signInState = reactive({
  /** Nobody has signed in since the app was started, so it asks for the fingerprint or face by itself. */
  isFirst: true,
  /** The user has left the PIN screen, so it no longer opens by itself. */
  ignoredPin: false,
  /** The next sign-in needs the password. */
  needsPassword: false,
  /** Whether the next sign-in is stored on the phone. */
  keepMeSignedIn: false,
});

const WRONG_PINS = 'misses';
/** After so many wrong PINs only the password is accepted. */
const MOST_WRONG_PINS = 10;

/** Counts the wrong PINs since the last sign-in. Restarting the app doesn't reset the number. */
export const wrongPins = {
  /** True if no further try is allowed. */
  add(): boolean {
    localStorage.setItem(WRONG_PINS, String(Number(localStorage.getItem(WRONG_PINS)) + 1));
    return wrongPins.areTooMany();
  },
  areTooMany: () => Number(localStorage.getItem(WRONG_PINS)) >= MOST_WRONG_PINS,
  forget: () => localStorage.removeItem(WRONG_PINS),
};

/** Reads the stored sign-in. Undefined if there is none, or if it can't be read. */
export const readSignIn = (): Promise<StoredSignIn | undefined> =>
  device.readSignIn().catch((failure: unknown) => {
    log.debug(failure);
    return undefined;
  });

type Choices = Omit<StoredSignIn, 'username' | 'token'>;
const none: Choices = { keepMeSignedIn: false, biometry: null, pin: null };

/**
 * The key of the stored sign-in's user id. It has no column in the table, which earlier versions of the app have made.
 */
const ROW_USER = 'row_user';

/**
 * Whether the stored sign-in belongs to the signed-in user, even if their email address was changed since. Earlier
 * versions stored no user id.
 */
function isOwn({ username, token }: StoredSignIn): boolean {
  const { user, email, auth_token } = UserService;
  const id = localStorage.getItem(ROW_USER);
  return id ? sameId(id, user?.id) : token === auth_token || username === email;
}

/** The choices in the stored sign-in of the signed-in user. That of another user counts as none. */
export async function ownChoices(): Promise<Choices> {
  const stored = await readSignIn();
  return stored && isOwn(stored) ? stored : none;
}

/** Deletes the stored sign-in, unless it belongs to a colleague. */
export async function deleteSignIn(): Promise<void> {
  const stored = await readSignIn();
  if (stored && !isOwn(stored)) return;
  await device.deleteSignIn();
  localStorage.removeItem(ROW_USER);
}

/**
 * Stores the sign-in of the signed-in user, or deletes it if it would not let them in again. In that case a colleague's
 * stored sign-in stays, with its count of wrong PINs.
 */
export async function storeSignIn(change: Partial<Choices> = {}): Promise<void> {
  const { email: username, auth_token: token, user } = UserService;
  if (!username || !token || !user) return;
  const { keepMeSignedIn, biometry, pin } = { ...(await ownChoices()), ...change };
  if (!keepMeSignedIn && !biometry && !pin) return deleteSignIn();
  wrongPins.forget();
  await device.storeSignIn({ username, token, keepMeSignedIn, biometry, pin });
  localStorage.setItem(ROW_USER, String(user.id));
}

/** After a change of password, stores the new token, as the old one is no longer accepted. */
export const storeNewToken = (): Promise<void> => storeSignIn().catch(log.debug);
