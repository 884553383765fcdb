import { log } from '@/common/lib/log';
import { states } from '@/common/router/current';
import { maySignOut } from '@/common/session/may-sign-out';
import { UserService } from '@/common/session/user-service';
import { deleteSignIn, signInState } from '../login/stored-sign-in';

/** Signs out, and deletes what the phone has stored of the user's sign-in. */
export async function logout(): Promise<void> {
  if (!(await maySignOut())) return;
  signInState.keepMeSignedIn = false;
  await deleteSignIn().catch(log.debug);
  UserService.signOut();
  await states.go('login');
}
