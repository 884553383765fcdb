import { holdPage } from '@/common/lib/hold-page';
import { noteAfter } from '@/common/ui/dialog-with-draft';
import { guardUnsaved, mayLeave, notePlace } from '@/common/ui/leaving';
import { dropErrors } from '@/common/ui/popups';
import { readScreens } from '@/common/ui/when-back';
import { until } from '@vueuse/core';
import { getCurrentInstance, onScopeDispose, ref, watch } from 'vue';
import { showFailureAfterLeaving } from './failed-saves';
import { useForm, useOuterForm } from './form';
import { fieldsOf } from './keep-text';
import { watchPage } from './page-behind';
import { showRefusals } from './refusals';
import { formsBeingSaved, whileSaving } from './while-saving';

export interface DialogProps {
  readonly title: string;
  /** Given by `dialogWithDraft`: under this key the dialog's text waits for the next sign-in. */
  readonly draftKey?: string;
  /** Names the record, if the title doesn't: for the message of a save that failed after the user had left. */
  readonly whose?: string;
  /** Its fields write straight into the record of the page behind it, so closing it drops nothing. */
  readonly live?: boolean;
  /** Leaving the dialog ends its work. Otherwise the work goes on in the background. */
  readonly stops?: boolean;
}

/** The form in a dialog, for the frames `site-dialog` and `modal-screen`. It asks before unsaved text is dropped. */
export function useDialogForm(props: DialogProps) {
  const form = useOuterForm() ?? useForm(); // the dialog's own component may have made it already
  const isOpen = ref(false);
  const isClosed = ref(false); // not so before it opens
  watch(isOpen, (now) => (isClosed.value = !now), { flush: 'sync' });
  const isUnsaved = () => isOpen.value && !props.live && form.dirty;
  const keyOf = () => props.draftKey ?? props.title;
  const typed = { isUnsaved, isSaving: () => !props.stops && form.isReadonly };
  if (!props.live)
    guardUnsaved({
      ...typed,
      keep: { ...fieldsOf(form, keyOf, () => isClosed.value), take: () => (isUnsaved() ? form.edits() : []) },
      discard: () => form.pristine(),
    });

  let checkPage: (() => Promise<void>) | undefined;
  if (import.meta.env.DEV) {
    const given = getCurrentInstance()?.parent?.props;
    watch(isOpen, (now) => now && (checkPage = watchPage(given)), { flush: 'sync' });
  }

  /** Closes without a question. */
  function close(): void {
    if (isUnsaved()) void checkPage?.();
    dropErrors();
    isOpen.value = false;
  }
  /** Resolves when the screen behind the dialog shows what is being saved. */
  async function untilShown(): Promise<void> {
    await until(() => form.isReadonly).toBe(false);
    await readScreens();
  }
  let shown: Promise<void> | undefined;
  /** To be called when the dialog or its page is left: who opens it again waits for a save that goes on. */
  function noteSaving(): void {
    if (!formsBeingSaved().includes(form)) return;
    shown ??= untilShown().finally(() => (shown = undefined));
    noteAfter(keyOf(), shown);
  }
  onScopeDispose(noteSaving);
  /** For Escape, the phone's back button and a click beside the dialog: these ask before unsaved text is dropped. */
  async function leave(): Promise<void> {
    if (!(await mayLeave(typed))) return;
    noteSaving();
    close();
  }

  /**
   * Runs the main button's work with the form read-only. Should it fail after the user has left, a message leads back.
   */
  const save = (run: () => unknown): Promise<unknown> =>
    whileSaving(form, async () => {
      const comeBack = notePlace();
      const name = [props.title, props.whose].filter(Boolean).join(' for ');
      try {
        await (props.stops ? run() : holdPage(async () => run()));
      } catch (failure) {
        if (!isOpen.value) showFailureAfterLeaving(failure, `${name} did not work`, comeBack);
        else if (!showRefusals(form, failure)) throw failure;
        else form.check();
      }
    });

  return {
    form,
    isOpen,
    save,
    /** For "Cancel", which drops the text without a question. A save that is running can't be cancelled, only left. */
    cancel: () => (form.isReadonly ? leave() : close()),
    /** For the `q-dialog`. */
    toggle: (isWanted: boolean) => (isWanted ? (isOpen.value = true) : leave()),
    show: () => (isOpen.value = true),
    hide: () => (isOpen.value = false),
  };
}
