import { lastRun } from '@/common/lib/last-run';
import { isEdited } from '@/common/lib/whole-record';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { UserService } from '@/common/session/user-service';
import { tell } from '@/common/ui/failures';
import type { controlSystemModel } from '../control-system-model';
import type { ControlSystemEditor } from './editor';

export interface PanelRefresh {
  zonesIsBusy: boolean;
  devicesIsBusy: boolean;
  /** Reads the system again, for what was changed elsewhere. What was typed here stays. */
  getControlSystem(): Promise<void>;
  /**
   * Saves, has the panel's zones read, and shows them. Who may not edit systems only reads. False when that failed, which
   * is told by then, or when nobody waits for it any more.
   */
  refreshZones(): Promise<boolean>;
  refreshDevices(): Promise<boolean>;
  /** Reads the doors from the panel. Nothing is saved, and what is typed or ticked stays. */
  readDoors(): Promise<boolean>;
}

const FAILED = {
  zone_informations: 'Error connecting to system',
  device_informations: 'Error while Refreshing Devices',
};
type List = keyof typeof FAILED;

/** False when it was refused; then that is told, unless nobody is there any more. */
export async function saveOrTell(system: controlSystemModel, isLate: () => boolean): Promise<boolean> {
  try {
    await system.save();
    return true;
  } catch (failure) {
    // What is wrong with a field stands there.
    if (!isLate() && !system.errors) tell(failure, 'Error saving System Information');
    return false;
  }
}

/** What the form holds beside the system: only its own save sends that. */
const SENT_LATER = [
  'rate_plan',
  'sms_pack',
  'auto_program',
  'template',
  'competitor_name',
  'competitor_cell_identifier',
  'competitor_photo',
  'CanPOD',
  'DealerChargesId',
  'CustomerEmail',
];

/** After the system alone was saved: nobody is asked about changes that are none any more. */
function forgetSaved({ controlSystem, sysForm }: ControlSystemEditor): void {
  const isWaiting = sysForm.edits().some(([, ...path]) => SENT_LATER.includes(path.at(-1)!));
  if (!isWaiting && !sysForm.invalid && !isEdited(controlSystem)) sysForm.pristine();
}

/** What the panel's own programming offers to choose from: its zones and its doors. */
export function panelRefresh(editor: ControlSystemEditor): PanelRefresh {
  const begin = { zone_informations: lastRun(), device_informations: lastRun() };

  async function read(list: List, isLate: () => boolean): Promise<boolean> {
    const order = { panel_id: editor.panel.id, additionalParams: { tracked: true }, returnResults: false };
    try {
      await UserService.whileBusy(PanelProgrammingService.refresh(list, order));
    } catch (failure) {
      if (!isLate()) tell(failure, FAILED[list]);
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
      if (controlSystem.isNew && useBilling.show) editor.copyAddress();
      if (UserService.canEditSystems()) {
        if (!(await editor.maySaveSim()) || !(await saveOrTell(controlSystem, isLate))) return false;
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
