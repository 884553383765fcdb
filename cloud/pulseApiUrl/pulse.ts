/*
 * Answers whether there is an outage, from a state that the outage switch writes and the route
 * reads.
 */
import { wait } from '@/common/lib/wait';
import { routeGroup } from '../access/service';
import { makeSwitch, switches } from '../core/switches';

const service = routeGroup();

const outage = () => ({ on: false, message: '', delay: 0 });

// Whatever is left out falls back to its default, so a call with only a delay also ends an outage.
switches.outage = makeSwitch(
  'Declares an outage, or delays the answer about the status by so many seconds.',
  { on: 'yes or no', message: 'text', delay: 'number' },
  (world, { on = false, message, delay = 0 }) =>
    void Object.assign(world.of(outage), {
      on,
      message: message || '[Product_Name] is being looked after and will be back soon.',
      delay,
    }),
);

service.get('/pulse/pulse.json', async (call) => {
  const { on, message, delay } = call.var.world.of(outage);
  // The delay is what is being tested, so it doesn't depend on the speed of the clock.
  if (delay) await wait(delay * 1000);
  // The switch always stores some message, so it is held back while there is no outage.
  return call.json({ '1.0': { outage: on, client_message: on ? message : '' } });
});

export default service;
