import type { VideoDevice } from '@/common/api/video';
import { refuse } from '../../core/errors';
import { makeSwitch, switches } from '../../core/switches';
import type { World } from '../../core/world';
import type { StoredChannel } from './channels';
import { freeDevices, videoDevices } from './video';
import { endViews } from './views';

/** Devices whose picture stands still, and since when; devices that start anew, and until when. */
const still = () => new Map<number, number>();
const restarts = () => new Map<number, number>();

/** Seconds. */
const RESTART = 4;

/** A device with a new clock can't be reached for a moment. */
export function restart(world: World, { id }: VideoDevice): void {
  world.of(restarts).set(id, world.clock.now() + world.clock.lasting(RESTART));
}

export const isReachable = (world: World, { id, network_ready }: VideoDevice): boolean =>
  network_ready && (world.of(restarts).get(id) ?? 0) <= world.clock.now();

export function mustReach(world: World, device: VideoDevice): void {
  if (!isReachable(world, device)) throw refuse(409, 'The device can not be reached.');
}

/** The moment that a device sees. */
export const momentOf = (world: World, { id }: VideoDevice): number => world.of(still).get(id) ?? world.clock.now();

/** Degrees, as the camera counts them: from the first to the last it can turn to. */
export const PAN = [0, 350] as const;
export const TILT = [90, 0] as const;

/** These can turn, and have a light. */
export const turns = ({ model }: VideoDevice): boolean => model.endsWith('PT');
/** Who hangs it from the ceiling has its picture turned round. */
export const hangs = ({ id }: VideoDevice): boolean => id === 21002;

/** Where a camera looks. */
interface Lens {
  pan: number;
  tilt: number;
  isLit: boolean;
  readonly places: Map<string, { readonly pan: number; readonly tilt: number }>;
}
const lenses = () => new Map<number, Lens>();

export function lensOf(world: World, { id, ceiling_mount }: StoredChannel): Lens {
  const all = world.of(lenses);
  if (!all.has(id))
    all.set(id, { pan: (id * 40) % 350, tilt: ceiling_mount ? 75 : 15, isLit: false, places: new Map() });
  return all.get(id)!;
}

switches.video = makeSwitch(
  'Whether a video device can be reached and its picture moves. "renew" ends the addresses of its pictures.',
  { id: 'number', reachable: 'yes or no', picture: 'yes or no', renew: 'yes or no' },
  (world, { id, reachable, picture, renew }) => {
    const device = world.of(videoDevices).get(id) ?? world.of(freeDevices).get(id);
    if (!device) throw refuse(404, 'There is no such device.');
    if (reachable !== undefined) device.network_ready = reachable;
    if (picture === false) world.of(still).set(device.id, world.clock.now());
    if (picture) world.of(still).delete(device.id);
    if (renew) endViews(world, device.id);
  },
);
