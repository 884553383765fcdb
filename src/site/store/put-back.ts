import type { Form } from '@/common/forms/form';
import { lastRead } from '@/common/lib/whole-record';
import { watch } from 'vue';

/**
 * Some fields are open only while another says so. What is wrong in them when they close makes place for what was read:
 * nobody could mend it, and the cloud would refuse the whole record. What is only missing may stay so.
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
      form.control(name)!.pristine(); // a text like "1e" never came into the record
    }
  });
}
