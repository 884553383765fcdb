import { hasStatus } from '@/common/api/http';
import { noteChange } from '@/common/router/current';
import type { Decision, StateChange } from '@/common/router/router';
import { watchForOutage } from '@/common/session/outage';
import { isForUser } from '@/common/session/allowed';
import { returnAfterSignIn } from '@/common/session/return-place';
import { reopening } from '@/common/session/reopening';
import { UserService } from '@/common/session/user-service';
import { mayLeave, untilSaved } from '@/common/ui/leaving';
import { isHandedOver, isPlaceAllowed, lacksId, roleAllows, signOut, toSignIn } from './login/limits';

// Decides about users. The first screen doesn't need this code, so it is loaded later.
const entry = () => import('./login/entry');

/**
 * Whether the user's role allows the site at all. A custom role without that right opens only the pages to which the phone
 * app leads.
 */
export const mayUseSite = (state: string): boolean =>
  !UserService.isVideoVerifier() &&
  (isHandedOver(state) || (UserService.user?.customRole?.user_auth_permissions.tradewell ?? true));

/**
 * Whether the page was opened by an address, like a colleague's link or a bookmark. After a sign-out the page loads anew,
 * and Back must not lead the next user to where the last one was.
 */
const isByAddress = () =>
  performance.getEntriesByType('navigation').every((load) => 'type' in load && load.type === 'navigate');

/** Whether the site was opened by its plain address, as from a bookmark. */
const isPlainAddress = () => ['', '#/'].includes(location.hash);

async function decide(change: StateChange): Promise<Decision> {
  const { next, extra } = change;
  const isVideo = next === 'page.video';
  if (next === 'page.login' && isPlainAddress() && UserService.isAuthenticated()) return (await entry()).goOn();
  if (next.startsWith('page.') && !isVideo) return undefined;
  if (extra.email && extra.auth_token) {
    const { openVideo, takeOverSession } = await entry();
    return isVideo ? openVideo(change) : takeOverSession(change);
  }
  if (isVideo) return (await entry()).enterVideo(change);
  if (!UserService.isAuthenticated()) {
    if (!change.current && isByAddress()) returnAfterSignIn(change);
    return { to: 'page.login' };
  }

  const isReload = !UserService.user;
  if (isReload) {
    const elsewhere = await (await entry()).comeBack(change);
    if (elsewhere !== undefined) return elsewhere;
    // after the form of a new dealer there is none
  } else if (!UserService.dealer_id) await (await entry()).openLastDealer(change);
  if (!roleAllows(next) || !mayUseSite(next)) return signOut(isReload ? 'page.login' : 'page.404');
  if (lacksId(change) || !isForUser(next)) return { to: 'page.404' };
  return (await isPlaceAllowed(next)) ? undefined : signOut('page.403');
}

/**
 * Runs before each page opens. Nothing is loaded for the page before it is known who the user is, and what they may
 * see.
 */
export async function guard(change: StateChange, asked: () => void): Promise<Decision> {
  // After the end of a session its text is kept for the next sign-in, and after a change of rights for the same screen.
  // So there is no need to ask.
  if (UserService.isAuthenticated() && !reopening.isOn && !(await mayLeave(undefined, change))) return false;
  if (change.current !== 'page.login') asked(); // on the sign-in page, typing cancels a running sign-in
  noteChange(change);
  await untilSaved(change);
  const outage = watchForOutage(change, 'page.login', 'page.serverStatus');
  try {
    return await decide(change);
  } catch (failure) {
    if (hasStatus(failure, 401)) return toSignIn(change);
    if (await outage) return undefined; // the page about the outage is opening
    throw failure;
  }
}
