import { isSetUpBySim } from '@/common/config/panel-models';
import type { ControlSystemEditor } from '@/common/systems/editor/editor';
import { Popups } from '@/common/ui/popups';

/**
 * The phone saves at once: it asks only whether a SIM was moved here, and covers the form meanwhile. The page has its own
 * way of looking a SIM up.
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
      let isAwaited = true;
      const saving = editor.saveAndClose(save, () => isAwaited);
      const isSaved = await Popups.busy(saving, 'Saving System...', () => {
        isAwaited = false;
      });
      if (!isSaved) editor.sysForm.check(); // no field takes the focus as long as it is covered
    },
  };
}
