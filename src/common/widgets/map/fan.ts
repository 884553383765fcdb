import { MAP_SETTINGS } from '@/common/config/maps';

const { CIRCLE_SPIRAL_SWITCHOVER, CIRCLE_FOOT_SEPARATION, SPIRAL_LENGTH_FACTOR } = MAP_SETTINGS.SPIDERFIER;
/** Nearer to the spot the pins would hide it. */
const SHORTEST_LEG = 44;

export type Offset = readonly [x: number, y: number];

const at = (angle: number, leg: number): Offset => [leg * Math.sin(angle), -leg * Math.cos(angle)];

/** Where pins go that stand on one spot: pixels from there, round it or, if they are many, in a spiral. */
export function fan(count: number): Offset[] {
  if (count < CIRCLE_SPIRAL_SWITCHOVER) {
    const step = (2 * Math.PI) / count;
    const leg = Math.max(SHORTEST_LEG, CIRCLE_FOOT_SEPARATION / step);
    return Array.from({ length: count }, (_, index) => at(index * step, leg));
  }
  let angle = 0;
  return Array.from({ length: count }, () => {
    const leg = SHORTEST_LEG + SPIRAL_LENGTH_FACTOR * angle;
    const foot = at(angle, leg);
    angle += CIRCLE_FOOT_SEPARATION / leg;
    return foot;
  });
}
