import { hasStatus } from '@/common/api/http';
import { UsersV2API } from '@/common/api/people';
import { SignInAPI } from '@/common/api/sign-in';
import { log } from '@/common/lib/log';
import { whileRenewed } from '@/common/session/session-end';
import { UserService } from '@/common/session/user-service';
import { LoginService } from './login-service';

async function change(current: string, wanted: string): Promise<'changed' | 'signed out'> {
  const { id, email } = UserService.user!;
  const isStillIn = UserService.holdSession();
  await SignInAPI.login({ user: { email, password: current } }).catch((failure: unknown) => {
    throw hasStatus(failure, 401, 403) ? 'Current password is incorrect' : failure;
  });
  await UsersV2API.update({ user: { password: wanted } }, { user_id: id });
  try {
    const user = await LoginService.getHighestAuthorityUser(email, wanted);
    if (isStillIn()) UserService.login(user.email, user.authentication_token);
    return 'changed';
  } catch (failure) {
    log.debug(failure);
    if (isStillIn()) UserService.logout();
    return 'signed out';
  }
}

/**
 * Gives the signed-in user a new password. The cloud ends all sessions then, so a new one begins; where that fails the
 * answer is "signed out", and the user has to sign in with the new password. Rejects with a line if the current password
 * is wrong, else with the cloud's refusal.
 */
export const changePassword = (current: string, wanted: string): ReturnType<typeof change> =>
  whileRenewed(() => change(current, wanted));

/** Has the cloud send a mail for a new password. */
export async function resetPassword(email: string): Promise<void> {
  await UsersV2API.resetAccessEmail({ email });
}
