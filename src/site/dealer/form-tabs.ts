import type { Form } from '@/common/forms/form';
import { computed, nextTick, reactive, ref } from 'vue';

export interface Tab {
  readonly name: string;
  readonly label: string;
}

/**
 * The tabs of one form, for `<form-tabs :tabs>`. A button that takes them as its `form` opens the tab where something is
 * wrong. `tells` says from when on the tabs show that.
 */
export function useFormTabs(form: Form, list: () => readonly Tab[], tells = () => true) {
  const all = computed(list);
  const open = ref(all.value[0].name);
  /** Who may only read can't mend it. */
  const isWrong = (name: string) => !form.isReadonly && tells() && form.form(name)?.invalid === true;

  function check(): boolean {
    form.submitted = true;
    if (!form.invalid) return true;
    if (!isWrong(open.value)) open.value = all.value.find(({ name }) => isWrong(name))?.name ?? open.value;
    // A field takes the keyboard only where it is seen.
    void nextTick(() => form.form(open.value)?.wrong()[0]?.lead());
    return false;
  }

  return reactive({
    all,
    open,
    isWrong,
    check,
    dropRefusals: () => form.dropRefusals(),
    isReadonly: computed(() => form.isReadonly),
  });
}
