import { device } from '@/common/device/device';
import { log } from '@/common/lib/log';
import { states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { run } from '../login/kept-sign-in';

/** Ends the session on this phone: nothing that was set up lets anybody in again. */
export async function logout(): Promise<void> {
  UserService.signOut();
  run.keepMeSignedIn = false;
  await device.clearRow().catch(log.debug);
  await states.go('login');
}
