import { log } from '@/common/lib/log';
import { states } from '@/common/router/current';
import { maySignOut } from '@/common/session/may-sign-out';
import { UserService } from '@/common/session/user-service';
import { Popups } from '@/common/ui/popups';
import { deleteSignIn, signInState } from '../login/stored-sign-in';

/** Signs out, and deletes what the phone has stored of the user's sign-in. */
export async function logout(): Promise<void> {
  if (!(await maySignOut())) return;
  signInState.keepMeSignedIn = false;
  const isDeleted = await deleteSignIn().then(() => true, log.error);
  if (!isDeleted) signInState.needsPassword = true; // else the next screen would sign in with what is still stored
  UserService.signOut();
  await states.go('login');
  if (!isDeleted)
    await Popups.tell('Sign-In Still Stored', 'The phone could not delete it. Please sign in and out once more.');
}
