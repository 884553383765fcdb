/*
 * Removes a system from the world and records the time for its dealer, who is found through the
 * customer.
 */
import type { World } from '../../core/world';
import { keepAddress } from '../field-work/service-requests';
import { customers } from '../people/customers';
import { type System, systems } from './systems';

/** When each dealer lost a system, for the business figures. */
export const terminations = (): { readonly dealer_id: number; readonly created_at: string }[] => [];

export function terminate(world: World, { id, customer_id }: System): void {
  const { dealer_id } = world.of(customers).get(customer_id)!;
  world.of(terminations).push({ dealer_id, created_at: new Date(world.clock.now()).toISOString() });
  // This gets only the id, so it runs while the system can still be looked up.
  keepAddress(world, id);
  world.of(systems).delete(id);
}
