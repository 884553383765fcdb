/*
 * Checks which state the typed letters choose, and that one letter typed repeatedly moves on and
 * wraps round.
 */
import { expect, test } from 'vitest';
import { placeOf } from './first-letters';

const STATES = ['Maine', 'Marshall Islands', 'Massachusetts', 'Michigan', 'Minnesota', 'New Jersey', 'New York'];

test.each([
  ['mass', -1, 'Massachusetts'],
  ['new y', 0, 'New York'],
  ['m', -1, 'Maine'],
  ['mm', 0, 'Marshall Islands'],
  ['mmm', 4, 'Maine'],
  ['n', 5, 'New York'],
  ['x', 2, undefined],
])('"%s" from place %i on finds %s', (letters, current, found) => {
  // No match gives -1, where the array holds undefined.
  expect(STATES[placeOf(letters, STATES, current)]).toBe(found);
});
