import { InitialConnectionResource } from '@/common/api/connections';
import type { Id } from '@/common/api/odata';
import type { ProgBackup } from '@/common/api/backups';
import { appProperties } from '@/common/config/app-properties';
import { date } from '@/common/filters/dates';
import { log } from '@/common/lib/log';
import { panelServices } from '@/common/programming/panel-services';
import { newestBackup } from '@/common/programming/prepared-programming';
import { alerts } from '@/common/ui/alerts';
import { showFailure } from '@/common/ui/failures';
import { ClientEventsService } from './client-events';
import { connectionWorkflow } from './workflow';

function tellOldProgramming(panelId: Id, { CreatedUtc }: ProgBackup): void {
  const text = `The new panel has its own programming. That of the old one is in the backups of this system on Tradewell, the last of ${date(CreatedUtc, 'short')}. Later changes are lost.`;
  alerts.push({ type: 'warning', title: panelServices.systemOf(panelId)?.name ?? undefined, text, stays: true });
}

/**
 * After the first connection of a panel that replaces another one, the cloud still lists the users of that one, if it
 * has stored their codes. This sends them to the panel, unless that is done with all other programming.
 */
async function bringUsersBack(panelId: Id): Promise<void> {
  const backup = panelServices.isSendingAll(panelId) ? undefined : await newestBackup(panelId);
  if (!backup) return;
  tellOldProgramming(panelId, backup);
  const { restoreStoredUsers } = await import('@/common/programming/restore-users');
  await restoreStoredUsers(panelId);
}

/** The first connection of a panel. Nothing can be sent to it before. */
export const InitialConnectionService = connectionWorkflow({
  name: 'initial connection',
  title: 'Initial Connection',
  reason: 'needs to connect to this system for the first time.',
  question: 'Perform Initial Connection?',
  keyName: 'Desired Remote Key',

  getIncomplete: InitialConnectionResource.getIncomplete,
  create: (panel_id, { account_number, remote_key }) =>
    InitialConnectionResource.create({ panel_id, acct_num: account_number, remote_key }),
  read: async (key) => (await InitialConnectionResource.get({ ...key })).icStatus,
  cancel: InitialConnectionResource.cancel,

  async succeeded(panelId, isOurs) {
    const isFirst = !ClientEventsService.initialConnection.hasBeenEstablished(panelId);
    try {
      await ClientEventsService.initialConnection.getEvents(panelId);
    } catch (failure) {
      log.error(failure);
      ClientEventsService.initialConnection.noteEstablished(panelId); // as reported by the job
    }
    if (isFirst && isOurs)
      await bringUsersBack(panelId).catch((failure) =>
        showFailure(failure, 'The users of the old panel could not be sent to the new one'),
      );
    if (appProperties.type === 'tradewell') void panelServices.sendAppFeatures(panelId).catch(log.error);
    await panelServices.systemChanged(panelId);
  },
  done: () => 'The panel is connected',
  failed: 'The panel could not be connected',
});
