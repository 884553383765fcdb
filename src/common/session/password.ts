import { UsersV2API } from '@/common/api/people';
import { log } from '@/common/lib/log';
import { LoginService } from './login-service';
import { UserService } from './user-service';

/**
 * Gives the signed-in user a new password. The cloud ends all sessions then, so a new one begins; where that fails the
 * answer is "signed out", and the user has to sign in with the new password. Rejects with a line if the current password
 * is wrong, else with the cloud's refusal.
 */
export async function changePassword(current: string, wanted: string): Promise<'changed' | 'signed out'> {
  const { id, email } = UserService.user!;
  await LoginService.signIn(email, current).catch(() => {
    throw 'Current password is incorrect';
  });
  await UsersV2API.update({ user: { password: wanted } }, { user_id: id });
  try {
    const user = await LoginService.getHighestAuthorityUser(email, wanted);
    UserService.login(user.email, user.authentication_token);
    return 'changed';
  } catch (failure) {
    log.debug(failure);
    UserService.logout();
    return 'signed out';
  }
}

/** Has the cloud send a mail for a new password. */
export async function resetPassword(email: string): Promise<void> {
  await UsersV2API.resetAccessEmail({ email });
}
