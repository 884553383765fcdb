import { HttpFailure } from '@/common/api/http';
import { beginCustomer, openCustomer } from '@/common/customers/context-customer';
import { DealerService } from '@/common/customers/dealer-service';
import { sameId } from '@/common/lib/model';
import { log } from '@/common/lib/log';
import { UserService } from '@/common/session/user-service';
import type { controlSystemModel } from './control-system-model';
import type { Owner } from './control-systems-service';
import { current, enterSystem } from './current-system';

export const NEW = 'new';

/** The parts of an address that identify a system. */
export interface SystemParams {
  customer_id: string;
  control_system_id?: string;
  panel_id?: string;
}

/** Reads a customer and their dealer. Keeps the current records if they are already these. */
export async function readOwner(customer_id: string): Promise<Owner> {
  const { dealerInfo } = UserService;
  const open = openCustomer(customer_id);
  if (open && dealerInfo && sameId(open.dealer_id, dealerInfo.id)) return { dealer: dealerInfo, customer: open };
  const { customer, reading } = beginCustomer(customer_id);
  const dealer = UserService.readDealer(new DealerService({ customer_id }));
  // The screen opens even without the customer's record, as not everybody may see it.
  await Promise.all([dealer, reading.catch(log.debug)]);
  return { dealer: await dealer, customer };
}

export function belongTogether(
  system: controlSystemModel,
  { customer_id, control_system_id = NEW, panel_id }: SystemParams,
): boolean {
  const isIt = control_system_id === NEW ? system.isNew : sameId(system.id, control_system_id);
  const isItsPanel = panel_id === undefined || system.panels.some(({ id }) => sameId(id, panel_id));
  return isIt && isItsPanel && sameId(system.customer_id, customer_id);
}

/** Throws if the address names existing records that don't belong together. */
export function mustBelongTogether(system: controlSystemModel, params: SystemParams): void {
  if (!belongTogether(system, params)) throw new HttpFailure(404);
}

/**
 * Returns a function for the router, which makes the system the current one when its screen opens. Later calls keep the
 * current record, as its screens may have replaced it.
 */
export function putSystem(system: controlSystemModel): () => void {
  let isNew = true;
  return () => {
    enterSystem(isNew ? system : current.system);
    isNew = false;
  };
}
