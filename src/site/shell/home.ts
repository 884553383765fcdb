import { UserService } from '@/common/session/user-service';

/** Where the logo leads. Who has no dealer to look at stays where they are. */
export function home(me = UserService) {
  const { user, dealer_id } = me;
  if (me.isParentDealerLogin() && me.onParentDealer()) return { to: 'app.dealer.dealers', dealer_id } as const;
  if (me.isSupervisorAccessible() && me.selectedDealer) return { to: 'app.dealer.dashboard', dealer_id } as const;
  if (user?.accessible_type.toLowerCase() !== 'dealer' || me.isAccountant()) return undefined;
  return { to: 'app.dealer.dashboard', dealer_id: user.accessible_id } as const;
}
