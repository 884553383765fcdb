/*
 * Draws weather tiles as SVG from a fixed list of storms. A request names a layer with its opacity
 * and a tile; mapTile turns degrees into pixels on that tile, and the layer's Draw function makes
 * the shape for each storm in sight. The shapes are then wrapped in one group and sent by
 * answerTile.
 */
import { routeGroup } from '../access/service';
import { notFound } from '../core/errors';
import { answerTile, mapTile, TILE_SIZE } from '../core/map-tile';

const service = routeGroup();

/** The storms: longitude, latitude and width, in degrees. */
const STORMS: readonly (readonly [number, number, number])[] = [
  [-122.9, 45.6, 2.4],
  [-116.8, 43.9, 1.6],
  [-104.5, 39.9, 3.2],
  [-97.2, 32.6, 2.8],
  [-93.1, 41.7, 4.1],
  [-84.2, 33.9, 2.2],
  [-81.2, 28.3, 1.5],
  [-74.9, 42.4, 3.4],
];
/** The colours of a storm, from its edge to its middle. */
const RAIN = ['#3fb55b', '#f3d13b', '#e2572b'];

type Draw = (x: number, y: number, radius: number) => string;
/**
 * Leaves the radius out, so these signs keep their size. The paths are drawn around 0,0, and the
 * translation puts that point on the storm.
 */
const sign =
  (path: string, colour: string): Draw =>
  (x, y) =>
    `<path transform="translate(${x.toFixed(1)} ${y.toFixed(1)})" fill="${colour}" stroke="#333" d="${path}"/>`;

const LAYERS: Readonly<Record<string, Draw>> = {
  radar: (x, y, radius) =>
    RAIN.map((colour, ring) => {
      // Later rings are smaller and painted over earlier ones. A radius of 10 gives 10 by 7, then
      // 6.8 by 4.8, then 3.6 by 2.6.
      const [rx, ry] = [radius * (1 - ring * 0.32), radius * (0.7 - ring * 0.22)];
      return `<ellipse cx="${x.toFixed(1)}" cy="${y.toFixed(1)}" rx="${rx.toFixed(1)}" ry="${ry.toFixed(1)}" fill="${colour}"/>`;
    }).join(''),
  'lightning-strikes': sign('M2-10-6 2h5l-3 8 9-12h-5z', '#ffd800'),
  stormreports: sign('M0-9 9 7H-9z', '#e2572b'),
  stormcells: sign('M-7-7H7V7H-7z', '#7a3fb5'),
};

service.get('/:access/:layer/:zoom/:x/:y/current.png', (call) => {
  const { layer: layerAndOpacity, zoom, x, y } = call.req.param();
  const [layer, opacity] = layerAndOpacity.split(':');
  // Object.hasOwn keeps inherited names such as "constructor" from passing as layers. A layer
  // without a colon has an undefined opacity, which fails the pattern and gives a 404 as well.
  if (!Object.hasOwn(LAYERS, layer) || !/^\d{1,3}$/.test(opacity)) throw notFound();
  const at = mapTile(zoom, x, y);
  const signs = STORMS.map(([longitude, latitude, width]) => {
    const [left] = at(longitude - width / 2, latitude);
    const [middle, top] = at(longitude, latitude);
    // Half the storm's width in pixels: the first storm spans 2.4 degrees, so its left edge is
    // taken at -124.1 and its middle at -122.9.
    const radius = middle - left;
    const room = radius + 12; // a sign is equally large at every zoom
    // A storm whose middle lies just outside the tile is still drawn, so that its shape continues
    // across the border between two tiles.
    const isSeen = [middle, top].every((place) => place > -room && place < TILE_SIZE + room);
    return isSeen ? LAYERS[layer](middle, top, radius) : '';
  });
  // The opacity is a percentage, so "radar:50" gives 0.5. It applies to the group as a whole, so
  // overlapping rings do not show through each other.
  return answerTile(call, `<g opacity="${Number(opacity) / 100}">${signs.join('')}</g>`);
});

export default service;
