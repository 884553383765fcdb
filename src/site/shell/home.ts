import { UserService } from '@/common/session/user-service';
import { mayOpen } from '../login/limits';

/** Where the logo leads. Who has no dealer to look at, or may open nothing but a panel, stays where they are. */
export function home() {
  const me = UserService;
  const { user, dealer_id } = me;
  if (!mayOpen('app.dealer.dashboard')) return undefined;
  if (me.isParentDealerLogin() && me.onParentDealer()) return { to: 'app.dealer.dealers', dealer_id } as const;
  if (me.isSupervisorAccessible() && me.selectedDealer) return { to: 'app.dealer.dashboard', dealer_id } as const;
  if (user?.accessible_type.toLowerCase() !== 'dealer') return undefined;
  return { to: 'app.dealer.dashboard', dealer_id: user.accessible_id } as const;
}
