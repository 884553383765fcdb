/*
 * Checks the patterns with values at the edges of what they accept. Each row names a pattern, then
 * lists values that must pass and values that must not, and one assertion covers both lists.
 */
import { expect, test } from 'vitest';
import { VALIDATION_PATTERNS } from './validation-patterns';

test.each<[keyof typeof VALIDATION_PATTERNS, string[], string[]]>([
  [
    'IP_ADDRESS',
    ['192.168.1.1', '0.0.0.0', '255.255.255.255'],
    ['192a168a1a1', '192.168.1.256', '192.168.1', '1.1.1.1.1'],
  ],
  ['PORT', ['0', '0080', '65535'], ['00000', '65536', '100000']],
  ['FAIL_TIME', ['0', '000', '003', '240'], ['1', '2', '241', '0003']],
  ['TEST_DAYS', ['0', '60'], ['61', '001']],
  ['TRANS_DELAY', ['00', '15', '45'], ['5', '46']],
  ['ENTRY_DELAY', ['030', '250'], ['29', '251']],
  ['EXIT_DELAY', ['045', '250'], ['44', '251']],
  ['GMT_ZONE', ['0', '09', '23'], ['24']],
  ['HOUSE_CODE', ['0', '050'], ['51']],
  ['PHONE', ['9,5550100#', 'D*5550100  '], ['555-0100']],
  ['ACCOUNT_PREFIX', ['7', '07', '99'], ['0', '00', '100']],
  ['VADIVU_ATT_LTE_ICCID', ['89011701234567890123'], ['8901170123456789012']],
  ['ATT_DIRECT_ICCID', ['89011701234567890123'], ['89010001234567890123']],
  ['VADIVU_QUECTEL_LTE_IMEI', ['866425035001001', '890141123456789'], ['355155085001001', '8664250350010011']],
])('%s takes and refuses', (name, good, bad) => {
  // The group makes both anchors hold for every alternative of a pattern with a bare `|`, such as
  // ACCOUNT_PREFIX. Anchors that a pattern already has do no harm.
  const whole = new RegExp(`^(?:${VALIDATION_PATTERNS[name]})$`);
  // A good value that is refused goes missing from the result, and a bad one that passes is added
  // to it. Either breaks the equality.
  expect([...good, ...bad].filter((value) => whole.test(value))).toEqual(good);
});
