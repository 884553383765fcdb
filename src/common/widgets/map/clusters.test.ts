/*
 * Groups three places on one spot, one close by and one far away at several zooms, then measures
 * the gaps between pins that `fan` has spread.
 */
import { expect, test } from 'vitest';
import { CLOSEST, clustersOf, type Box } from './clusters';
import { fan } from './fan';

const WORLD: Box = [-180, -85, 180, 85];
const place = (id: number, latitude: number, longitude: number) => ({ id, name: `Unit ${id}`, latitude, longitude });
const stack = [1, 2, 3].map((id) => place(id, 45.6, -122.5));
const neighbour = place(4, 45.6005, -122.5); // 55 m
const away = place(5, 40.7, -74);

test('far away neighbours share a pin, near by each has its own, and one spot never parts', () => {
  const clusters = clustersOf([...stack, neighbour, away], 44);
  const counts = (zoom: number) =>
    clusters
      .pins(WORLD, zoom)
      .map(({ count }) => count)
      .sort((a, b) => a - b);
  // At zoom 16 the 55 m are about 33 pixels, less than the 44 given, and at 17 about 66, so the
  // neighbour parts there. The stack stays a 3 even at the closest zoom.
  expect([3, 17, CLOSEST].map(counts)).toEqual([
    [1, 4],
    [1, 1, 3],
    [1, 1, 3],
  ]);
  expect(clusters.ownPinAt(neighbour, 3)).toBe(17);
  expect(clusters.ownPinAt(stack[0], 3)).toBeUndefined();
  const number = clusters.pins(WORLD, 3).find(({ count }) => count === 4);
  // Compared as sets, because the order of the places in a cluster doesn't matter.
  expect(new Set(number?.places())).toEqual(new Set([...stack, neighbour]));
});

test.each([2, 11, 12, 150])('of %i pins on one spot none covers another once they are spread', (count) => {
  const feet = fan(count);
  // Measures each pair once, by comparing a pin only with those after it.
  const gaps = feet.flatMap(([x, y], index) =>
    feet.slice(index + 1).map((other) => Math.hypot(x - other[0], y - other[1])),
  );
  expect(feet).toHaveLength(count);
  expect(Math.min(...gaps)).toBeGreaterThan(30);
});
