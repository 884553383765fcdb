import type { DoorbellUpgrade } from '@/common/api/video';
import type { World } from '../../core/world';
import { changeDevice } from './vendor-video';

export const NEWEST_FIRMWARE = '5.2.4';

/** When doorbells began to install new firmware. */
const upgrades = () => new Map<number, number>();

/** How many seconds the doorbell needs to get the new firmware, to announce its restart, and to restart. */
const [TRAVELS, SAYS_SO, IS_GONE] = [20, 2, 10];

export function startUpgrade(world: World, id: number): void {
  world.of(upgrades).set(id, world.clock.now());
  world.clock.after(TRAVELS + SAYS_SO + IS_GONE, () => changeDevice(world, id, { firmware_version: NEWEST_FIRMWARE }));
}

/** The progress of a doorbell's upgrade. Undefined while it restarts. */
export function upgradeOf(world: World, id: number): DoorbellUpgrade | undefined {
  const { clock } = world;
  const elapsed = clock.now() - (world.of(upgrades).get(id) ?? -Infinity);
  if (elapsed < clock.lasting(TRAVELS))
    return { Status: { Code: 0, Progress: Math.floor((elapsed / clock.lasting(TRAVELS)) * 100) } };
  if (elapsed < clock.lasting(TRAVELS + SAYS_SO)) return { Status: { Code: 1, Progress: 100 } };
  if (elapsed < clock.lasting(TRAVELS + SAYS_SO + IS_GONE)) return undefined;
  return { Status: { Code: 2, Progress: 100 } };
}
