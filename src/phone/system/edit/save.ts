import { isSetUpBySim } from '@/common/config/panel-models';
import type { ControlSystemEditor } from '@/common/systems/editor/editor';
import { Popups } from '@/common/ui/popups';

/**
 * Saves a system on the phone. The only question is whether to move a SIM to this system. The form is covered
 * meanwhile. `page` looks up SIMs in the phone's own way.
 */
export function phoneSave(editor: ControlSystemEditor, page: Pick<ControlSystemEditor, 'findSIM'>) {
  async function save(): Promise<void> {
    if (isSetUpBySim(editor.panel.programming_type))
      await editor.activateMicroSkyvane((...sim) => page.findSIM(...sim));
    await editor.prepareToSave();
    await editor.saveRecord();
  }

  return {
    async saveSystem(): Promise<void> {
      if (!(await editor.maySaveSim())) return;
      let hasDraft = true;
      const saving = editor.saveAndClose(save, () => hasDraft);
      const isSaved = await Popups.busy(saving, 'Saving System...', () => {
        hasDraft = false;
      });
      if (!isSaved) editor.sysForm.check(); // while the form is covered, no field can get the focus
    },
  };
}
