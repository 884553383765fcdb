/*
 * Checks the number helpers at their edges: blank texts, bounds that are left out, widths already
 * reached and fractional limits.
 */
import { expect, test } from 'vitest';
import { between, getRandomIntInclusive, hexToDecimal, isNumber, pad } from './numbers';

test('a number is a finite one, also as text', () => {
  expect([0, -1.5, '12', ' 12 '].filter((n) => !isNumber(n))).toEqual([]);
  expect(['', ' ', '12a', '1-3', null, undefined, true, NaN, Infinity, 'Infinity'].filter(isNumber)).toEqual([]);
});

test('what is wide enough is not padded', () => {
  expect([pad(7, 3), pad('1234', 3), pad('a', 2, '-')]).toEqual(['007', '1234', '-a']);
});

test('both bounds belong to the range, and each may be missing', () => {
  // Null and a missing bound both leave that side open: 1 fails only because of the upper bound 0.
  expect([between(599, 202, 599), between(600, 202, 599), between(702, 702), between(1, null, 0), between(1)]).toEqual([
    true,
    false,
    true,
    false,
    true,
  ]);
});

test('a drawn number reaches both ends and no further', () => {
  // 0.5 is rounded up to 1 and 3.5 down to 3. With 500 draws, missing one of three numbers is
  // practically impossible.
  const drawn = new Set(Array.from({ length: 500 }, () => getRandomIntInclusive(0.5, 3.5)));
  expect(drawn).toEqual(new Set([1, 2, 3]));
});

test('the end of a modem identifier reads as hexadecimal', () => {
  expect([hexToDecimal('00FF'), hexToDecimal('x')]).toEqual([255, NaN]);
});
