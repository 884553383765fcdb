import { ChangeConnectionInfoResource } from '@/common/api/connections';
import { appProperties } from '@/common/config/app-properties';
import { log } from '@/common/lib/log';
import { states } from '@/common/router/current';
import { ClientEventsService } from '@/common/systems/client-events';
import { connectionWorkflow } from './workflow';

const workflow = connectionWorkflow({
  name: 'change connection info',
  title: 'Change Connection Info',
  reason: 'needs to connect to this system to change its connection information.',
  question: 'Change Connection Info?',
  keyName: 'Remote Key',

  getIncomplete: ChangeConnectionInfoResource.getIncomplete,
  create: (panel_id, { account_number, account_prefix, remote_key }) =>
    ChangeConnectionInfoResource.create({ panel_id, acct_num: account_number, remote_key, account_prefix }),
  read: async (key) => (await ChangeConnectionInfoResource.get({ ...key })).cciStatus,
  cancel: ChangeConnectionInfoResource.cancel,

  closed() {
    if (appProperties.type === 'tradewell') void states.reload();
  },
  succeeded: (panelId) =>
    ClientEventsService.changeConnectionInfo.getChangeConnectionInfoEvents(panelId).catch(log.error),
});

export const ChangeConnectionInfoService = Object.assign(workflow, {
  /** Gives a connected panel the account and the remote key that stand in its record, saved or not. */
  changeConnectionInfo: workflow.connect,
});
