/** The lowest firmware that can be tested remotely. */
export const PANEL_TEST_VERSIONS = {
  ZN_MIN_VERSION: '125',
  ZQ_MIN_VERSION: '182',
  ZQ_INT_MIN_VERSION: '682',
} as const;

/** The lowest firmware that can be updated remotely. Date codes are month-day-year, serial numbers hexadecimal. */
export const REMOTE_UPDATE_VERSIONS = {
  ZN_MIN_VERSION: '123',
  ZN_MIN_DATECODE: '06-30-15',
  ZN_MIN_SERIAL: '00044E5A',
  ZN_INT_VERSION: '600',
  ZQ_MIN_VERSION: '000',
  ZQ_MIN_DATECODE: '01-01-00',
} as const;
