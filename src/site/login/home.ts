import { hasStatus } from '@/common/api/http';
import type { User } from '@/common/api/people';
import { states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { goBack } from '@/common/session/way-back';

/**
 * Where the site begins for who has just signed in, or where their last session ended. Rejects with the reason if there
 * is no such place. Who has left the page that asked isn't taken along.
 */
export async function openHome(user: User, isLate = () => false): Promise<void> {
  const { LoginService } = await import('@/common/sign-in/login-service');
  const { to, toParams } = await LoginService.TWLoginRouter(user);
  if (isLate()) return;
  if (to === 'page.vvhold') await (await import('./shared-session')).shareSession();
  if (await goBack(user)) return;
  await states.go(to, toParams);
}

/** The way on from a page that is none: home, or to the sign-in page for who has no session. */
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
