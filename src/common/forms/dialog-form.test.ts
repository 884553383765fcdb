/*
 * Mounts dialogs into the page and works them through their inputs and buttons, as a user would.
 * The tests follow what outlives a dialog: a change that leaked into the record behind it, a save
 * that goes on after the dialog was left, and typed text that has to reach the next dialog. They
 * share the page's document and the list of alerts, and wait in real time where the dialog works
 * on unawaited.
 */
import { editedRecord } from '@/common/api/keep-edits';
import { noteRead } from '@/common/lib/record-edits';
import { wait } from '@/common/lib/wait';
import { alerts } from '@/common/ui/alerts';
import { collectDrafts, restoreDrafts } from '@/common/ui/leaving';
import { whenBack } from '@/common/ui/when-back';
import SiteDialog from '@/common/widgets/site-dialog.vue';
import { enableAutoUnmount, flushPromises, mount, type VueWrapper } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { afterEach, expect, test, vi } from 'vitest';
import { type Component, effectScope, h, reactive, ref, type SetupContext } from 'vue';
import { useForm } from './form';
import { keepRecord } from './keep-record';
import TextField from './text-field.vue';

enableAutoUnmount(afterEach);

interface Opened {
  show(): void;
  hide(): void;
}
const NoteDialog = {
  props: { note: { type: Object, required: true }, isCopied: Boolean },
  setup({ note, isCopied }: { note: { name: string }; isCopied: boolean }, { expose }: SetupContext) {
    // The copy takes the typing and leaves `note` alone. Without it, `reactive(note)` writes
    // through into the very object that the parent passed in.
    const edited = reactive(isCopied ? { ...note } : note);
    noteRead(edited);
    keepRecord(useForm(), () => editedRecord(edited));
    const dialog = ref<Opened>();
    expose({ show: () => dialog.value!.show(), hide: () => dialog.value!.hide() });
    const field = () =>
      h(TextField as Component, {
        name: 'name',
        modelValue: edited.name,
        'onUpdate:modelValue': (typed: string) => (edited.name = typed),
      });
    return () => h(SiteDialog as Component, { ref: dialog, title: 'Rename' }, field);
  },
};

async function open(props: object) {
  const dialog = mount(NoteDialog as unknown as Component, { props, global: { plugins: [[Quasar, {}] as never] } });
  const opened = dialog.vm as unknown as Opened;
  opened.show();
  await expect.poll(input).toBeTruthy();
  return opened;
}
/**
 * The last one, because a dialog that is fading out can still have its input in the page.
 */
const input = () => [...document.querySelectorAll<HTMLInputElement>('.q-dialog input')].at(-1)!;
async function type(text: string) {
  input().value = text;
  input().dispatchEvent(new Event('input'));
  await flushPromises();
}

async function press(label: string) {
  [...document.querySelectorAll('button')].findLast(({ textContent }) => textContent === label)!.click();
  await wait(50);
}

test.each([
  ['the record of the page behind it: a developer is told', 1],
  ['a copy: nothing is to be told', 0],
])('a dialog edits %s', async (_, complaints) => {
  // The list is shared by the whole module, so messages of an earlier case would be counted here.
  alerts.length = 0;
  const props = { note: { name: 'Cove' }, isCopied: complaints === 0 };
  await open(props);
  await type('Harbor');
  await press('Cancel');
  // Closing starts the check of the page without awaiting it. Without this wait, the case that
  // expects no message would pass before one could come.
  await wait(1100);
  expect(alerts).toHaveLength(complaints);
});

test.each([
  ['dialog', () => press('Close')],
  ['page', async (dialog: VueWrapper) => dialog.unmount()],
])('what the screen shows is read again after a save whose %s was left', async (_, leave) => {
  const screen = effectScope();
  const read = vi.fn<() => Promise<void>>(async () => {});
  screen.run(() => whenBack(read));
  let end = () => {};
  // Keeps the save running until the test calls `end`, which gets its real function when "Save"
  // calls `run`.
  const run = () => new Promise<void>((done) => (end = done));
  const props = { title: 'Rename', ok: 'Save', run };
  const dialog = mount(SiteDialog as Component, { props, global: { plugins: [[Quasar, {}] as never] } });
  (dialog.vm as unknown as Opened).show();
  await flushPromises();
  await press('Save');
  await leave(dialog);
  // The save still runs, so the form is read-only and `untilShown` has not come to `readScreens`.
  // Reading now would show the old record.
  expect(read).not.toHaveBeenCalled();
  end();
  await vi.waitFor(() => expect(read).toHaveBeenCalledOnce());
  screen.stop();
});

test('who signs in again while the old dialog still fades out finds the text in the new one', async () => {
  const props = { note: { name: 'Cove' }, isCopied: true };
  const old = await open(props);
  await type('Harbor');
  // Has to come before `hide`: once the dialog is closed, its `take` gives no edits. Both dialogs
  // lack a `draftKey`, so the title "Rename" is the key under which the second finds the text of
  // the first.
  const typed = collectDrafts();
  old.hide();
  restoreDrafts(typed);
  await flushPromises();
  await open(props);
  expect(input().value).toBe('Harbor');
});
