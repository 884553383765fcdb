import { lastRun } from '@/common/lib/last-run';
import { isEdited } from '@/common/lib/record-edits';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { UserService } from '@/common/session/user-service';
import { showFailure } from '@/common/ui/failures';
import type { ControlSystemEditor } from './editor';
import { takeWithoutKey } from './remote-key';

export interface PanelRefresh {
  zonesIsBusy: boolean;
  devicesIsBusy: boolean;
  /** Reads the system again, and keeps the user's edits. */
  getControlSystem(): Promise<void>;
  /**
   * Saves the system, reads the zones from the panel and shows them. Does not save for users who may not edit systems.
   * False if something has failed, which the user has been told, or if the user has left the screen.
   */
  refreshZones(): Promise<boolean>;
  refreshDevices(): Promise<boolean>;
  /** Reads the doors from the panel. Saves nothing, and keeps the user's edits. */
  readDoors(): Promise<boolean>;
}

const FAILED = {
  zone_informations: 'Error connecting to system',
  device_informations: 'Error while Refreshing Devices',
};
type List = keyof typeof FAILED;

/**
 * False if the save has failed. Shows the failure, unless the user has left the screen. A new remote key waits for the
 * user's own save.
 */
export async function saveOrShowFailure(editor: ControlSystemEditor, isLate: () => boolean): Promise<boolean> {
  try {
    await editor.controlSystem.saveInTurn(takeWithoutKey(editor));
    return true;
  } catch (failure) {
    // Errors of fields are shown at the fields.
    if (!isLate() && !editor.controlSystem.errors) showFailure(failure, 'Error saving System Information');
    return false;
  }
}

/** To be called after only the system's record was saved. If the form has no other edits, it counts as saved. */
function forgetSaved({ controlSystem, competitorInfo, sysForm }: ControlSystemEditor): void {
  const isWaiting = sysForm.record?.isEdited || competitorInfo.img || isEdited(controlSystem);
  if (!isWaiting && !sysForm.invalid) sysForm.pristine();
}

/** Reads zones and doors from the panel, as choices for the form. */
export function panelRefresh(editor: ControlSystemEditor): PanelRefresh {
  const begin = { zone_informations: lastRun(), device_informations: lastRun() };

  async function read(list: List, isLate: () => boolean): Promise<boolean> {
    const order = { panel_id: editor.panel.id, additionalParams: { tracked: true }, returnResults: false };
    try {
      await UserService.whileBusy(PanelProgrammingService.refresh(list, order));
    } catch (failure) {
      if (!isLate()) showFailure(failure, FAILED[list]);
      return false;
    }
    if (isLate()) return false;
    await editor.getControlSystem();
    return true;
  }

  async function refresh(list: List, busy: 'zonesIsBusy' | 'devicesIsBusy'): Promise<boolean> {
    const isLate = begin[list]();
    const { controlSystem, useBilling } = editor;
    editor[busy] = true;
    try {
      if (controlSystem.isNew && useBilling.show) await editor.copyAddress();
      if (UserService.canEditSystems()) {
        if (!(await editor.maySaveSim()) || !(await saveOrShowFailure(editor, isLate))) return false;
        forgetSaved(editor);
      }
      return !isLate() && (await read(list, isLate));
    } finally {
      editor[busy] = false;
    }
  }

  return {
    zonesIsBusy: false,
    devicesIsBusy: false,
    getControlSystem: () => editor.controlSystem.readAgain(),
    refreshZones: () => refresh('zone_informations', 'zonesIsBusy'),
    refreshDevices: () => refresh('device_informations', 'devicesIsBusy'),
    readDoors: () => read('device_informations', begin.device_informations()),
  };
}
