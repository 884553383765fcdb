/*
 * Opens each document linked from the page of all guides and checks that its table of objects
 * points to the right places.
 */
import { expect, test } from 'vitest';
import { INSTALL_GUIDE } from '@/common/config/guides';
import { PROPS } from '@/common/config/props';
import { testCloud } from '../core/testing';

test('the page of all guides links to documents that a reader can open', async () => {
  const { call, fetch } = testCloud();
  const { data } = await call('GET', 'allGuidesUrl/guides');
  const links = [...data.matchAll(/href="(.+?)"/g)].map(([, link]) => new URL(link, PROPS.allGuidesUrl).href);
  expect(links).toContain(`${INSTALL_GUIDE.uri}${INSTALL_GUIDE.ZN40}`);
  for (const link of links) {
    const file = await (await fetch(new Request(link))).text();
    // The table at the end of the file must say where each object begins.
    const places = [...file.matchAll(/^(\d{10}) 00000 n/gm)].map(([, place]) => Number(place));
    // An entry such as '3 0 obj' has seven characters. The pattern skips entry 0, which ends in f,
    // so six places remain.
    expect(places.map((place) => file.slice(place, place + 7))).toEqual([1, 2, 3, 4, 5, 6].map((n) => `${n} 0 obj`));
    expect(file.slice(Number(/startxref\n(\d+)/.exec(file)![1])).startsWith('xref')).toBe(true);
  }
});
