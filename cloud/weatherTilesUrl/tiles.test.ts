/*
 * Fetches map tiles without signing in, and checks that storms are drawn over land, that the sea
 * stays empty, and that bad addresses give 404.
 */
import { expect, test } from 'vitest';
import { testCloud } from '../core/testing';

const { call } = testCloud();
const tile = (layer: string, place: string) => call('GET', `weatherTilesUrl/layers/${layer}/4/${place}/current.png`);
/**
 * Column and row of a tile at zoom 4, which tile puts in the address.
 */
const [PORTLAND, PACIFIC] = ['2/5', '1/6'];

test.each(['radar:50', 'lightning-strikes:100', 'stormreports:100', 'stormcells:100'])(
  'anybody gets %s as pictures: something over Portland, nothing over the sea',
  async (layer) => {
    const [land, sea] = [await tile(layer, PORTLAND), await tile(layer, PACIFIC)];
    expect(land.data).toMatch(/<(ellipse|path)/);
    expect(sea.data).toMatch(/^<svg[^]*><g opacity="[\d.]+"><\/g><\/svg>$/);
  },
);

test('unknown layers, and tiles outside the world, are not found', async () => {
  // Zoom 4 has 16 rows, 0 to 15, so row 16 is the first one outside.
  expect([(await tile('snow:50', PORTLAND)).status, (await tile('radar:50', '2/16')).status]).toEqual([404, 404]);
});
