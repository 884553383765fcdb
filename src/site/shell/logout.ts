import { states } from '@/common/router/current';
import { maySignOut } from '@/common/session/may-sign-out';
import { UserService } from '@/common/session/user-service';

/**
 * Ends the session. The page begins anew: the browser lists the addresses of its calls as long as it is open, and they
 * hold the session's token.
 */
export async function logout(): Promise<void> {
  if (!(await maySignOut())) return;
  document.body.hidden = true; // without its user the screen would speak nonsense until it goes
  UserService.signOut();
  // Work that still waits for an answer would have the browser ask whether to leave.
  addEventListener('beforeunload', (event) => event.stopImmediatePropagation(), true);
  history.pushState(null, '', states.href('page.login'));
  location.reload();
}
