import { hasStatus, type HttpFailure } from '@/common/api/http';
import { titlecase } from '@/common/filters/text';
import type { Form } from '@/common/forms/form';
import { reactive } from 'vue';
import { changePassword } from './password';

/** What both front ends' forms for a new password share: its fields `current`, `wanted` and `again`. */
export function usePasswordChange(form: Form) {
  const typed = reactive({ current: '', wanted: '', again: '' });

  /** What is wrong stands at its field; then there is no answer. */
  async function change(): Promise<Awaited<ReturnType<typeof changePassword>> | undefined> {
    try {
      return await changePassword(typed.current, typed.wanted);
    } catch (failure) {
      if (typeof failure === 'string') {
        typed.current = '';
        form.set('current', 'panelerrors', failure);
      } else if (hasStatus(failure, 422)) {
        const { errors } = (failure as HttpFailure).data as { errors?: Record<string, string[]> };
        form.set('wanted', 'panelerrors', titlecase(errors?.password?.join(', ') ?? 'This password was refused'));
      } else throw failure;
      return undefined;
    }
  }

  return { typed, change };
}
