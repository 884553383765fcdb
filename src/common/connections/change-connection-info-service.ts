/*
 * Describes the job that gives a connected panel another account or remote key, and hands it to
 * the shared connection workflow. The entries translate between the workflow's names and those of
 * the requests, and say what to refresh after a success.
 */
import { ChangeConnectionInfoResource } from '@/common/api/connections';
import { log } from '@/common/lib/log';
import { panelServices } from '@/common/programming/panel-services';
import { ClientEventsService } from './client-events';
import { connectionWorkflow } from './workflow';

const workflow = connectionWorkflow({
  name: 'change connection info',
  title: 'Change Connection Info',
  reason: 'needs to connect to this system to change its connection information.',
  question: 'Change Connection Info?',
  keyName: 'Remote Key',

  getIncomplete: ChangeConnectionInfoResource.getIncomplete,
  // The prefix goes along here, while the initial connection sends only the account number and the
  // key.
  create: (panel_id, { account_number, account_prefix, remote_key }) =>
    ChangeConnectionInfoResource.create({ panel_id, acct_num: account_number, remote_key, account_prefix }),
  read: async (key) => (await ChangeConnectionInfoResource.get({ ...key })).cciStatus,
  cancel: ChangeConnectionInfoResource.cancel,

  async succeeded({ key: { panel_id: panelId } }) {
    // A failure here is only logged, so that the system is still reported as changed below.
    await ClientEventsService.changeConnectionInfo.getChangeConnectionInfoEvents(panelId).catch(log.error);
    await panelServices.systemChanged(panelId);
  },
  // With prefix 1 and account 5014 this ends in "1-5014".
  done: ({ account_prefix, account_number }) => `The account number is now ${account_prefix}-${account_number}`,
  failed: 'Error Changing Account Number',
});

export const ChangeConnectionInfoService = Object.assign(workflow, {
  /** Changes the account or the remote key of a connected panel. */
  changeConnectionInfo: workflow.connect,
});
