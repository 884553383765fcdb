/*
 * Checks rounding to whole cents, the dollar text made from them, and the comparison of typed
 * prices.
 */
import { expect, test } from 'vitest';
import { samePrice, showDollars, toCents } from './money';

// 1.005 * 100 is 100.49999999999999, so without the step through `toPrecision` it would round to
// 100.
test.each([
  [19.99, 1999, '$19.99'],
  ['25.50', 2550, '$25.50'],
  [8.165, 817, '$8.17'],
  [1.005, 101, '$1.01'],
  ['', 0, '$0.00'],
  [1234.5, 123_450, '$1,234.50'],
])('%s dollars are %i cents, shown as %s', (dollars, cents, text) => {
  expect([toCents(dollars), showDollars(dollars)]).toEqual([cents, text]);
});

test('a price typed as it was is the same; one taken away is not 0', () => {
  expect([samePrice(189, '189.00'), samePrice(189, '189.01'), samePrice(0, ''), samePrice(null, '')]).toEqual([
    true,
    false,
    false,
    true,
  ]);
});
