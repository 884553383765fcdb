/*
 * Runs values through `validate` with one check at a time and compares the keys of the result:
 * none for a right value, the check's own key for a wrong one.
 */
import { expect, test } from 'vitest';
import {
  twEquals,
  twGreaterThan,
  twGreaterThanOrEqual,
  twLowerThan,
  twUniqueTemplateName,
  twValidAgainstList,
} from './checks';
import { type Rules, validate } from './rules';

/**
 * An entry without a name never clashes: `name?.` gives undefined, which equals no text.
 */
const templates = [{ name: 'Office' }, { name: null }, { name: 'Retail' }];
/**
 * The ids are numbers while a field may hold text: '22' matches 22 as a whole, but 5 matches
 * nothing, although 15 contains it.
 */
const charges = [{ Id: 15 }, { Id: 22 }];

// Bounds compare whole numbers: '10.9' is cut to 10, which is not above 10, and 'abc' becomes NaN,
// which fails the comparison. In the last row the list is empty, so null is right just because
// `nullIsValid` answers before the list is searched.
test.each<[string, Rules['checks'], unknown, boolean]>([
  ['the same text', twEquals('a'), 'a', true],
  ['another text', twEquals('a'), 'A', false],
  ['a number and its text', twEquals(5), '5', true],
  ['neither filled', twEquals(undefined), null, true],
  ['one emptied, one never filled', twEquals(undefined), '', false],
  ['at least 005: 5', twGreaterThanOrEqual('005'), '5', true],
  ['at least 005: 000', twGreaterThanOrEqual('005'), '000', false],
  ['at least 005: nothing', twGreaterThanOrEqual('005'), '', true],
  ['at least nothing', twGreaterThanOrEqual(''), '4', true],
  ['above 10: 10.9', twGreaterThan(10), '10.9', false],
  ['above 10: 11', twGreaterThan(10), 11, true],
  ['above 10: no number', twGreaterThan(10), 'abc', false],
  ['below 10: 9', twLowerThan(10), '9', true],
  ['below nothing', twLowerThan(undefined), '9', false],
  ['a new name', twUniqueTemplateName(templates), 'Office 2', true],
  ['a known name', twUniqueTemplateName(templates), 'RETAIL', false],
  ['a name while the others are not loaded', twUniqueTemplateName(undefined), 'Office 2', false],
  ['a value of the list', twValidAgainstList(charges, 'Id'), '22', true],
  ['a part of one', twValidAgainstList(charges, 'Id'), 5, false],
  ['nothing chosen yet', twValidAgainstList(charges, 'Id'), undefined, true],
  ['null where it is no choice', twValidAgainstList(charges, 'Id'), null, false],
  ['null where it is one', twValidAgainstList([] as typeof charges, 'Id', true), null, true],
])('%s', (_, checks, value, isValid) => {
  expect(Object.keys(validate(value, { checks }))).toEqual(isValid ? [] : Object.keys(checks!));
});
