import type { Form } from '@/common/forms/form';
import { keepDraft, takeDrafts } from '@/common/ui/leaving';
import { computed, nextTick, reactive, ref } from 'vue';

export interface Tab {
  readonly name: string;
  readonly label: string;
}

/**
 * The tabs of one form, for `<form-tabs :tabs>`. Also changes `form.check`, which now opens the tab that has an error.
 * `tells` says whether the tabs mark errors already.
 */
export function useFormTabs(form: Form, list: () => readonly Tab[], tells = () => true) {
  const all = computed(list);
  const [before] = takeDrafts<string>('tab');
  const open = ref((all.value.find(({ name }) => name === before) ?? all.value[0]).name);
  keepDraft('tab', () => [open.value]);
  const isInvalid = (name: string) => form.form(name)?.invalid === true;

  form.check = () => {
    form.submitted = true;
    if (!form.invalid) return true;
    if (!isInvalid(open.value)) open.value = all.value.find(({ name }) => isInvalid(name))?.name ?? open.value;
    // A field can only get the focus once its tab is visible.
    void nextTick(() => form.form(open.value)?.wrong()[0]?.lead());
    return false;
  };

  return reactive({
    all,
    open,
    /** Users who may only read can't correct errors, so nothing is marked for them. */
    isWrong: (name: string) => !form.isReadonly && tells() && isInvalid(name),
  });
}
