import { MoveSystemToCustomerAPI } from '@/common/api/systems';
import type { Id } from '@/common/api/odata';

export const MoveSystemToCustomerService = {
  /** To another customer of the same dealer. */
  moveSystem: (dealerId: Id, oldCustomerId: Id, newCustomerId: Id, controlSystemId: Id) =>
    MoveSystemToCustomerAPI.moveSystem({ controlSystemId, oldCustomerId, newCustomerId, dealerId }),
};
