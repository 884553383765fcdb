import { log } from '@/common/lib/log';
import { states } from '@/common/router/current';
import { maySignOut } from '@/common/session/may-sign-out';
import { UserService } from '@/common/session/user-service';
import { clearRow, run } from '../login/kept-sign-in';

/** Ends the session on this phone: nothing that the user has set up lets anybody in again. */
export async function logout(): Promise<void> {
  if (!(await maySignOut())) return;
  run.keepMeSignedIn = false;
  await clearRow().catch(log.debug);
  UserService.signOut();
  await states.go('login');
}
