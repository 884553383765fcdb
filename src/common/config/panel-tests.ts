export const PANEL_TEST_TYPES = {
  COMM_TEST: 'communication_test',
  SENSOR_TEST: 'sensor_test',
  WIRELESS_TEST: 'wireless_test',
  ZWAVE_DIAGNOSTICS_TEST: 'zwave_test',
  ZWAVE_OPTIMIZATION: 'zwave_optimize',
  PIR_WALK_TEST: 'walk_test',
} as const;
export type PanelTestType = (typeof PANEL_TEST_TYPES)[keyof typeof PANEL_TEST_TYPES];

/** The states of a running test in the front ends. */
const PANEL_TEST_STATUSES = {
  NEW: 'NEW',
  RUNNING: 'RUNNING',
  CANCELLED: 'CANCELLED',
  STOPPED: 'STOPPED',
} as const;
export type PanelTestStatus = keyof typeof PANEL_TEST_STATUSES;

/** What a communication test covers, sent as `path_no_tt`. */
export const COMM_TEST_TYPES = {
  All: '0',
  Network: 'N',
  Cellular: 'C',
} as const;

/** The kinds of a walk test, sent as `tipe`. */
export const WALK_TEST_TYPE = {
  STANDARD: 'S',
  WIRELESS: 'W',
  PIR: 'P',
} as const;

/**
 * The messages for the codes of a communication test. A cellular path is good at 6, a network path at 4; any higher
 * code is a failure.
 */
export const COMM_TEST_RESPONSE_MESSAGES: Readonly<Record<'CELL' | 'NET', Readonly<Record<number, string>>>> = {
  CELL: {
    0: 'Please Wait',
    1: 'Modem Operating',
    2: 'Identified',
    3: 'Tower Detected',
    4: 'Registered',
    5: 'APN Accepted',
    6: 'Comm Path Good',
    7: 'No Modem Found',
    8: 'No SIM card',
    9: 'No Tower',
    10: 'Not Registered',
    11: 'APN Error',
    12: 'No ACK Received',
    13: 'Not activated',
    14: 'Connect Error',
    15: 'No Signal',
  },
  NET: {
    0: 'Link OK',
    1: 'DHCP OK',
    2: 'Gateway Found',
    3: 'Destination Found',
    4: 'Network Communication Good',
    5: 'Link Error',
    6: 'DHCP Error',
    7: 'No Gateway',
    8: 'No Destination',
    9: 'Not Connected',
    10: 'Remote Connect',
    11: 'Invalid Port',
    12: 'No ACK Received',
  },
};
