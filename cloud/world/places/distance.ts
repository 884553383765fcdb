/*
 * Computes the great-circle distance between two positions with the haversine formula, in miles
 * because the earth's radius is given in miles.
 */
import type { Position } from './places';

const EARTH = 3959;
const inRadians = (degrees: number) => (degrees * Math.PI) / 180;

/** The distance in a straight line. */
export function milesBetween(one: Position, other: Position): number {
  const [a, b] = [inRadians(one.latitude), inRadians(other.latitude)];
  const north = Math.sin((b - a) / 2);
  const east = Math.sin(inRadians(other.longitude - one.longitude) / 2);
  return 2 * EARTH * Math.asin(Math.sqrt(north ** 2 + Math.cos(a) * Math.cos(b) * east ** 2));
}
