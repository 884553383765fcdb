/*
 * Checks `encrypt` with a text longer than its key.
 */
import { expect, test } from 'vitest';
import { encrypt } from './scramble';

test('every character becomes three digits, under a key that repeats', () => {
  expect(encrypt('1209', 'ab')).toBe('080080081091');
});
