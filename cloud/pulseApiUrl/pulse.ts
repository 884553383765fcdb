import { family } from '../access/service';
import { makeSwitch, switches } from '../core/switches';

const service = family();

const outage = () => ({ on: false, message: '', delay: 0 });

switches.outage = makeSwitch(
  'Declares an outage, or lets the status answer late (seconds).',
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
  // Lateness is what is tried out here: it does not follow the clock's speed.
  if (delay) await new Promise((passed) => setTimeout(passed, delay * 1000));
  return call.json({ '1.0': { outage: on, client_message: on ? message : '' } });
});

export default service;
