/*
 * Lets tests open a system in one call, entering dealer and customer before the system itself.
 */
import type { Id } from '@/common/api/odata';
import { UserService } from '@/common/session/user-service';
import type { controlSystemModel } from './control-system-model';
import { ControlSystemsService } from './control-systems-service';
import { enterSystem } from './current-system';
import { readOwner } from './entering';

/** Opens a system with its customer and dealer, like the router. */
export async function openSystem(
  id: Id,
  customerId: Id,
  way: 'getControlSystem' | 'showControlSystem' = 'getControlSystem',
): Promise<controlSystemModel> {
  // Not awaited yet: the service gets the same promise, so one read of the owner serves both.
  const owner = readOwner(String(customerId));
  const system = await ControlSystemsService[way](id, customerId, owner);
  const { dealer, customer } = await owner;
  UserService.enterDealer(dealer);
  UserService.setCustomerInfo(customer);
  enterSystem(system);
  return system;
}
