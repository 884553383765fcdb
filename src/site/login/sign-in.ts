import { HttpFailure } from '@/common/api/http';
import { signInWords } from '@/common/session/sign-in-words';
import { UserService } from '@/common/session/user-service';
import { reactive, ref } from 'vue';
import { openHome } from './home';

const NAME = 'username';

/** The page opens without it. It comes while the user types. */
const findLoginService = () =>
  import('@/common/session/login-service').then(
    ({ LoginService }) => LoginService,
    () => Promise.reject(new HttpFailure(-1)),
  );

/** The sign-in page. */
export function useSignIn() {
  const remembered = localStorage.getItem(NAME);
  const user = reactive({ email: remembered ?? '', password: '' });
  const refusal = ref('');
  setTimeout(() => void findLoginService().catch(() => {}), 1000);

  async function signIn(): Promise<void> {
    refusal.value = '';
    UserService.logout(); // an old session must not speak for the new user
    try {
      const LoginService = await findLoginService();
      const login = await LoginService.getHighestAuthorityUser(user.email, user.password);
      UserService.login(login.email, login.authentication_token);
      if (remembered) localStorage.setItem(NAME, user.email);
      await openHome(login);
    } catch (failure) {
      if (typeof failure !== 'string' && !(failure instanceof HttpFailure)) throw failure;
      refusal.value = signInWords(failure);
    }
  }

  return { user, refusal, signIn };
}
