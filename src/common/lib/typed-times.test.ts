/*
 * Checks `cleanUpDateString`, also with text that fits no form.
 */
import { expect, test } from 'vitest';
import { cleanUpDateString } from './typed-times';

// A whole hour gets no space before AM or PM, a time with minutes does. 35 stays, as no hour
// starts with 3.
test.each([
  ['8', '8:00'],
  ['08', '08:00'],
  ['29', '29:00'],
  ['35', '35'],
  ['800', '8:00'],
  ['1730', '17:30'],
  ['8.00', '8:00'],
  ['8p', '8:00PM'],
  ['8 pm', '8:00PM'],
  ['11A', '11:00AM'],
  ['830 p', '8:30 PM'],
  ['12,30am', '12:30 AM'],
  ['8:00pm', '8:00 PM'],
  [' 12:30 ', '12:30'],
  ['noon', 'noon'],
])('%j typed into a time field is %j', (typed, time) => {
  expect(cleanUpDateString(typed)).toBe(time);
});
