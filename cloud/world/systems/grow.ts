/*
 * Fills the world with generated systems for one existing dealer. It validates the input, picks
 * ids above those in use, then loops once per system, storing a customer whenever a group of three
 * begins, then the system, its history and its SIM cards. Names and places follow from the ids, so
 * the same starting ids give the same ones again.
 */
import { refuse } from '../../core/errors';
import type { World } from '../../core/world';
import { dealers } from '../dealers/dealers';
import { customer, customers } from '../people/customers';
import { nameOf } from '../people/names';
import { logins } from '../people/people';
import { COUNTRY, type Town } from '../places/country';
import type { Position } from '../places/places';
import { simIn, sims } from '../sims/sims';
import { events, reportByRule } from './events';
import { byRule, addedSystems, NAMES, systems } from './systems';

const FIRST_SYSTEM = 200_001;
const FIRST_CUSTOMER = 300_001;
/**
 * Systems per customer. The remainder also picks the entry of NAMES, so that list needs at least
 * this many names.
 */
const A_CUSTOMER = 3;
const MOST = 100_000;

/** A position near the town, a different one for each system. */
function spotNear({ latitude, longitude }: Town, id: number): Position | null {
  // Every fortieth id, such as 200040, stays without a position. The others move at most 0.16
  // degrees from the town: id 200001 leaves 84 modulo 97, so its latitude shifts by (84 - 48) /
  // 300 = 0.12.
  if (id % 40 === 0) return null;
  return {
    latitude: Number((latitude + ((id % 97) - 48) / 300).toFixed(4)),
    longitude: Number((longitude + ((id % 89) - 44) / 300).toFixed(4)),
  };
}

/**
 * Looks for the highest id and goes one above it, but never below the given first one. With no
 * rows, or only low ids like 5024, the result is that first id.
 */
const nextId = (rows: Iterable<{ id: number }>, first: number): number => {
  let next = first;
  for (const { id } of rows) next = Math.max(next, id + 1);
  return next;
};

/** Adds so many systems to a dealer, all over the country, with customers of their own. */
export function grow(world: World, dealerId: unknown, count: number): void {
  const dealer = world.of(dealers).get(dealerId);
  if (!dealer) throw refuse(422, { dealer: ['is unknown'] });
  // The integer test also turns away NaN, fractions and numbers sent as text.
  if (!Number.isInteger(count) || count < 1 || count > MOST)
    throw refuse(422, { systems: [`is not between 1 and ${MOST}`] });
  // These sections are created from all systems when they are first used. They must exist before the new systems do.
  const [history, cards] = [world.of(events), world.of(sims)];
  world.of(logins);

  const first = nextId(world.of(systems), FIRST_SYSTEM);
  const firstCustomer = nextId(world.of(customers), FIRST_CUSTOMER);
  for (let index = 0; index < count; index++) {
    const [id, place] = [first + index, index % A_CUSTOMER];
    // With 300001 as the first customer, indexes 0 to 2 share it and index 3 begins 300002. The
    // last customer may get fewer than three systems.
    const customerId = firstCustomer + Math.floor(index / A_CUSTOMER);
    const town = COUNTRY[customerId % COUNTRY.length];
    if (!place) {
      const address = `${(customerId % 9000) + 100} Alder Street`;
      const name = nameOf(customerId).join(' ');
      world
        .of(customers)
        .put(customer(world, dealer.id, [customerId, name, address, town.city, town.state, town.code]));
    }
    const system = byRule(world, id, customerId, NAMES[place], spotNear(town, id));
    world.of(systems).put(system);
    world.of(addedSystems).add(id);
    reportByRule(history, id, world.start);
    cards.push(...simIn(world, system));
  }
}
