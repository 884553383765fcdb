/*
 * Checks that a missing part takes its separator with it: without a state, the city and code read
 * "Reno 89501", with no comma.
 */
import { expect, test } from 'vitest';
import { formatPostalAddress } from './postal-address';

test.each([
  [['1 Main St', 'Unit 2', 'Reno', 'NV', 89501], '1 Main St Unit 2', 'Reno, NV 89501'],
  [['1 Main St', null, 'Reno', '', '89501'], '1 Main St', 'Reno 89501'],
  [[undefined, 'Unit 2', null, 'NV', '89501'], 'Unit 2', 'NV 89501'],
  [['', '', 'Reno'], '', 'Reno'],
  [[], '', ''],
] as const)('%j', (parts, topLine, bottomLine) => {
  expect(formatPostalAddress(...parts)).toEqual({ topLine, bottomLine });
});
