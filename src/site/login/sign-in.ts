/*
 * Holds what the sign-in form shows and runs its attempts. `begin` starts a run and makes earlier
 * ones late, so an attempt overtaken by typing or by a newer one changes nothing more. A
 * successful attempt stores the session first and then opens the user's page.
 */
import { HttpFailure } from '@/common/api/http';
import { lastRun } from '@/common/lib/last-run';
import { fetchWhileTyping, findLoginService } from '@/common/sign-in/find-login-service';
import { signInWords } from '@/common/sign-in/sign-in-words';
import { untilTyped } from '@/common/sign-in/until-typed';
import { UserService } from '@/common/session/user-service';
import { expiredSession, SESSION_ENDED } from '@/common/session/return-place';
import { reactive, ref } from 'vue';
import { openHome } from './home';

const NAME = 'username';
/** For users whose role is bound to the phone app, as they can't sign in here. */
const ENDED_FROM_PHONE = 'Your session has ended. Open this page again from Fieldkit.';

export function useSignIn() {
  const remembered = localStorage.getItem(NAME);
  const ended = expiredSession();
  const user = reactive({ email: ended?.email ?? remembered ?? '', password: '' });
  const reason = ended && (ended.isBoundToPhone ? ENDED_FROM_PHONE : SESSION_ENDED);
  const refusal = ref('');
  const begin = lastRun();
  fetchWhileTyping(() => import('./preloaded'));

  const wait = untilTyped(user, () => {
    begin();
    UserService.logout();
  });

  async function enter(): Promise<void> {
    const isLate = begin();
    refusal.value = '';
    UserService.logout(); // an old session must not speak for the new user
    try {
      const LoginService = await findLoginService();
      const login = await LoginService.getHighestAuthorityUser(user.email, user.password);
      // Checked before the login, so that a late answer can't store a session.
      if (isLate()) return;
      UserService.login(login.email, login.authentication_token);
      // Replaces a name that was already stored; if there was none, none is kept.
      if (remembered) localStorage.setItem(NAME, user.email);
      await openHome(login, isLate);
    } catch (failure) {
      if (isLate()) return;
      // Strings and HTTP failures become text in the form. Anything else is thrown on.
      if (typeof failure !== 'string' && !(failure instanceof HttpFailure)) throw failure;
      refusal.value = signInWords(failure);
    }
  }

  return { user, reason, refusal, signIn: () => wait(enter()) };
}
