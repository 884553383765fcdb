import type { Id } from '@/common/api/odata';
import { ControlSystemsV2API, MoveSystemToCustomerAPI } from '@/common/api/systems';
import { sameId } from '@/common/lib/model';

async function hasMoved(control_system_id: Id, customerId: Id): Promise<boolean> {
  const { control_system } = await ControlSystemsV2API.show({ control_system_id });
  return sameId(control_system.customer_id, customerId);
}

export const MoveSystemToCustomerService = {
  /**
   * Moves a system to another customer of the same dealer. If the answer is missing, or a second try is refused, checks
   * whether it was moved.
   */
  async moveSystem(dealerId: Id, oldCustomerId: Id, newCustomerId: Id, controlSystemId: Id): Promise<void> {
    try {
      await MoveSystemToCustomerAPI.moveSystem({ controlSystemId, oldCustomerId, newCustomerId, dealerId });
    } catch (failure) {
      if (!(await hasMoved(controlSystemId, newCustomerId).catch(() => false))) throw failure;
    }
  },
};
