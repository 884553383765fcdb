/*
 * Checks how free numbers are offered, how near numbers lie and how typed ranges are read, with
 * unsorted and empty lists, duplicates and numbers given as text.
 */
import { expect, test } from 'vitest';
import { isNumberWithinRange, nextManUp, nextManUpMask, numberRangeToCSV } from './slots';

const upTo = (n: number) => Array.from({ length: n }, (_, i) => i + 1);

test.each([
  { used: [5, 1, 2], until: 7, startAt: 1, offered: [3, 4, 6, 7, null, null] },
  { used: [], until: 2, startAt: 1, offered: [1, 2, null] },
  { used: upTo(99), until: 99, startAt: 1, offered: [null] },
  { used: [5], until: 6, startAt: 3, offered: [3, 4, 6, null] },
  { used: [2, 150], until: 3, startAt: 1, offered: [1, 3, null] },
])('with $used in use, $offered are offered', ({ used, until, startAt, offered }) => {
  // The second round must equal the first: `getNext` moves only its position, so `reset` can start
  // again on the same list.
  const slots = nextManUp(used, until, startAt);
  const offer = () => offered.map(() => slots.getNext());
  expect(offer()).toEqual(offered);
  slots.reset();
  expect(offer()).toEqual(offered);
});

// The order is numeric: with 2 in use 9 comes next, where text order would put 10 first.
test.each<[(string | number)[], (string | number)[], string | null]>([
  [['0'], ['0', '1'], '1'],
  [['1', '0'], ['0', '1'], null],
  [[0], ['0', '1'], '0'],
  [[2], [10, 9, 2], '9'],
])('with %j in use, %j leave %j', (used, mask, free) => {
  expect(nextManUpMask(used, mask)).toBe(free);
});

// The distance itself is outside: 13 is 1 away, less than 2, but 10 is exactly 2 away.
test.each([
  [[11], 2, true],
  [[13], 2, true],
  [[10], 2, false],
  [[11, 9, 10], 4, true],
  [[11, 8], 4, false],
  [[], 2, true],
])('12 and %j lie within %i: %j', (others, distance, within) => {
  expect(isNumberWithinRange('12', others, distance)).toBe(within);
});

// A range beyond the limit is skipped whole, while the 7 before it stays. Duplicates are kept.
test.each([
  ['1,3-5,8', [1, 3, 4, 5, 8]],
  ['11-14, 5-3', [3, 4, 5, 11, 12, 13, 14]],
  ['4,all,2,-,4', [2, 4, 4]],
  ['-3', [-3]],
  ['', []],
  ['7,1-999999999', [7]],
])('the range %j', (text, numbers) => {
  expect(numberRangeToCSV(text)).toEqual(numbers);
});
