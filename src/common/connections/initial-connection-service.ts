import { InitialConnectionResource } from '@/common/api/connections';
import { appProperties } from '@/common/config/app-properties';
import { log } from '@/common/lib/log';
import { useGate } from '@/common/programming/gate';
import { ClientEventsService } from '@/common/systems/client-events';
import { type Panels, panels, usePanels } from './panels';
import { connectionWorkflow } from './workflow';

const workflow = connectionWorkflow({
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
      ClientEventsService.initialConnection.noteEstablished(panelId); // the job has said so
    }
    panels.noteConnected();
    if (appProperties.type === 'tradewell') void panels.sendAppFeatures(panelId).catch(log.error);
  },
});

/** The first connection of a panel, without which nothing reaches it. */
export const InitialConnectionService = Object.assign(workflow, {
  /** From now on programming passes through here. */
  start(given: Panels): void {
    usePanels(given);
    useGate({
      ensureConnectionReady: workflow.ensureConnectionReady,
      hasBeenEstablished: ClientEventsService.initialConnection.hasBeenEstablished,
    });
  },
});
