/*
 * Answers questions about the systems of one dealer: which they are, which account number is free
 * and which lie near a place. A system doesn't name its dealer, so all of this rests on going
 * through its customer. Nothing is cached; each call goes through the world's systems again.
 */
import { milesBetween } from '../places/distance';
import { refuse } from '../../core/errors';
import type { World } from '../../core/world';
import { customers } from '../people/customers';
import type { Position } from '../places/places';
import { type System, systems } from './systems';

export const systemsOfDealer = (world: World, dealerId: number): System[] =>
  world.of(systems).filter(({ customer_id }) => world.of(customers).get(customer_id)?.dealer_id === dealerId);

/**
 * The largest number that fits in 16 bits.
 */
const LAST_ACCOUNT = 65_535;

/** The first free account number of the dealer, from `start` on. */
export function freeAccount(world: World, dealerId: number, start: number): number {
  // Looks at the first panel of each system. A system without a panel gives NaN, which equals no
  // candidate.
  const used = new Set(systemsOfDealer(world, dealerId).map(({ panels: [panel] }) => Number(panel?.account_number)));
  let account = start;
  // With 9000 and 9001 in use, a start of 9000 gives 9002. Numbers below the start aren't tried,
  // even if they are free.
  while (used.has(account)) account++;
  if (account > LAST_ACCOUNT) throw refuse(404, 'No account number is free.');
  return account;
}

/** The dealer's systems within so many miles of a place, the nearest first. */
export const systemsNear = (world: World, dealerId: number, place: Position, most: number) =>
  systemsOfDealer(world, dealerId)
    .flatMap((system) => {
      // Systems without a known position are dropped, not treated as far away.
      const { position } = system.known;
      return position ? [{ system, miles: milesBetween(position, place) }] : [];
    })
    .filter(({ miles }) => miles <= most)
    .toSorted((one, other) => one.miles - other.miles);
