/*
 * Places coordinates on square map tiles in the Web Mercator projection and wraps a drawing as an
 * SVG answer of the same size.
 */
import type { Context } from 'hono';
import { notFound } from './errors';

export const TILE_SIZE = 256;

/**
 * Both functions give a fraction of the world's size: longitude 0 and latitude 0 give 0.5, and
 * north is nearer to 0.
 */
const toX = (longitude: number) => (longitude + 180) / 360;
const toY = (latitude: number) => 0.5 - Math.asinh(Math.tan((latitude * Math.PI) / 180)) / (2 * Math.PI);

/** Converts longitude and latitude into pixels on a map tile. */
export function mapTile(zoom: string, x: string, y: string) {
  const world = TILE_SIZE * 2 ** Number(zoom);
  const [left, top] = [Number(x) * TILE_SIZE, Number(y) * TILE_SIZE];
  // At zoom 1 the world is 512 pixels wide, so x may be 0 or 1.
  if (!Number.isInteger(world) || !(left >= 0 && left < world && top >= 0 && top < world)) throw notFound();
  return (longitude: number, latitude: number): readonly [number, number] => [
    toX(longitude) * world - left,
    toY(latitude) * world - top,
  ];
}

export const answerTile = (call: Context, drawing: string) =>
  call.body(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${TILE_SIZE}" height="${TILE_SIZE}">${drawing}</svg>`,
    200,
    { 'Content-Type': 'image/svg+xml' },
  );
