import { MAP_SETTINGS } from '@/common/config/maps';

const { CIRCLE_SPIRAL_SWITCHOVER, CIRCLE_FOOT_SEPARATION, SPIRAL_LENGTH_FACTOR } = MAP_SETTINGS.SPIDERFIER;
/** Pins closer to the spot would hide it. */
const SHORTEST_LEG = 44;

export type Offset = readonly [x: number, y: number];

const at = (angle: number, leg: number): Offset => [leg * Math.sin(angle), -leg * Math.cos(angle)];

/**
 * The positions for spreading pins that are on one spot: in a circle around it, or in a spiral if there are many. In
 * pixels from the spot.
 */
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
