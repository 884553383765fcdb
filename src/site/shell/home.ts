import { UserService } from '@/common/session/user-service';
import { mayOpen } from '../login/limits';

/** Where the logo leads. Undefined for users who have no dealer to look at, or who may only open a panel. */
export function home() {
  const me = UserService;
  const { user, dealer_id } = me;
  if (!mayOpen('app.dealer.dashboard')) return undefined;
  if (me.isParentDealerLogin() && me.onParentDealer()) return { to: 'app.dealer.dealers', dealer_id } as const;
  if (me.isSupervisorAccessible() && me.selectedDealer) return { to: 'app.dealer.dashboard', dealer_id } as const;
  if (user?.accessible_type.toLowerCase() !== 'dealer') return undefined;
  return { to: 'app.dealer.dashboard', dealer_id: user.accessible_id } as const;
}
