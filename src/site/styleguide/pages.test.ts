/*
 * Reads the content of all pages and compares it with the sample files and pictures that exist.
 */
import { expect, test } from 'vitest';
import { PAGES } from './pages';
import { sampleNames } from './samples';

test('every sample is shown on a page, and all pictures of the cards exist', async () => {
  const groups = (await Promise.all(PAGES.map(({ read }) => read()))).flat();
  const cards = groups.flatMap((group) => group.cards);
  const shown = cards.flatMap(({ samples = [] }) => samples.map(({ name }) => name));
  // Duplicates are kept, so a sample that is shown twice fails too.
  expect(shown.toSorted()).toEqual(sampleNames().toSorted());
  expect(cards.flatMap(({ pictures = [] }) => pictures).filter(({ icon, url }) => !icon && !url)).toEqual([]);
});
