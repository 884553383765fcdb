/*
 * Lists a dealer's modems, which are not stored but derived on each request. Each cellular system
 * that the caller may open yields one modem, and one particular dealer also gets a shelf of unused
 * ones. Both kinds are put into the same shape, and the shelf gives way where a SIM is already in
 * a listed system.
 */
import type { Modem } from '@/common/api/modems';
import { routeGroup } from '../access/service';
import type { World } from '../core/world';
import { carrierOf, simOf } from '../world/sims/sim-numbers';
import { ON_SHELF, radioOf } from '../world/sims/sims';
import { systemsOfDealer } from '../world/systems/dealer-systems';
import { isCellular, lastHold, type System } from '../world/systems/systems';

const service = routeGroup();

const MODELS = { LTE: 'M-263LTE', CDMA: 'M-263C', GSM: 'M-263G' };
/**
 * Takes the model from the radio, so the two can't contradict each other.
 */
const kindOf = (Radio: keyof typeof MODELS) => ({ Radio, Model: MODELS[Radio] });

/**
 * Needs a system with at least one panel, as it reads the first. System 5013 gets the modem id
 * 125013.
 */
const modemIn = (system: System, now: number): Modem => ({
  Id: 120_000 + system.id,
  Carrier: carrierOf(system.panels[0].sim),
  Msisdn: system.panels[0].sim?.msisdn ?? null,
  Sim: system.panels[0].sim_identifier,
  ...kindOf(radioOf(system)),
  ShipDate: system.created_at,
  LastTransmitDate: lastHold(system, now),
  Description: null,
  ControlSystemId: system.id,
  CustomerId: system.customer_id,
});

/** The notes on the unused modems. */
const NOTES = [null, '<b title=x>old</b>'];
/**
 * Null for system and customer is what tells an unused modem from an installed one.
 */
const spare = (world: World, number: number, Description: string | null): Modem => ({
  Id: 120_000 + number,
  Carrier: 'Verizon',
  Msisdn: null,
  Sim: simOf(number, 'V').iccid,
  ...kindOf('CDMA'),
  ShipDate: world.daysAgo(1500),
  LastTransmitDate: null,
  Description,
  ControlSystemId: null,
  CustomerId: null,
});

service.get('/api/v1/Modems/List/:dealer', (call) => {
  const { world, caller } = call.var;
  const { id } = caller.dealer(call.req.param('dealer'));
  caller.mustAny('canViewSystems', 'canViewBusinessAnalytics');
  // Asking for some cellular panel also drops systems without panels, which modemIn could not
  // handle.
  const built = systemsOfDealer(world, id)
    .filter(({ id: system, panels }) => panels.some(isCellular) && caller.opens(system))
    .map((system) => modemIn(system, world.clock.now()));
  const shelf = id === 741 ? ON_SHELF.map((number, place) => spare(world, number, NOTES[place])) : [];
  return call.json([...built, ...shelf.filter(({ Sim }) => !built.some((modem) => modem.Sim === Sim))]);
});

export default service;
