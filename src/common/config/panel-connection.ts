/** `com_type` of `communication`, outside the ZQ580 family. */
export const PANEL_COMM_TYPE = {
  WIFI: '1',
  CONTACT_ID: '5',
  CELL: '6',
  NETWORK: '7',
  DIGITAL_DIALER: '8',
} as const;

/** `comm_type` of each of the `communication_paths` of the ZQ580 family. */
export const ZQ_PANEL_COMM_TYPE = {
  WIFI: 'W',
  NETWORK: 'N',
  CELL: 'L',
} as const;

/** Why a panel could not be connected. */
export const ERROR_CODES = {
  INVALID_REMOTE_KEY: '2',
  INVALID_ACCOUNT_NUMBER: '3',
  CONNECTION_TIMED_OUT: '7',
  PANEL_ERROR: '-1',
} as const;
