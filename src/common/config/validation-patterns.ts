/**
 * Holds regular expressions as strings for input fields and for the numbers of modems and SIM
 * cards, and the numbering of the modem kinds. The field patterns are mostly without anchors, so
 * whoever uses them has to match the whole value.
 */
const BYTE = '(25[0-5]|2[0-4][0-9]|[01]?[0-9][0-9]?)';
/**
 * Takes up to 65535, and an empty value too. Four digits or fewer pass with leading zeros, as
 * '0080' does, but the lookahead refuses '00000'.
 */
const PORT = '((?!00000)[0-5]?[0-9]{0,4}|6[0-4][0-9]{0,3}|65[0-4][0-9]{0,2}|655[0-2][0-9]|6553[0-5])';
/**
 * Zero or 3 to 240, padded to three digits at most: '003' passes, '2' and '0003' do not. An empty
 * value matches the first alternative.
 */
const FAIL_TIME = '(0{0,3}|0{0,2}[3-9]|0{0,1}1[0-9]|0{0,1}[2-9][0-9]|1[0-9][0-9]|2[0-3][0-9]|240)';

export const VALIDATION_PATTERNS = {
  // Fields: the whole value must match.
  IP_ADDRESS: String.raw`${BYTE}\.${BYTE}\.${BYTE}\.${BYTE}`,
  PORT,
  ACCOUNT_NUMBER: PORT,
  LOCKOUT_CODE: PORT,
  FAIL_TIME,
  CHECKIN_TIME: FAIL_TIME,
  TEST_DAYS: '([0]{0,1}[0-9]|[1-5][0-9]|6[0])',
  TRANS_DELAY: '([0]{0,2}|1[5-9]|[2-3][0-9]|4[0-5])',
  ENTRY_DELAY: '(0{0,1}[3-9][0-9]|1[0-9][0-9]|2[0-4][0-9]|250)',
  EXIT_DELAY: '(0{0,1}4[5-9]|0{0,1}[5-9][0-9]|1[0-9][0-9]|2[0-4][0-9]|250)',
  GMT_ZONE: '(0{0,1}[0-9]|1[0-9]|2[0-3])',
  HOUSE_CODE: '(0?[0-4]?[0-9]|0?50)',
  PHONE: '([*,#,D,P,0-9]*( )*)',
  ACCOUNT_PREFIX: '^[1-9]$|^[1-9][0-9]$|^0[1-9]$',

  // Modems and SIM cards: these patterns contain their own anchors.
  VADIVU_VERIZON_LTE_ICCID: '^891480.{14}$',
  VADIVU_ATT_LTE_ICCID: '^8901.{16}$',
  VADIVU_VERIZON_V1_LTE_IMEI: String.raw`^35515508\d{7}$`,
  VADIVU_QUECTEL_LTE_IMEI: String.raw`^86642503\d{7}$|^86844603\d{7}$|^86206104\d{7}$|^86278504\d{7}$|^86443104\d{7}$|^86703504\d{7}$|^890141\d{9}$|^8946\d{11}$`,
  ATT_DIRECT_ICCID: '^8901170.{13}$',
} as const satisfies Record<string, string>;

/** The kinds of LTE modem. */
export const LTE_CARRIER_TYPE = {
  NONE: 0,
  VERIZON_V1: 1,
  VERIZON_V2: 2,
  ATT_V1: 3,
  ATT_V2: 4,
} as const;
export type LteCarrierType = (typeof LTE_CARRIER_TYPE)[keyof typeof LTE_CARRIER_TYPE];
