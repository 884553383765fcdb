import { hasStatus, isUnanswered } from '@/common/api/http';
import { UsersV2API } from '@/common/api/people';
import { SignInAPI } from '@/common/api/sign-in';
import { log } from '@/common/lib/log';
import { isSessionOver, whileRenewed } from '@/common/session/session-end';
import { UserService } from '@/common/session/user-service';
import { LoginService } from './login-service';
import { signInWords } from './sign-in-words';

/** The signed-in user's current e-mail address. It may have been changed since the sign-in. */
export async function ownAddress(): Promise<string> {
  const { email } = await LoginService.getMyInformation().catch(() => UserService.user!);
  return email;
}

async function change(current: string, wanted: string): Promise<'changed' | 'signed out'> {
  const { id } = UserService.user!;
  const isStillIn = UserService.holdSession();
  const email = await ownAddress();
  await SignInAPI.login({ user: { email, password: current } }).catch((failure: unknown) => {
    if (!hasStatus(failure, 401, 403)) throw failure;
    const words = signInWords(failure);
    throw /locked/i.test(words) ? words : 'Current password is incorrect';
  });
  const unanswered = await UsersV2API.update({ user: { password: wanted } }, { user_id: id }).then(
    () => undefined,
    (failure: unknown) => {
      if (isUnanswered(failure)) return failure; // signing in with the new password will show whether it was changed
      throw failure;
    },
  );
  try {
    const user = await LoginService.getHighestAuthorityUser(email, wanted);
    if (isStillIn()) UserService.login(user.email, user.authentication_token);
    return 'changed';
  } catch (failure) {
    if (unanswered) throw unanswered;
    log.debug(failure);
    if (isStillIn()) UserService.logout();
    return 'signed out';
  }
}

/**
 * Changes the signed-in user's password. The cloud then ends all sessions, so this begins a new one. If that fails, the
 * result is "signed out", and the user has to sign in with the new password. Rejects with a message if the current
 * password is wrong, else with the cloud's refusal.
 */
export async function changePassword(current: string, wanted: string): ReturnType<typeof change> {
  try {
    return await whileRenewed(() => change(current, wanted));
  } catch (failure) {
    // The session had ended before.
    if (hasStatus(failure, 401) && (await isSessionOver())) throw 'STALE_STATE_CALL';
    throw failure;
  }
}

/** Makes the cloud send a mail for setting a new password. */
export async function resetPassword(email: string): Promise<void> {
  await UsersV2API.resetAccessEmail({ email });
}
