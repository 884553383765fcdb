import { wait } from '@/common/lib/wait';
import { alerts } from '@/common/ui/alerts';
import SiteDialog from '@/common/widgets/site-dialog.vue';
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { afterEach, expect, test } from 'vitest';
import { type Component, h, reactive, ref, type SetupContext } from 'vue';
import TextField from './text-field.vue';

enableAutoUnmount(afterEach);

const NoteDialog = {
  props: { note: { type: Object, required: true }, isCopied: Boolean },
  setup({ note, isCopied }: { note: { name: string }; isCopied: boolean }, { expose }: SetupContext) {
    const edited = reactive(isCopied ? { ...note } : note);
    const dialog = ref<{ show(): void }>();
    expose({ show: () => dialog.value!.show() });
    const field = () =>
      h(TextField as Component, {
        name: 'name',
        modelValue: edited.name,
        'onUpdate:modelValue': (typed: string) => (edited.name = typed),
      });
    return () => h(SiteDialog as Component, { ref: dialog, title: 'Rename' }, field);
  },
};

test.each([
  ['the record of the page behind it: a developer is told', 1],
  ['a copy: nothing is to be told', 0],
])('a dialog edits %s', async (_, complaints) => {
  alerts.length = 0;
  const props = { note: { name: 'Cove' }, isCopied: complaints === 0 };
  const dialog = mount(NoteDialog as unknown as Component, { props, global: { plugins: [[Quasar, {}] as never] } });
  (dialog.vm as unknown as { show(): void }).show();
  const input = () => document.querySelector<HTMLInputElement>('.q-dialog input')!;
  await expect.poll(input).toBeTruthy();
  input().value = 'Harbor';
  input().dispatchEvent(new Event('input'));
  await flushPromises();
  [...document.querySelectorAll<HTMLElement>('.q-dialog button')].find((one) => one.textContent === 'Cancel')!.click();
  await wait(1100);
  expect(alerts).toHaveLength(complaints);
});
