import { HttpFailure } from '@/common/api/http';
import { AuthenticationAPI, type User } from '@/common/api/people';
import { Popups } from '@/common/ui/popups';
import { reactive, ref } from 'vue';

/** In the cloud's own words where it has any. */
function reasonOf({ status, data }: HttpFailure): string {
  const { error } = (data ?? {}) as { error?: unknown };
  if (error && typeof error === 'string') return error;
  return status === -1 ? 'Connection Error' : 'Invalid Login';
}

/** What both sign-in pages do; `enter` opens the first screen behind them. */
export function useSignIn(enter: (user: User) => unknown) {
  const user = reactive({ email: '', password: '' });
  const refusal = ref('');

  async function signIn(): Promise<void> {
    refusal.value = '';
    try {
      const [login] = await AuthenticationAPI.authenticate({ user });
      Popups.toast(`Hello, ${login.user.first_name}`, 'positive');
      await enter(login.user);
    } catch (failure) {
      if (!(failure instanceof HttpFailure)) throw failure;
      refusal.value = reasonOf(failure);
    }
  }

  return { user, refusal, signIn };
}
