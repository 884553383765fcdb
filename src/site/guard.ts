import { hasStatus } from '@/common/api/http';
import { noteChange } from '@/common/router/current';
import type { Decision, StateChange } from '@/common/router/router';
import { watchForOutage } from '@/common/session/outage';
import { isForUser } from '@/common/session/allowed';
import { UserService } from '@/common/session/user-service';
import { mayLeave } from '@/common/ui/leaving';
import { isPlaceAllowed, lacksId, roleAllows, signOut, toSignIn } from './login/limits';

// What decides on a user is not needed for the first screen.
const entry = () => import('./login/entry');

async function decide(change: StateChange): Promise<Decision> {
  const { next, extra } = change;
  const isVideo = next === 'page.video';
  if (next.startsWith('page.') && !isVideo) return undefined;
  if (extra.email && extra.auth_token) {
    const { openVideo, takeOver } = await entry();
    return isVideo ? openVideo(change) : takeOver(change);
  }
  if (isVideo) return (await entry()).enterVideo(change);
  if (!UserService.isAuthenticated()) return { to: 'page.login' };

  const isReload = !UserService.user;
  if (isReload) {
    const elsewhere = await (await entry()).comeBack(change);
    if (elsewhere !== undefined) return elsewhere;
  } else if (!UserService.dealer_id) await (await entry()).openLastDealer(change); // the form of a new one leaves none
  if (!roleAllows(next)) return signOut(isReload ? 'page.login' : 'page.404');
  if (lacksId(change) || !isForUser(next)) return { to: 'page.404' };
  return (await isPlaceAllowed(next)) ? undefined : signOut('page.403');
}

/** Stands before every page of the site: nothing loads for one before it is known who asks and what they may see. */
export async function guard(change: StateChange, asked: () => void): Promise<Decision> {
  // Who has no session any more loses nothing by an answer.
  if (UserService.isAuthenticated() && !(await mayLeave(undefined, change))) return false;
  if (change.current !== 'page.login') asked(); // there, text gives up the sign-in
  noteChange(change);
  const outage = watchForOutage(change, 'page.login', 'page.serverStatus');
  try {
    return await decide(change);
  } catch (failure) {
    if (hasStatus(failure, 401)) return toSignIn(change);
    if (await outage) return undefined; // its page is on the way
    throw failure;
  }
}
