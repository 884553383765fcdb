import { makeSwitch, switches } from '../core/switches';
import { grow } from '../world/systems/grow';

switches.grow = makeSwitch(
  'Gives a dealer that many more systems, all over the country.',
  { dealer: 'number', systems: 'number' },
  (world, { dealer = 741, systems = 0 }) => grow(world, dealer, systems),
);
