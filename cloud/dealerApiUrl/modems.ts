import type { Modem } from '@/common/api/modems';
import { family } from '../access/service';
import type { World } from '../core/world';
import { customers } from '../world/people/customers';
import { carrierOf, simOf } from '../world/sims/sim-numbers';
import { isCellular, lastHold, type System, systems } from '../world/systems/systems';

const service = family();

/** On a network that is about to end. */
const OLD: readonly number[] = [5008, 5009, 5019];
const radioOf = (isOld: boolean) => (isOld ? { Radio: 'CDMA', Model: 'M-263C' } : { Radio: 'LTE', Model: 'M-263LTE' });

const modemIn = (system: System, now: number): Modem => ({
  Id: 120_000 + system.id,
  Carrier: carrierOf(system.panels[0].sim),
  Msisdn: system.panels[0].sim?.msisdn ?? null,
  Sim: system.panels[0].sim_identifier,
  ...radioOf(OLD.includes(system.id)),
  ShipDate: system.created_at,
  LastTransmitDate: lastHold(system, now),
  Description: null,
  ControlSystemId: system.id,
  CustomerId: system.customer_id,
});

/** On a shelf. */
const spare = (world: World, number: number, Description: string | null): Modem => ({
  Id: 120_000 + number,
  Carrier: 'Verizon',
  Msisdn: null,
  Sim: simOf(number, 'V').iccid,
  ...radioOf(true),
  ShipDate: world.daysAgo(1500),
  LastTransmitDate: null,
  Description,
  ControlSystemId: null,
  CustomerId: null,
});

service.get('/api/v1/Modems/List/:dealer', (call) => {
  const { world, caller } = call.var;
  const { id } = caller.dealer(call.req.param('dealer'));
  const isOwn = (system: System) => world.of(customers).get(system.customer_id)?.dealer_id === id;
  const built = world.of(systems).filter((system) => system.panels.some(isCellular) && isOwn(system));
  const spares = id === 741 ? [spare(world, 9001, null), spare(world, 9002, '<b title=x>old</b>')] : [];
  return call.json([...built.map((system) => modemIn(system, world.clock.now())), ...spares]);
});

export default service;
