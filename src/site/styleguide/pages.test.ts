import { expect, test } from 'vitest';
import { PAGES } from './pages';
import { sampleNames } from './samples';

test('every sample stands on a page, and every card has what it names', async () => {
  const groups = (await Promise.all(PAGES.map(({ read }) => read()))).flat();
  const cards = groups.flatMap((group) => group.cards);
  const shown = cards.flatMap(({ samples = [] }) => samples.map(({ name }) => name));
  expect(shown.toSorted()).toEqual(sampleNames().toSorted());
  expect(cards.flatMap(({ pictures = [] }) => pictures).filter(({ icon, url }) => !icon && !url)).toEqual([]);
});
