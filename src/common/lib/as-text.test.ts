/*
 * Sends a nested record through `toText` and `fromText`; `toStrictEqual` matters here, as
 * `toEqual` would ignore lost undefined fields.
 */
import { expect, test } from 'vitest';
import { fromText, toText } from './as-text';

test('a record is after a reload what it was before, with its dates and its emptied fields', () => {
  const record = {
    day: new Date('2026-03-04T12:00:00Z'),
    note: undefined,
    rows: [undefined, null, { id: 1, days: [] }],
  };
  expect(fromText(toText(record))).toStrictEqual(record);
});
