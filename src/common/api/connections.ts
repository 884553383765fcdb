import type { Id } from './odata';
import { get, post, resource } from './resource';

/** One attempt to connect. */
export interface AttemptResult {
  AttemptNumber: number;
  /** "running", later "Success", "Failed to connect" or another text. */
  Result: string;
  ConnectionType: 'Persistent' | 'Cell' | 'CellularData' | 'Network' | 'None' | null;
}
/** A set of values with which the cloud tries to connect to the panel. */
export interface ConnectionAttempt {
  Order: number;
  AccountNumber: number | string;
  RemoteKey: string;
  AttemptResults: AttemptResult[];
}

/** The progress of connecting to a panel. */
export interface ConnectionStatus {
  /** "new", "created", "acquired", "started", "running", or the result. */
  JobStatus: string;
  JobMessage: string | null;
  GroupStatus: string;
  /** 0 preparing, 1 connecting, 2 programming, 3 verifying, 4 done. */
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

/** The order for a connection job. */
interface ConnectionOrder {
  panel_id: Id;
  acct_num: number | string | null;
  remote_key: string | null;
  account_prefix?: number | string | null;
}
/** Identifies a connection job of a panel. */
export interface ConnectionJobKey {
  panel_id: Id;
  groupID: number;
}

const ofConnectionJob = {
  getIncomplete: get<{ Id: number }>({ action: 'Incomplete' }),
  cancel: post<{ Description: string }, ConnectionJobKey>({
    panel_id: '@panel_id',
    action: 'Cancel',
    GroupId: '@groupID',
  }),
};

export const InitialConnectionResource = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/InitialConnection/:panel_id/:action',
  actions: {
    ...ofConnectionJob,
    create: post<{ Id: number }, ConnectionOrder>({
      panel_id: '@panel_id',
      DesiredAccountNumber: '@acct_num',
      DesiredRemoteKey: '@remote_key',
    }),
    get: get<{ icStatus?: Partial<ConnectionStatus> }>(),
  },
});

export const ChangeConnectionInfoResource = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/ChangeConnectionInfo/:panel_id/:action',
  actions: {
    ...ofConnectionJob,
    create: post<{ Id: number }, ConnectionOrder>({
      panel_id: '@panel_id',
      DesiredAccountNumber: '@acct_num',
      DesiredRemoteKey: '@remote_key',
      DesiredAccountPrefix: '@account_prefix',
    }),
    get: get<{ cciStatus?: Partial<ConnectionStatus> }>(),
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
