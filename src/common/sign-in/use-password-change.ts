import { tellBehind } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { showRefusals } from '@/common/forms/refusals';
import { whileClosed } from '@/common/forms/while-closed';
import { lastRun } from '@/common/lib/last-run';
import { keepUnsaved, notePlace } from '@/common/ui/leaving';
import { reactive } from 'vue';
import { changePassword } from './password';

/** What both front ends' forms for a new password share: its fields `current`, `wanted` and `again`. */
export function usePasswordChange(form: Form) {
  const typed = reactive({ current: '', wanted: '', again: '' });
  const begin = lastRun();
  keepUnsaved(form);

  async function write() {
    const isLeft = begin();
    const comeBack = notePlace();
    try {
      const end = await changePassword(typed.current, typed.wanted);
      form.pristine();
      return { end, isLeft };
    } catch (failure) {
      if (isLeft()) tellBehind(failure, 'Your password was not changed', comeBack);
      else if (typeof failure === 'string') {
        typed.current = '';
        form.set('current', 'panelerrors', failure);
      } else if (!showRefusals(form, failure, () => 'wanted')) throw failure;
      return undefined;
    }
  }
  /** What is wrong stands at its field; then there is no answer. Who has left the form (`isLeft`) is led nowhere. */
  const change = () => whileClosed(form, write);

  return { typed, change };
}
