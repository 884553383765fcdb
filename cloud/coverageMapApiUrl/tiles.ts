import { notFound } from '../core/errors';
import { answerTile, mapTile, TILE_SIZE } from '../core/map-tile';
import { makeSwitch, switches } from '../core/switches';
import { routeGroup } from '../access/service';

const service = routeGroup();

/** The outline of the area that the carriers serve, roughly: longitude and latitude of its corners. */
const LAND: readonly (readonly [number, number])[] = [
  [-124.7, 48.4],
  [-123.3, 49],
  [-95.2, 49],
  [-88.5, 48.2],
  [-82.5, 45.3],
  [-83, 42],
  [-79, 42.8],
  [-76.5, 44.2],
  [-71.5, 45],
  [-69, 47.4],
  [-67, 44.8],
  [-70.7, 43],
  [-70, 41.7],
  [-74, 40.5],
  [-75.7, 37.2],
  [-75.6, 35.2],
  [-81, 31.8],
  [-80.1, 26.8],
  [-80.6, 25.2],
  [-82.8, 28],
  [-84, 30],
  [-89.3, 29.2],
  [-94.5, 29.4],
  [-97.3, 27.5],
  [-97.2, 25.9],
  [-101, 29.6],
  [-104.7, 29.7],
  [-106.5, 31.7],
  [-111, 31.3],
  [-114.8, 32.4],
  [-117.2, 32.5],
  [-120.6, 34.5],
  [-122.5, 37.3],
  [-124.4, 40.4],
  [-124, 44.8],
];

/** How far east the network of each carrier reaches, and the colour of its map. */
const CARRIERS = {
  verizon: { east: 180, colour: '#d52b1e' },
  att: { east: -90, colour: '#0a7fc2' },
};
type Carrier = keyof typeof CARRIERS;
const without = () => new Set<Carrier>();

service.get('/api/v1/tiles/:carrier/:zoom/:x/:y/', (call) => {
  const { carrier, zoom, x, y } = call.req.param();
  if (!Object.hasOwn(CARRIERS, carrier) || call.var.world.of(without).has(carrier as Carrier)) throw notFound();
  const at = mapTile(zoom, x, y);
  const { east, colour } = CARRIERS[carrier as Carrier];
  const points = LAND.map((place) =>
    at(...place)
      .map((pixel) => pixel.toFixed(1))
      .join(' '),
  );
  // The inner picture is as wide as the carrier's network reaches into the tile.
  const width = Math.min(TILE_SIZE, Math.max(0, at(east, 0)[0])).toFixed(1);
  return answerTile(
    call,
    `<svg width="${width}" height="${TILE_SIZE}"><path fill="${colour}" fill-opacity=".35" d="M${points.join('L')}Z"/></svg>`,
  );
});

switches.tiles = makeSwitch(
  'Switches the coverage tiles of a carrier on or off.',
  { carrier: Object.keys(CARRIERS) as Carrier[], on: 'yes or no' },
  (world, { carrier = 'verizon', on = false }) => {
    if (on) world.of(without).delete(carrier);
    else world.of(without).add(carrier);
  },
);

export default service;
