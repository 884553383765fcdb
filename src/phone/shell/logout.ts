import { log } from '@/common/lib/log';
import { states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { clearRow, run } from '../login/kept-sign-in';

/** Ends the session on this phone: nothing that the user has set up lets anybody in again. */
export async function logout(): Promise<void> {
  const { email } = UserService;
  UserService.signOut();
  run.keepMeSignedIn = false;
  await clearRow(email).catch(log.debug);
  await states.go('login');
}
