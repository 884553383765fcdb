import { refuse } from '../../core/errors';
import type { World } from '../../core/world';
import { wallClock } from '../places/wall-clock';
import { mayBeSeen, settingsOf } from './channels';
import { PIECE } from './film/film';
import type { CameraChannel } from './views';

/** A stream from a recorder to somebody who watches it. */
interface Relay extends CameraChannel {
  /** What the recorder's clock shows at the beginning of the film. */
  readonly clock: number;
  readonly openedAt: number;
}
export const relays = () => new Map<string, Relay>();

/** A player begins three pieces before the end. If there were more at first, it would skip the beginning. */
const PIECES_AT_FIRST = 3;
const MOST_PIECES = 8;

/** Opens a stream: live, or recorded from a time on the recorder's clock on. */
export function openRelay(world: World, camera: CameraChannel, recordedAt?: number): string {
  const { time_zone, daylight_saving } = settingsOf(world, camera.device.id);
  const openedAt = world.clock.now();
  const live = wallClock(openedAt, time_zone, daylight_saving) - PIECES_AT_FIRST * PIECE;
  const key = crypto.randomUUID();
  world.of(relays).set(key, { ...camera, clock: recordedAt ?? live, openedAt });
  return key;
}

export function relayOf(world: World, key: string): Relay {
  const relay = world.of(relays).get(key);
  if (!relay || !mayBeSeen(world, relay.device, relay.channel)) throw refuse(404, 'This stream has ended.');
  return relay;
}

/** The pieces that a player can get now: the number of the first one, and how many there are. */
export function piecesOf(world: World, { openedAt }: Relay): { first: number; count: number } {
  const all = PIECES_AT_FIRST + Math.floor((world.clock.now() - openedAt) / PIECE);
  const count = Math.min(all, MOST_PIECES);
  return { first: all - count, count };
}
