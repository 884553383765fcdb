/*
 * Checks the map tiles through a test cloud, as a signed-in caller. One test turns a place into a
 * tile and a pixel, fetches that tile's SVG and tests whether its outline encloses the pixel. The
 * other follows the status of one tile while a switch changes.
 */
import { expect, test } from 'vitest';
import { testCloud } from '../core/testing';

const ZOOM = 12;
/** The map tile of a place, and the position of the place on it. */
function spot(latitude: number, longitude: number) {
  const size = 2 ** ZOOM;
  // Web Mercator: longitude -97.74 gives 82.26 / 360 * 4096 = 935.94, so column 935 and pixel 240
  // of 256.
  const x = ((longitude + 180) / 360) * size;
  const y = (0.5 - Math.asinh(Math.tan((latitude * Math.PI) / 180)) / (2 * Math.PI)) * size;
  return { tile: `${Math.floor(x)}/${Math.floor(y)}`, at: [(x % 1) * 256, (y % 1) * 256] as const };
}

/** Whether the drawing covers a point: then the number of its edges to the right of the point is odd. */
function covers(svg: string, [x, y]: readonly [number, number]): boolean {
  // Right of the drawing's width nothing counts as covered, whatever the path says.
  if (x > Number(/<svg width="([\d.]+)"/.exec(svg)![1])) return false;
  const points = /d="M(.+?)Z"/
    .exec(svg)![1]
    .split('L')
    .map((pair) => pair.split(' ').map(Number));
  const crossed = points.filter(([x1, y1], place) => {
    // The modulo joins the last point to the first, which closes the outline.
    const [x2, y2] = points[(place + 1) % points.length];
    // A level edge fails the first comparison, so the division never meets zero.
    return y1 > y !== y2 > y && x < x1 + ((y - y1) / (y2 - y1)) * (x2 - x1);
  });
  return crossed.length % 2 === 1;
}

test('AT&T covers Austin and not Dayton, Verizon all but the sea', async () => {
  const ada = await testCloud().as('admin@example.com');
  const covered = async (carrier: string, latitude: number, longitude: number) => {
    const { tile, at } = spot(latitude, longitude);
    const { data } = await ada('GET', `coverageMapApiUrl/api/v1/tiles/${carrier}/${ZOOM}/${tile}/`);
    return covers(data, at);
  };
  const places: readonly (readonly [number, number])[] = [
    [30.27, -97.74],
    [39.76, -84.19],
    [45.52, -122.67],
    [35, -130],
  ];
  const all = (carrier: string) => Promise.all(places.map((place) => covered(carrier, ...place)));
  expect(await all('att')).toEqual([true, false, true, false]);
  expect(await all('verizon')).toEqual([true, true, true, false]);
});

test('a carrier’s tiles can be switched off and on again', async () => {
  const { as, call, turn } = testCloud();
  const ada = await as('admin@example.com');
  const probe = async () => (await ada('GET', 'coverageMapApiUrl/api/v1/tiles/att/3/1/2/')).status;
  await turn('tiles', { carrier: 'att', on: false });
  expect(await probe()).toBe(404);
  await turn('tiles', { carrier: 'att', on: true });
  expect(await probe()).toBe(200);
  // The tiles are on again here, so the 401 comes from the missing token.
  expect((await call('GET', 'coverageMapApiUrl/api/v1/tiles/att/3/1/2/')).status).toBe(401);
});
