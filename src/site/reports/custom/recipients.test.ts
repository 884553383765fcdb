/*
 * Checks which texts count as a mail address, and what the recipient search offers for a typed
 * text.
 */
import { entrySearch } from '@/common/widgets/entries';
import { expect, test } from 'vitest';
import { isAddress, recipientsFor } from './recipients';

test.each([
  ['Boss@Example.com', true],
  ['van+3@mail.example.com', true],
  ['"front.desk"@example.com', true],
  ['boss@[192.0.2.7]', true],
  ['"front desk"@example.com', false], // a space separates addresses
  ['a,b@example.com', false],
  ['boss..@example.com', false],
  ['boss@example', false],
  ['boss.example.com', false],
])('mail can go to %s: %s', (text, isOne) => {
  expect(isAddress(text)).toBe(isOne);
});

test('people are found by name or address, and a new address is offered', () => {
  const omar = { value: 'operator@example.com', label: 'operator@example.com', caption: 'Omar Reyes' };
  // The text goes in twice: first to add it as a new entry if it is an address, then to search the
  // list.
  const search = (text: string) => entrySearch(recipientsFor([omar], text))(text);
  expect(search('REY')).toEqual([omar]);
  expect(search(omar.value)).toEqual([omar]);
  expect(search('boss@example.com')).toMatchObject([{ value: 'boss@example.com' }]);
  // Neither a complete address nor part of Omar's entry, so nothing is offered.
  expect(search('boss')).toEqual([]);
});
