import type { Form } from '@/common/forms/form';
import { computed, nextTick, reactive, ref } from 'vue';

export interface Tab {
  readonly name: string;
  readonly label: string;
}

/**
 * The tabs of one form, for `<form-tabs :tabs>`. From now on whoever checks the form is led to the tab where something is
 * wrong. `tells` says from when on the tabs show that.
 */
export function useFormTabs(form: Form, list: () => readonly Tab[], tells = () => true) {
  const all = computed(list);
  const open = ref(all.value[0].name);
  const isInvalid = (name: string) => form.form(name)?.invalid === true;

  form.check = () => {
    form.submitted = true;
    if (!form.invalid) return true;
    if (!isInvalid(open.value)) open.value = all.value.find(({ name }) => isInvalid(name))?.name ?? open.value;
    // A field takes the keyboard only where it is seen.
    void nextTick(() => form.form(open.value)?.wrong()[0]?.lead());
    return false;
  };

  return reactive({
    all,
    open,
    /** Who may only read can't mend it. */
    isWrong: (name: string) => !form.isReadonly && tells() && isInvalid(name),
  });
}
