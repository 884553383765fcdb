import { milesBetween } from '../places/distance';
import type { World } from '../../core/world';
import { customers } from '../people/customers';
import type { Position } from '../places/places';
import { type System, systems } from './systems';

export const systemsOfDealer = (world: World, dealerId: number): System[] =>
  world.of(systems).filter(({ customer_id }) => world.of(customers).get(customer_id)?.dealer_id === dealerId);

/** The dealer's systems within so many miles of a place, the nearest first. */
export const systemsNear = (world: World, dealerId: number, place: Position, most: number) =>
  systemsOfDealer(world, dealerId)
    .flatMap((system) => {
      const { position } = system.known;
      return position ? [{ system, miles: milesBetween(position, place) }] : [];
    })
    .filter(({ miles }) => miles <= most)
    .toSorted((one, other) => one.miles - other.miles);
