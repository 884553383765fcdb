import { showFailureAfterLeaving } from '@/common/forms/failed-saves';
import { holdPage } from '@/common/lib/hold-page';
import { log } from '@/common/lib/log';
import { same } from '@/common/lib/model';
import { untilQuiet } from '@/common/programming/multi-panel/pending-jobs';
import { isOnline } from '@/common/programming/panel-services';
import { isLong, readWhole, refreshConcept } from '@/common/programming/read';
import { effectsOn } from '@/common/programming/restoring/restore';
import type { Effects } from '@/common/programming/restoring/restore-effects';
import { stateChange } from '@/common/router/current';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import {
  type LoadedBackup,
  PanelProgArchiveService,
  RESTORE_QUESTION,
} from '@/common/systems/panel-prog-archive-service';
import { ReplacePanelService } from '@/common/systems/replace-panel-service';
import { refusal } from '@/common/ui/failures';
import { notePlace } from '@/common/ui/leaving';
import { openDialog } from '@/common/ui/popups';
import { makePanel, mustBeFree, sendBackup, tellCodes } from './handover';

// A backup brings back people who have left, and deletes those who came since. The user decides on that by their names.

/**
 * What a backup would change for people. Compares it with what the cloud knows of the panel, as reading all of the panel
 * takes minutes: only its users are read, if they aren't too many. Undefined if that can't be found out.
 */
export async function effectsOfBackup(
  { PanelId, Data, CodesStored }: LoadedBackup,
  isForNewPanel = false,
): Promise<Effects | undefined> {
  try {
    const [now, then] = await Promise.all([makePanel(PanelId), makePanel(PanelId)]);
    await Promise.all([readWhole(now), then.loadProgBackup(Data)]); // goes on if the user leaves the screen
    if (isOnline(PanelId) && now.user_codes && !isLong(now, 'user_codes'))
      await refreshConcept(now, 'user_codes', 'merge').catch(log.debug);
    const effects = effectsOn(now, then.pristine, now.pristine.user_codes ?? [], CodesStored || isForNewPanel);
    // A new panel gets nobody else. Without their codes, those of the backup have to be entered again.
    return CodesStored ? effects : { ...effects, ...(isForNewPanel && { admitted: [] }) };
  } catch (failure) {
    log.debug('The backup could not be compared with its panel', failure);
    return undefined;
  }
}

interface Question {
  readonly title: string;
  readonly message: string;
}
/** Asks whether to send a backup, and names whom it concerns. */
export async function isBackupWanted(
  question: Question,
  backup: LoadedBackup,
  effects: Effects | undefined,
): Promise<boolean> {
  const { default: dialog } = await import('./restore-question.vue');
  return (await openDialog<boolean>(dialog, { ...question, effects, codes: tellCodes(backup) })) === true;
}

/** Asks until nothing has changed between the question and the answer, then sends the backup. */
async function askAndSend(data: LoadedBackup, isHere: () => boolean): Promise<void> {
  const { PanelId: panelId } = data;
  const system = ControlSystemsService.systemOf(panelId);
  /** The panel has all by then that this user has sent before. */
  const compare = () => untilQuiet(panelId).then(() => effectsOfBackup(data));
  let effects = await compare();
  let isConfirmed = false;
  while (isHere() && (await isBackupWanted(RESTORE_QUESTION, data, effects))) {
    isConfirmed = true;
    if (!(await PanelProgArchiveService.restorePanel(data, system?.panel))) throw 'USER_CANCELLED';
    const asked = effects;
    mustBeFree(panelId);
    ReplacePanelService.steps[panelId] = 'sending'; // its programming can't be edited from now on
    try {
      effects = await holdPage(compare); // colleagues may have added people meanwhile
      if (same(asked, effects)) return await sendBackup(data, isHere);
    } finally {
      if (!ReplacePanelService.replacingPanel(panelId)) delete ReplacePanelService.steps[panelId];
    }
    if (isHere()) continue;
    throw refusal('Who has access has changed meanwhile. Send it again to see whom it concerns.');
  }
  if (isConfirmed && !isHere()) throw 'USER_CANCELLED'; // the user has left the second question
}

/** Sends a backup back to its panel, if the user agrees. After that they can leave. */
export async function restoreBackup(data: LoadedBackup): Promise<void> {
  mustBeFree(data.PanelId);
  const change = stateChange;
  const isHere = () => stateChange === change;
  const comeBack = notePlace();
  try {
    await askAndSend(data, isHere);
  } catch (failure) {
    if (isHere()) throw failure;
    const name = ControlSystemsService.systemOf(data.PanelId)?.name;
    const why = failure === 'USER_CANCELLED' ? refusal('A question about it was cancelled.') : failure;
    showFailureAfterLeaving(why, `The backup of ${name} was not sent to its panel`, comeBack);
  }
}
