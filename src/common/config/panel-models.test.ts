/*
 * Pins down answers of the model predicates where similar groups part, so that moving a model to
 * another line or changing a predicate's list shows up here. Some differ by matching: `isZNL`
 * finds "ZNL" inside "ZNLP", but "ZNLplus" does not contain "ZNLP", as case counts.
 */
import { expect, test } from 'vitest';
import {
  getHardwareFamilyFromHardwareModel,
  isAlwaysOnline,
  isAlwaysUpdatable,
  isCommunicator,
  isPreProgrammable,
  isSkyvane,
  isZNFamily,
  isZNL,
  isZNorSkyvane,
  lacksLimitsOnBus,
} from './panel-models';

// Groups that look alike differ on purpose.
test.each([
  ['a NetvaneQ is a communicator', isCommunicator('NetvaneQ'), true],
  ['a NetvaneQ is no Skyvane', isSkyvane('NetvaneQ') || isZNorSkyvane('NetvaneQ'), false],
  ['a ZNL is none of the ZN family', isZNFamily('ZNL'), false],
  ['a ZNLP is a ZNL, too', isZNL('ZNLP'), true],
  ['a ZNLP takes any update', isAlwaysUpdatable('ZNLP'), true],
  ['a record that says ZNLplus takes none', isAlwaysUpdatable('ZNLplus'), false],
  ['a ZNLW can be programmed beforehand, unlike a ZNL', isAlwaysOnline('ZNLW'), false],
  ['the firmware of a ZQ380 is not chosen beforehand', isPreProgrammable('ZQ380'), false],
  ['a Twinvane keeps the limits of its users', lacksLimitsOnBus('Twinvane'), false],
  ['a ZNL has a family', getHardwareFamilyFromHardwareModel('ZNL'), 'ZN20'],
  ['a ZNLN has none', getHardwareFamilyFromHardwareModel('ZNLN'), ''],
])('%s', (_, answer, expected) => {
  // The predicates already ran while the table was built; here their answers are only compared.
  expect(answer).toBe(expected);
});
