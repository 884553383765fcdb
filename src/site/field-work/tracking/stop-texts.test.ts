/*
 * Checks how the length of a stop is written in hours and minutes.
 */
import { expect, test } from 'vitest';
import { getMinutesFromMillis } from './stop-texts';

test.each([
  [90, '1 hours, 30 minutes'],
  [45, '45 minutes'],
  [1565, '26 hours, 5 minutes'],
])('a stop of %i minutes', (minutes, text) => {
  expect(getMinutesFromMillis(minutes * 60_000)).toBe(text);
});
