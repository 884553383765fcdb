import { fieldsOf, guardUnsaved, mayLeave, notePlace } from '@/common/ui/leaving';
import { dropErrors } from '@/common/ui/popups';
import { ref } from 'vue';
import { tellBehind } from './editor';
import { useForm, useOuterForm } from './form';
import { showRefusals } from './refusals';
import { whileClosed } from './while-closed';

export interface DialogProps {
  readonly title: string;
  /**
   * What is typed here belongs to this: with `openAwaited` it finds back there after a session has ended. Without it the
   * title says so.
   */
  readonly of?: unknown;
  /** Whose it is, where the title doesn't say so: who has left by then hears it should the save fail. */
  readonly whose?: string;
  /** What is changed here stands in the record behind it at once: closing it drops nothing. */
  readonly live?: boolean;
  /** Who leaves while it works gives that up. */
  readonly stops?: boolean;
}

/** What the frames of all dialogs do about the text in their fields. */
export function useDialogForm(props: DialogProps) {
  const form = useOuterForm() ?? useForm(); // who opens it may need the form themselves
  const isOpen = ref(false);
  const isUnsaved = () => isOpen.value && !props.live && form.dirty;
  if (!props.live)
    guardUnsaved({
      isUnsaved,
      keep: { ...fieldsOf(form, () => props.of ?? props.title), take: () => (isUnsaved() ? form.edits() : []) },
      discard: () => form.pristine(),
      isSaving: () => !props.stops && form.isReadonly && isUnsaved(),
    });

  /** The user gives it up. */
  function close(): void {
    dropErrors();
    isOpen.value = false;
  }
  /** Escape, the phone's back button and a click beside it come here. The buttons below mean what they say. */
  async function leave(): Promise<void> {
    if (await mayLeave(isUnsaved)) close();
  }

  /** Closed for its save. Who leaves meanwhile hears of it should that fail, and finds back to what was typed. */
  const save = (run: () => unknown): Promise<unknown> =>
    whileClosed(form, async () => {
      const comeBack = notePlace();
      const name = [props.title, props.whose].filter(Boolean).join(' for ');
      try {
        await run();
      } catch (failure) {
        if (!isOpen.value) tellBehind(failure, `${name} did not work`, comeBack);
        else if (!showRefusals(form, failure)) throw failure;
        else form.check();
      }
    });

  return {
    form,
    isOpen,
    save,
    /** The button beside the main one. What is on its way can't be cancelled, only left. */
    cancel: () => (form.isReadonly ? leave() : close()),
    /** For the `q-dialog`. */
    toggle: (isWanted: boolean) => (isWanted ? (isOpen.value = true) : leave()),
    show: () => (isOpen.value = true),
    hide: () => (isOpen.value = false),
  };
}
