import type { Form } from '@/common/forms/form';
import { showRefusals } from '@/common/forms/refusals';
import { whileSaving } from '@/common/forms/while-saving';
import { LoginService } from '@/common/sign-in/login-service';
import { ownAddress } from '@/common/sign-in/password';
import { alerts } from '@/common/ui/alerts';
import { showFailure } from '@/common/ui/failures';
import { onScopeDispose, reactive, ref } from 'vue';
import { NOT_SAVED, SAVED, type UserEdit } from './user-edit';

export type ChangePassword = ReturnType<typeof useChangePassword>;

const blank = () => ({ own: '', wanted: '', again: '' });

/**
 * Changes an app user's password, after the signed-in user has confirmed their own. The new password is only in the
 * record during that save, so no other save can send it.
 */
export function useChangePassword(
  form: Form,
  editor: Pick<UserEdit, 'form' | 'user' | 'saveAppUser'>,
  isOpen: () => boolean,
) {
  const typed = reactive(blank());
  const isVerified = ref(false);
  onScopeDispose(() => Object.assign(typed, blank()));

  async function verify(): Promise<boolean> {
    isVerified.value = false;
    try {
      await LoginService.signIn(await ownAddress(), typed.own);
      return true;
    } catch (failure) {
      if (!isOpen()) return false;
      const isWrong = failure === 'Invalid email or password.'; // the user typed no e-mail address here
      form.set('own', 'panelerrors', isWrong ? 'Invalid password.' : String(failure));
      alerts.push({ type: 'error', text: 'Sign in failed.' });
      return false;
    }
  }

  /**
   * True if the password was changed. Errors are shown at their fields, or in a message if the user has left the
   * dialog.
   */
  async function save(): Promise<boolean> {
    const { wanted } = typed;
    if (!(await verify()) || !isOpen()) return false;
    isVerified.value = true;
    const { user } = editor;
    user.password = wanted;
    try {
      await whileSaving(editor.form, editor.saveAppUser);
    } catch (failure) {
      if (!isOpen()) throw failure;
      const isShown = showRefusals(form, failure, (name) => (name === 'password' ? 'wanted' : name));
      if (!isShown) showFailure(failure, NOT_SAVED);
      return false;
    } finally {
      delete user.password;
    }
    editor.form.pristine();
    alerts.push({ type: 'success', text: SAVED });
    return true;
  }

  return reactive({ typed, isVerified, save });
}
