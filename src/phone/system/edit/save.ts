import type { ControlSystemEditor } from '@/common/systems/editor/editor';
import { alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';

/**
 * The phone saves at once: it asks nothing before, and covers the form meanwhile. The page has its own way of looking a
 * SIM up.
 */
export function phoneSave(editor: ControlSystemEditor, page: Pick<ControlSystemEditor, 'findSIM'>) {
  async function save(): Promise<void> {
    const { controlSystem, panel } = editor;
    if (panel.programming_type === 'MicroSkyvane') {
      try {
        await editor.activateMicroSkyvane((...sim) => page.findSIM(...sim));
      } catch (failure) {
        if (!controlSystem.errors) alerts.push({ type: 'error', text: 'Error saving control system.' });
        throw failure;
      }
    }
    await editor.prepareToSave();
    await editor.saveRecord();
  }

  return {
    saveSystem: () => Popups.busy(editor.saveAndClose(save), 'Saving System...'),
  };
}
