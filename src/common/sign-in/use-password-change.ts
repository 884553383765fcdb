import type { Form } from '@/common/forms/form';
import { showRefusals } from '@/common/forms/refusals';
import { lastRun } from '@/common/lib/last-run';
import { alerts } from '@/common/ui/alerts';
import { keepUnsaved } from '@/common/ui/leaving';
import { reactive } from 'vue';
import { changePassword } from './password';

/** What both front ends' forms for a new password share: its fields `current`, `wanted` and `again`. */
export function usePasswordChange(form: Form) {
  const typed = reactive({ current: '', wanted: '', again: '' });
  const begin = lastRun();
  keepUnsaved(form);

  /** What is wrong stands at its field; then there is no answer. Who has left the form (`isLeft`) is led nowhere. */
  async function change() {
    const isLeft = begin();
    try {
      const end = await changePassword(typed.current, typed.wanted);
      form.pristine();
      return { end, isLeft };
    } catch (failure) {
      if (isLeft()) alerts.push({ type: 'error', text: 'Your Password Was Not Changed', json: failure });
      else if (typeof failure === 'string') {
        typed.current = '';
        form.set('current', 'panelerrors', failure);
      } else if (!showRefusals(form, failure, () => 'wanted')) throw failure;
      return undefined;
    }
  }

  return { typed, change };
}
