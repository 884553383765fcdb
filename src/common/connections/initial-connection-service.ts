import { InitialConnectionResource } from '@/common/api/connections';
import { appProperties } from '@/common/config/app-properties';
import { log } from '@/common/lib/log';
import { panelServices } from '@/common/programming/panel-services';
import { ClientEventsService } from './client-events';
import { connectionWorkflow } from './workflow';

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

  async succeeded(panelId) {
    try {
      await ClientEventsService.initialConnection.getEvents(panelId);
    } catch (failure) {
      log.error(failure);
      ClientEventsService.initialConnection.noteEstablished(panelId); // as reported by the job
    }
    if (appProperties.type === 'tradewell') void panelServices.sendAppFeatures(panelId).catch(log.error);
    await panelServices.systemChanged(panelId);
  },
  done: () => 'The panel is connected',
  failed: 'The panel could not be connected',
});
