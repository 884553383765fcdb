import { states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';

/** Whether the user's role is one that works with the app. */
export const mayUseApp = (): boolean =>
  UserService.isDealerAccessible() && (UserService.user?.customRole?.user_auth_permissions.fieldkit ?? true);

/** Opens the home screen, or signs out a user who may not use the app any more. */
export async function goHome(): Promise<void> {
  if (mayUseApp()) await states.go('dealer.home', { dealer_id: String(UserService.user?.accessible_id) });
  else {
    UserService.logout();
    await states.go('login');
  }
}
