import { date } from '@/common/filters/dates';
import { log } from '@/common/lib/log';
import { same } from '@/common/lib/model';
import { isOnline } from '@/common/programming/panel-services';
import { isLong, refreshConcept } from '@/common/programming/read';
import { effectsOn } from '@/common/programming/restoring/restore';
import type { Effects } from '@/common/programming/restoring/restore-effects';
import {
  type LoadedBackup,
  PanelProgArchiveService,
  RESTORE_QUESTION,
} from '@/common/systems/panel-prog-archive-service';
import { openDialog } from '@/common/ui/popups';
import { makePanel, mustBeFree, sendBackup } from './handover';

// A backup brings back people who have left, and deletes those who came since. The user decides on that by their names.

/**
 * What a backup would change for people. Compares it with what the cloud knows of the panel, as reading all of the panel
 * takes minutes: only its users are read, if they aren't too many. Undefined if that can't be found out.
 */
export async function effectsOfBackup({ PanelId, Data, CodesStored }: LoadedBackup): Promise<Effects | undefined> {
  try {
    const [now, then] = await Promise.all([makePanel(PanelId), makePanel(PanelId)]);
    await Promise.all([now.fetchAllConcepts(), then.loadProgBackup(Data)]);
    if (isOnline(PanelId) && now.user_codes && !isLong(now, 'user_codes'))
      await refreshConcept(now, 'user_codes').catch(log.debug);
    return effectsOn(now, then.pristine, now.pristine.user_codes ?? [], CodesStored);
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
  { CreatedUtc, CodesStored }: LoadedBackup,
  effects: Effects | undefined,
): Promise<boolean> {
  const { default: dialog } = await import('./restore-question.vue');
  const codesOf = CodesStored ? date(CreatedUtc, 'short') : undefined;
  return (await openDialog<boolean>(dialog, { ...question, effects, codesOf })) === true;
}

/** Sends the open backup back to its panel, if the user agrees. */
export async function restoreBackup(): Promise<void> {
  const { backup } = PanelProgArchiveService.cache;
  const { data } = backup;
  if (!data) return;
  mustBeFree(data.PanelId);
  let effects = await effectsOfBackup(data);
  for (let known: typeof effects | null = null; !same(known, effects);) {
    if (backup.data !== data) return; // the user has left
    if (!(await isBackupWanted(RESTORE_QUESTION, data, effects))) return;
    [known, effects] = [effects, await effectsOfBackup(data)]; // colleagues may have added people meanwhile
  }
  await sendBackup();
}
