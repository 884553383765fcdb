import { hasStatus } from '@/common/api/http';
import type { User } from '@/common/api/people';
import { states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { returnToPlace } from '@/common/session/return-place';

/**
 * Opens the user's first page, or the one on which their last session ended. Rejects if there is no such page. Does
 * nothing if `isLate` tells that the user has gone elsewhere meanwhile.
 */
export async function openHome(user: User, isLate = () => false): Promise<void> {
  const { LoginService } = await import('@/common/sign-in/login-service');
  const { to, toParams } = await LoginService.TWLoginRouter(user);
  if (isLate()) return;
  if (to === 'page.vvhold') await (await import('./shared-session')).shareSession();
  if (await returnToPlace(user)) return;
  await states.go(to, toParams);
}

/** Opens the user's first page, or without a session the sign-in page. For pages from which nothing else leads on. */
export async function goHome(isLate?: () => boolean): Promise<void> {
  const { LoginService } = await import('@/common/sign-in/login-service');
  try {
    await openHome(await LoginService.getMyInformation(), isLate);
  } catch (failure) {
    if (hasStatus(failure, 401, 403)) UserService.logout();
    if (UserService.isAuthenticated()) throw failure;
    await states.go('page.login');
  }
}
