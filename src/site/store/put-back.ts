import type { Form } from '@/common/forms/form';
import { lastRead } from '@/common/lib/record-edits';
import { watch } from 'vue';

/**
 * For fields that are only enabled while another field says so. If they contain errors when they are disabled, restores
 * the values that were read. The user could not correct the errors, and the cloud would refuse the whole record.
 * Required fields may stay empty.
 */
export function putBackWrong<R extends object>(
  form: Form,
  record: R,
  fields: readonly (keyof R & string)[],
  isOpen: () => boolean,
): void {
  watch(isOpen, (now) => {
    if (now) return;
    const wrong = fields.filter((name) => form.control(name)?.invalid && !form.has(name, 'required'));
    for (const name of wrong) {
      record[name] = (lastRead(record)?.[name] ?? null) as R[typeof name];
      form.control(name)!.pristine(); // removes text like "1e", which never reached the record
    }
  });
}
