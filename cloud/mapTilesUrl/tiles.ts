import { notFound } from '../core/errors';
import { routeGroup } from '../access/service';

const service = routeGroup();
const SIZE = 256;

/** Small streets, a river and large streets: the distance between them, their width and their colour. */
const WAYS = [
  { gap: 58, width: 3, colour: '#fff', bothWays: true },
  { gap: 930, width: 40, colour: '#bdd3e0', bothWays: false },
  { gap: 290, width: 9, colour: '#fff', bothWays: true },
];

/** Lines that bend a little and continue on the next tile. */
function lines(along: number, across: number, gap: number, isLevel: boolean): string {
  const [from, first] = [along * SIZE, across * SIZE];
  const count = Math.ceil(SIZE / gap) + 2;
  return Array.from({ length: count }, (_, index) => {
    const line = Math.floor(first / gap) - 1 + index;
    const points = Array.from({ length: 18 }, (_, step) => {
      const p = step * 16 - 8;
      const q = Math.round(line * gap + Math.sin((from + p) / 170 + line) * gap * 0.07 - first);
      return isLevel ? `${p} ${q}` : `${q} ${p}`;
    });
    return `M${points.join('L')}`;
  }).join('');
}

/** Draws an endless town, in place of a real map service. */
service.get('/:zoom/:x/:y', (call) => {
  const [x, y] = [call.req.param('x'), call.req.param('y')].map((part) => Number.parseInt(part, 10));
  if (!Number.isInteger(x + y)) throw notFound();
  const paths = WAYS.map(({ gap, width, colour, bothWays }) => {
    const d = lines(x, y, gap, true) + (bothWays ? lines(y, x, gap, false) : '');
    return `<path stroke="${colour}" stroke-width="${width}" d="${d}"/>`;
  });
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${SIZE} ${SIZE}" fill="none"><path fill="#dde4e8" d="M0 0h256v256H0z"/>${paths.join('')}</svg>`;
  return call.body(svg, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=86400' });
});

export default service;
