import { hasStatus } from '@/common/api/http';
import type { User } from '@/common/api/people';
import { states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';

/** Where the site begins for who has just signed in. Rejects with the reason if it doesn't. */
export async function openHome(user: User): Promise<void> {
  const { LoginService } = await import('@/common/session/login-service');
  const { to, toParams } = await LoginService.TWLoginRouter(user);
  await states.go(to, toParams);
}

/** The way on from a page that is none: home, or to the sign-in page for who has no session. */
export async function goHome(): Promise<void> {
  const { LoginService } = await import('@/common/session/login-service');
  try {
    await openHome(await LoginService.getMyInformation());
  } catch (failure) {
    if (hasStatus(failure, 401, 403)) UserService.logout();
    if (UserService.isAuthenticated()) throw failure;
    await states.go('page.login');
  }
}
