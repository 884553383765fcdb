import type { VideoDevice } from '@/common/api/video';
import { refuse } from '../../core/errors';
import { makeSwitch, switches } from '../../core/switches';
import type { World } from '../../core/world';
import type { StoredChannel } from './channels';
import { freeDevices, videoDevices } from './video';
import { endViews } from './views';

/**
 * The devices whose picture is frozen, with the moment that it shows, and those that restart, with the moment when they
 * are back.
 */
const still = () => new Map<number, number>();
const restarts = () => new Map<number, number>();

/** In seconds. */
const RESTART = 4;

/** After a change of its clock a device restarts, and can't be reached for a moment. */
export function restart(world: World, { id }: VideoDevice): void {
  world.of(restarts).set(id, world.clock.now() + world.clock.lasting(RESTART));
}

export const isReachable = (world: World, { id, network_ready }: VideoDevice): boolean =>
  network_ready && (world.of(restarts).get(id) ?? 0) <= world.clock.now();

export function mustReach(world: World, device: VideoDevice): void {
  if (!isReachable(world, device)) throw refuse(409, 'The device can not be reached.');
}

/** The moment that the picture of a device shows. */
export const momentOf = (world: World, { id }: VideoDevice): number => world.of(still).get(id) ?? world.clock.now();

/** The first and last position to which a camera can turn, in its own degrees. */
export const PAN = [0, 350] as const;
export const TILT = [90, 0] as const;

/** Whether a camera can turn. These cameras also have a light. */
export const turns = ({ model }: VideoDevice): boolean => model.endsWith('PT');
/** Whether the camera hangs from the ceiling. Its picture can be turned for that. */
export const hangs = ({ id }: VideoDevice): boolean => id === 21002;

/** The direction in which a camera looks, its light, and its stored positions. */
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
  'Makes a video device unreachable, or freezes its picture. "renew" makes its picture addresses expire.',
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
