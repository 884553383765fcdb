import { get, post, resource } from './resource';

export const InitialConnectionResource = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/InitialConnection/:panel_id/:action',
  actions: {
    getIncomplete: get({ action: 'Incomplete' }),
    create: post({ panel_id: '@panel_id', DesiredAccountNumber: '@acct_num', DesiredRemoteKey: '@remote_key' }),
    get: get(),
    cancel: post({ panel_id: '@panel_id', action: 'Cancel', GroupId: '@groupID' }),
  },
});

export const ChangeConnectionInfoResource = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/ChangeConnectionInfo/:panel_id/:action',
  actions: {
    getIncomplete: get({ action: 'Incomplete' }),
    create: post({
      panel_id: '@panel_id',
      DesiredAccountNumber: '@acct_num',
      DesiredRemoteKey: '@remote_key',
      DesiredAccountPrefix: '@account_prefix',
    }),
    get: get(),
    cancel: post({ panel_id: '@panel_id', action: 'Cancel', GroupId: '@groupID' }),
  },
});

export const ClientEventsAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/client_events/:dataType/:dataId/:category',
  actions: {
    getInitialConnectionSucceeded: get({ dataType: 'panels', category: 'initial_connection' }),
    getChangeConnectionInfoSucceeded: get({ dataType: 'panels', category: 'change_connection_info' }),
  },
});
