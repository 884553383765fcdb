import { hasStatus } from '@/common/api/http';
import { log } from '@/common/lib/log';
import { noteChange, states } from '@/common/router/current';
import type { Decision, StateChange } from '@/common/router/router';
import { UserService } from '@/common/session/user-service';
import { mayLeave } from '@/common/ui/leaving';
import { isForUser, isPlaceAllowed, roleAllows, signOut } from './login/limits';

// What decides on a user is not needed for the first screen.
const entry = () => import('./login/entry');

/** Nobody waits for the answer; a declared outage takes the user to its page. */
async function watchForOutage({ next, current }: StateChange): Promise<boolean> {
  if (next === 'page.login' || [next, current].includes('page.serverStatus')) return false;
  try {
    const { PulseService } = await import('@/common/session/server-status');
    const status = await PulseService.getServerStatus();
    if (status?.outage) void states.go('page.serverStatus');
    return status?.outage === true;
  } catch (failure) {
    log.debug(failure);
    return false;
  }
}

async function decide(change: StateChange): Promise<Decision> {
  const { next, extra } = change;
  const isVideo = next === 'page.video';
  if (next.startsWith('page.') && !isVideo) return undefined;
  if (extra.email && extra.auth_token) {
    const { openVideo, takeOver } = await entry();
    return isVideo ? openVideo(extra) : takeOver(change);
  }
  if (!UserService.isAuthenticated()) return { to: 'page.login' };
  if (isVideo) return undefined;

  const isReload = !UserService.user;
  if (isReload) {
    const elsewhere = await (await entry()).comeBack(change);
    if (elsewhere) return elsewhere;
  }
  if (!roleAllows(next)) return signOut(isReload ? 'page.login' : 'page.404');
  if (!isForUser(next)) return { to: 'page.404' };
  return (await isPlaceAllowed(next)) ? undefined : signOut('page.403');
}

/** Stands before every page of the site: nothing loads for one before it is known who asks and what they may see. */
export async function guard(change: StateChange): Promise<Decision> {
  // Who has no session any more loses nothing by an answer.
  if (UserService.isAuthenticated() && !(await mayLeave())) return false;
  noteChange(change);
  const outage = watchForOutage(change);
  try {
    return await decide(change);
  } catch (failure) {
    if (hasStatus(failure, 401)) return signOut('page.login');
    if (await outage) return undefined; // its page is on the way
    throw failure;
  }
}
