import { MoveSystemToCustomerAPI } from '@/common/api/systems';
import type { Id } from '@/common/api/odata';
import { UserService } from '@/common/session/user-service';

export const MoveSystemToCustomerService = {
  /** To another customer of the same dealer. */
  moveSystem: (oldCustomerId: Id, newCustomerId: Id, controlSystemId: Id) =>
    MoveSystemToCustomerAPI.moveSystem({
      controlSystemId,
      oldCustomerId,
      newCustomerId,
      dealerId: UserService.dealerInfo?.id,
    }),
};
