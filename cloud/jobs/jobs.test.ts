/*
 * Makes one job and one bare clock callback throw, and checks that the job between them still
 * succeeds.
 */
import { expect, test, vi } from 'vitest';
import { World } from '../core/world';
import { jobs } from './jobs';

test('an unexpected error in the work fails only its own job', () => {
  const said = vi.spyOn(console, 'error').mockImplementation(() => {});
  const world = new World();
  world.clock.factor = 0;
  const trip = () => {
    throw new TypeError('secret words');
  };
  const { uuid } = world.of(jobs).start(5013, 2, trip).job;
  const next = world.of(jobs).start(5013, 2, () => ({ object_id: 7 })).job;
  world.clock.after(0, trip);
  world.clock.catchUp();

  // `start` hands out a copy of the job, so the end has to be looked up by `uuid`.
  expect(world.of(jobs).get(uuid)).toMatchObject({ status: 'error', details: { code: '-1' } });
  expect(JSON.stringify(world.of(jobs).get(uuid))).not.toContain('secret');
  expect(world.of(jobs).get(next.uuid)).toMatchObject({ status: 'success', details: { object_id: 7 } });
  // One error comes from the job, the other from the callback given straight to the clock.
  expect(said).toHaveBeenCalledTimes(2);
});
