import type { Id } from './odata';
import { get, post, resource } from './resource';

/** One try of a strategy. */
export interface AttemptResult {
  AttemptNumber: number;
  /** "running", then "Success", "Failed to connect" or other words. */
  Result: string;
  ConnectionType: 'Persistent' | 'Cell' | 'CellularData' | 'Network' | 'None' | null;
}
/** A strategy: the values that the panel is called with. */
export interface ConnectionAttempt {
  Order: number;
  AccountNumber: number | string;
  RemoteKey: string;
  AttemptResults: AttemptResult[];
}

/** How far the connecting of a panel is. */
export interface ConnectionStatus {
  /** "new", "created", "acquired", "started", "running"; or how it ended. */
  JobStatus: string;
  JobMessage: string | null;
  GroupStatus: string;
  /** 0 preparing, 1 connecting, 2 programming, 3 verifying, 4 through. */
  CurrentUIStep: number;
  UIStep1Result: 'success' | 'fail' | null;
  UIStep2Result: 'success' | 'fail' | null;
  UIStep3Result: 'success' | 'fail' | null;
  CanBeCancelled: boolean;
  InitialConnectionAttemptList: ConnectionAttempt[] | null;
  SuccessfulConnection: boolean;
  RetryConnectionAttemptList: ConnectionAttempt[] | null;
  AttemptingReconnect: boolean;
  /** Percent, 0 to 100. */
  WaitPercentComplete: number;
  CurrentAttemptPercentComplete: number;
  DesiredAccountNumber: number | string | null;
  ConnectedAccountNumber: number | string | null;
  AccountNumberChanged: boolean;
  DesiredRemoteKey: string | null;
  ConnectedRemoteKey: string | null;
  RemoteKeyChanged: boolean;
}

/** What is asked for when a connection job is created. */
interface ConnectionOrder {
  panel_id: Id;
  acct_num: number | string | null;
  remote_key: string | null;
  account_prefix?: number | string | null;
}
/** Names a connection job of a panel. */
export interface ConnectionJobKey {
  panel_id: Id;
  groupID: number;
}

export const InitialConnectionResource = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/InitialConnection/:panel_id/:action',
  actions: {
    getIncomplete: get<{ Id: number }>({ action: 'Incomplete' }),
    create: post<{ Id: number }, ConnectionOrder>({
      panel_id: '@panel_id',
      DesiredAccountNumber: '@acct_num',
      DesiredRemoteKey: '@remote_key',
    }),
    get: get<{ icStatus?: Partial<ConnectionStatus> }>(),
    cancel: post<{ Description: string }, ConnectionJobKey>({
      panel_id: '@panel_id',
      action: 'Cancel',
      GroupId: '@groupID',
    }),
  },
});

export const ChangeConnectionInfoResource = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/ChangeConnectionInfo/:panel_id/:action',
  actions: {
    getIncomplete: get<{ Id: number }>({ action: 'Incomplete' }),
    create: post<{ Id: number }, ConnectionOrder>({
      panel_id: '@panel_id',
      DesiredAccountNumber: '@acct_num',
      DesiredRemoteKey: '@remote_key',
      DesiredAccountPrefix: '@account_prefix',
    }),
    get: get<{ cciStatus?: Partial<ConnectionStatus> }>(),
    cancel: post<{ Description: string }, ConnectionJobKey>({
      panel_id: '@panel_id',
      action: 'Cancel',
      GroupId: '@groupID',
    }),
  },
});

export const ClientEventsAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/client_events/:dataType/:dataId/:category',
  actions: {
    getInitialConnectionSucceeded: get<{ hasBeenEstablished: boolean }>({
      dataType: 'panels',
      category: 'initial_connection',
    }),
    getChangeConnectionInfoSucceeded: get({ dataType: 'panels', category: 'change_connection_info' }),
  },
});
