/*
 * Checks `foundPieces` by joining its pieces into one text, with brackets around the found ones.
 */
import { expect, test } from 'vitest';
import { foundPieces } from './search-text';

// "strasse" has seven letters but marks the six of "Straße", as ß is compared as "ss".
test.each([
  ['Peña’s Cabin', "pena's", '[Peña’s] Cabin'],
  ["O'Neil Home", 'oneil', "[O'Neil] Home"],
  ['Pine Lake Resort', 'lake pi', '[Pi]ne [Lake] Resort'],
  ['İzmir', 'zm', 'İ[zm]ir'],
  ['Łódź Straße 5', 'lodz strasse', '[Łódź] [Straße] 5'],
  ['Main Lodge', ' ', 'Main Lodge'],
  ['Main Lodge', 'office', 'Main Lodge'],
])('in "%s" a search for "%s" has found "%s"', (text, search, shown) => {
  const pieces = foundPieces(text, search);
  expect(pieces.map((piece) => (piece.isFound ? `[${piece.text}]` : piece.text)).join('')).toBe(shown);
});
