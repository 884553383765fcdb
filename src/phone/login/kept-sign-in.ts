import { device } from '@/common/device/device';
import type { SignInRow } from '@/common/device/sign-in-row';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { UserService } from '@/common/session/user-service';
import { reactive } from 'vue';

/** What the app remembers of signing in until it is closed. */
export const run = reactive({
  /** Nobody has signed in yet: the sensor asks by itself. */
  isFirst: true,
  /** The user backed out of the PIN: it does not open by itself any more. */
  ignoredPin: false,
  /** Only the password counts until it has been typed once. */
  needsPassword: false,
  /** Whether the next sign-in is written down. */
  keepMeSignedIn: false,
});

const MISSES = 'misses';
/** So many wrong PINs, and only the password counts. */
const MOST_MISSES = 10;

/** Wrong PINs since the last sign-in. A restart of the app takes none back. */
export const misses = {
  /** True when it was one too many. */
  add(): boolean {
    localStorage.setItem(MISSES, String(Number(localStorage.getItem(MISSES)) + 1));
    return misses.areTooMany();
  },
  areTooMany: () => Number(localStorage.getItem(MISSES)) >= MOST_MISSES,
  forget: () => localStorage.removeItem(MISSES),
};

/** A device that can't be read kept nothing. */
export const readRow = (): Promise<SignInRow | undefined> =>
  device.readRow().catch((failure: unknown) => {
    log.debug(failure);
    return undefined;
  });

type Choices = Omit<SignInRow, 'username' | 'token'>;
const none: Choices = { keepMeSignedIn: false, biometry: null, pin: null };

/** The id of the row's user. It lies beside the table, whose columns are those of earlier versions of the app. */
const ROW_USER = 'row_user';

/** The row is that of the signed-in user, also where their address was corrected since. Earlier versions noted no id. */
function isOwn({ username, token }: SignInRow): boolean {
  const { user, email, auth_token } = UserService;
  const id = localStorage.getItem(ROW_USER);
  return id ? sameId(id, user?.id) : token === auth_token || username === email;
}

/** The row of the signed-in user; another user's counts as none. */
export async function ownRow(): Promise<Choices> {
  const row = await readRow();
  return row && isOwn(row) ? row : none;
}

/** Deletes the row, unless it is a colleague's. */
export async function clearRow(): Promise<void> {
  const row = await readRow();
  if (row && !isOwn(row)) return;
  await device.clearRow();
  localStorage.removeItem(ROW_USER);
}

/**
 * Writes the row of the signed-in user anew. Without a choice that lets them in again they have none, and that of a
 * colleague stays, with the count of wrong PINs.
 */
export async function writeRow(change: Partial<Choices> = {}): Promise<void> {
  const { email: username, auth_token: token, user } = UserService;
  if (!username || !token || !user) return;
  const { keepMeSignedIn, biometry, pin } = { ...(await ownRow()), ...change };
  if (!keepMeSignedIn && !biometry && !pin) return clearRow();
  misses.forget();
  await device.writeRow({ username, token, keepMeSignedIn, biometry, pin });
  localStorage.setItem(ROW_USER, String(user.id));
}

/** After a new password the old token lets nobody in. */
export const keepToken = (): Promise<void> => writeRow().catch(log.debug);
