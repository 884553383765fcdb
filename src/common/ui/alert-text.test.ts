/*
 * Checks readAlert from both sides: the text that a user gets for many shapes of failure, and what
 * goes to the console instead. The tables pair an input with its expected result, so a new shape
 * of answer needs one more row.
 */
import { HttpFailure } from '@/common/api/http';
import { expect, test, vi } from 'vitest';
import { readAlert } from './alert-text';

// The alert text and the failure's detail are joined by a dash. An empty part drops out, as with
// the TypeError, whose message is withheld. Where an error holds an innererror, the status stands
// in for it, giving "500". A cancelled action expects undefined, so no alert at all.
test.each<[string, unknown, string | undefined]>([
  ['error saving system', undefined, 'Error Saving System'],
  ["ZQ Schedule of O'Neil Home was sent", undefined, "ZQ Schedule of O'Neil Home Was Sent"],
  ['error', 'PANEL IS BUSY', 'Error - Panel Is Busy'],
  [
    'error',
    new HttpFailure(422, '', { errors: { postal_code: ['is missing', 'is short'] } }),
    'Error - Postal Code Is Missing, Is Short.',
  ],
  ['error', new HttpFailure(422, '', { errors: [{ message: 'wrong login' }] }), 'Error - Wrong Login'],
  ['error', new HttpFailure(401, '', { error: 'Invalid email' }), 'Error - Invalid Email'],
  ['error', new HttpFailure(422, '', { error: 'card_declined' }), 'Error - Card Declined'],
  ['error', new HttpFailure(500, '', { error: { innererror: { stack: 'x' } } }), 'Error - 500'],
  ['error', new HttpFailure(503), 'Error - Service Unavailable'],
  ['error', { job: { status: 'error', details: { message: 'panel is busy' } } }, 'Error - Panel Is Busy'],
  ['role not saved', new TypeError('Cannot destructure property "id"'), 'Role Not Saved'],
  ['', 'a "quoted" text', 'A Quoted Text'],
  ['', null, 'An unknown error occurred'],
  ['not saved', 'USER_CANCELLED', undefined],
])('%o with %o', (text, json, expected) => {
  expect(readAlert({ type: 'error', text, json })?.text).toBe(expected);
});

// Only faults of the program are expected in the console. From the AggregateError, the RangeError
// is logged and the 422 is not.
test.each<[string, unknown, string[]]>([
  ['a fault of the program', new TypeError('x is not iterable'), ['TypeError: x is not iterable']],
  [
    'one among several failures',
    new AggregateError([new HttpFailure(422), new RangeError('Invalid time value')]),
    ['RangeError: Invalid time value'],
  ],
  ['an answer of the cloud', new HttpFailure(500), []],
  ['a refusal of our own', new Error('The panel went offline'), []],
])('what the console tells of %s', (_, json, lines) => {
  const said = vi.spyOn(console, 'error').mockImplementation(() => {});
  readAlert({ type: 'error', text: 'not saved', json });
  // Compares first lines only, as a stack trace may follow the message.
  expect(said.mock.calls.map(([line]) => line.split('\n')[0])).toEqual(lines);
  said.mockRestore();
});
