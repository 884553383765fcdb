import { states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';

/** Ends the session in this tab. */
export async function logout(): Promise<void> {
  UserService.signOut();
  await states.go('page.login');
}
