import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';

export function useTopNav() {
  const states = useStates();
  /** Leads from a dealer back to the list of all dealers. */
  async function unsetSelectedDealer(): Promise<void> {
    const own = { dealer_id: UserService.user?.accessible_id, criteria: 'Dealers', parameter: '' };
    if (!(await states.go('app.dealer.search', own, { reload: true }))) return;
    UserService.selectedDealer = undefined;
    UserService.setDisplayDealerOptions();
  }

  return { unsetSelectedDealer };
}
