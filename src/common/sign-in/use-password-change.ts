import { showFailureAfterLeaving, untilArrived } from '@/common/forms/failed-saves';
import type { Form } from '@/common/forms/form';
import { keepUnsaved } from '@/common/forms/keep-text';
import { showRefusals } from '@/common/forms/refusals';
import { whileSaving } from '@/common/forms/while-saving';
import { lastRun } from '@/common/lib/last-run';
import { notePlace } from '@/common/ui/leaving';
import { reactive } from 'vue';
import { changePassword } from './password';

/** For the forms of both front ends that change the password. Their fields are `current`, `wanted` and `again`. */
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
      await untilArrived();
      if (isLeft()) showFailureAfterLeaving(failure, 'Your password was not changed', comeBack);
      else if (typeof failure === 'string') {
        typed.current = '';
        form.set('current', 'panelerrors', failure);
      } else if (!showRefusals(form, failure, () => 'wanted')) throw failure;
      return undefined;
    }
  }
  /** Changes the password. If a value is wrong, shows that at its field and returns undefined. */
  const change = () => whileSaving(form, write);

  return { typed, change };
}
