/*
 * Creates the form with its editor and bundles them with the right to edit and a save that several
 * buttons can share.
 */
import { useForm } from '@/common/forms/form';
import { UserService } from '@/common/session/user-service';
import { useControlSystemEditor } from '@/common/systems/editor/editor';
import { reactive, watchEffect } from 'vue';

/** What every layout of the editor works with. */
export function useSystemEdit() {
  const form = useForm();
  const editor = useControlSystemEditor(form);
  /** There are two buttons for it. */
  let saving: Promise<void> | undefined;

  const page = reactive({
    form,
    editor,
    get mayEdit(): boolean {
      return editor.controlSystem.isNew ? UserService.canAddSystems() : UserService.canEditSystems();
    },
    save(): Promise<void> {
      // A second click during a save gets the same promise. It is cleared after a failure too, so
      // the next click saves again.
      saving ??= editor.checkSettingsForSave().finally(() => {
        saving = undefined;
      });
      return saving;
    },
  });
  watchEffect(() => {
    form.isReadonly = !page.mayEdit;
  });
  return page;
}
export type SystemEdit = ReturnType<typeof useSystemEdit>;
