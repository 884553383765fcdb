import { InitialConnectionResource } from '@/common/api/connections';
import type { Id } from '@/common/api/odata';
import { appProperties } from '@/common/config/app-properties';
import { log } from '@/common/lib/log';
import { panelServices } from '@/common/programming/panel-services';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { newestBackup } from '@/common/programming/restoring/prepared-programming';
import { viewableConcepts } from '@/common/programming/read';
import { named, showFailure } from '@/common/ui/failures';
import { ClientEventsService } from './client-events';
import { tellOwn } from './old-programming';
import { connectionWorkflow } from './workflow';

/** Makes the cloud list the users of the new panel, in place of those that it has kept from the old one. */
export async function readOwnUsers(panel_id: Id): Promise<void> {
  if (!viewableConcepts(['user_codes']).length) return;
  const order = { panel_id, bypass: true, returnResults: false };
  await named('The users of the new panel could not be read', PanelProgrammingService.refresh('user_codes', order));
}

/**
 * After the first connection of a panel that replaces another one, the cloud still lists the users of that one, if it
 * has stored their codes. If the user wants the new panel's own programming, this reads those of that panel. Otherwise it
 * sends the old ones to the panel. Nothing is left to do if all other programming is sent, too.
 */
async function settleSuccessor(panel_id: Id, keepsOwn: boolean): Promise<void> {
  if (panelServices.getsAll(panel_id) || (!keepsOwn && !(await newestBackup(panel_id)))) return;
  async function bringOld(): Promise<void> {
    const { restoreStoredUsers } = await import('@/common/programming/restoring/restore-users');
    await named('The users of the old panel could not be sent to the new one', restoreStoredUsers(panel_id));
  }
  // First of all: the cloud has the old ones only until somebody has the new panel's users read.
  await (keepsOwn ? readOwnUsers(panel_id) : bringOld()).finally(() => tellOwn(panel_id));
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

  async succeeded({ key: { panel_id: panelId }, isOurs, keepsOwn }) {
    const isFirst = !ClientEventsService.initialConnection.hasBeenEstablished(panelId);
    try {
      await ClientEventsService.initialConnection.getEvents(panelId);
    } catch (failure) {
      log.error(failure);
      ClientEventsService.initialConnection.noteEstablished(panelId); // as reported by the job
    }
    if (isFirst && isOurs) await settleSuccessor(panelId, keepsOwn).catch((failure) => showFailure(failure));
    if (appProperties.type === 'tradewell') void panelServices.sendAppFeatures(panelId).catch(log.error);
    await panelServices.systemChanged(panelId);
  },
  readOwn: readOwnUsers,
  done: () => 'The panel is connected',
  failed: 'The panel could not be connected',
});
