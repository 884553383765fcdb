import { closeFreely } from '@/common/lib/hold-page';
import { states } from '@/common/router/current';
import { maySignOut } from '@/common/session/may-sign-out';
import { UserService } from '@/common/session/user-service';

/**
 * Ends the session and reloads the page. Until then the browser keeps a list of all called addresses, which contain the
 * session's token.
 */
export async function logout(): Promise<void> {
  if (!(await maySignOut())) return;
  document.body.hidden = true; // without a user, the page would show nonsense until it reloads
  UserService.signOut();
  history.pushState(null, '', states.href('page.login'));
  closeFreely();
  location.reload();
}
