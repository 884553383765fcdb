import { HttpFailure } from '@/common/api/http';
import { expect, test } from 'vitest';
import { readAlert } from './alert-text';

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
