import { DealerService } from '@/common/customers/dealer-service';
import { states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';

export function useTopNav() {
  /** Back from a dealer to all dealers. */
  async function unsetSelectedDealer(): Promise<void> {
    await UserService.unsetSelectedDealer(new DealerService({ dealer_id: UserService.user?.accessible_id }));
    const own = { dealer_id: UserService.dealer_id ?? undefined, criteria: 'Dealers', parameter: '' };
    await states.go('app.dealer.search', own, { reload: true });
  }

  return { unsetSelectedDealer };
}
