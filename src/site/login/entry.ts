import { hasStatus, isRefusal } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { DealerService } from '@/common/customers/dealer-service';
import { sameId } from '@/common/lib/model';
import { states } from '@/common/router/current';
import type { Decision, StateChange } from '@/common/router/router';
import { findHome, LoginService } from '@/common/sign-in/login-service';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { type SignedInUser, UserService } from '@/common/session/user-service';
import { returnAfterSignIn } from '@/common/session/return-place';
import { prefetchSystem } from '@/common/systems/prefetch-system';
import { alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';
import { followDealer, lastDealer } from '../resolves';
import { keepLinkToken, switchToLinkToken } from '../video/verification/dealer-token';
import { isHandedOver, noteFromPhone, signOut, toSignIn } from './limits';
import { joinSession } from './shared-session';

/** The user to whom a session belongs. Undefined if the cloud doesn't know the session any more. */
async function ownerOf(auth_token?: string): Promise<SignedInUser | undefined> {
  try {
    return await LoginService.getMyInformation(auth_token);
  } catch (failure) {
    if (!isRefusal(failure)) throw failure;
    return undefined;
  }
}

/**
 * Makes somebody the user of this session, with role and dealer. If that is not possible, returns where to go instead.
 */
async function admit(me: SignedInUser, trouble: string): Promise<Decision> {
  if (UserService.isVideoVerifier(me)) return { to: 'page.vvhold' };
  const type = me.accessible_type.toLowerCase();
  const isStillIn = UserService.holdSession();
  try {
    if (type === 'dealer') await LoginService.signInDealerUser(me);
    if (type === 'dealer' || (type === 'supervisor' && UserService.setUser(me))) return undefined;
  } catch (failure) {
    if (!isStillIn()) return false;
    if (!isRefusal(failure) || hasStatus(failure, 401)) throw failure;
    alerts.push({ type: 'error', text: trouble, json: failure });
    return signOut('page.404');
  }
  alerts.push({ type: 'error', text: 'invalid user' });
  return signOut('page.404');
}

/** If the address names no dealer, opens the one for whom this tab was used last. */
export async function openLastDealer({ nextParams }: StateChange): Promise<void> {
  if (nextParams.dealer_id || nextParams.customer_id) return;
  const own = UserService.user?.accessible_id;
  const open = (dealer_id: Id | undefined) => UserService.setDealerInfo(new DealerService({ dealer_id }));
  await open(lastDealer() ?? own).catch(() => open(own));
  followDealer();
}

/** Finds out whose session it is, after the page was reloaded or somebody has just signed in. */
export async function comeBack(change: StateChange): Promise<Decision> {
  const isStillIn = UserService.holdSession();
  const me = await ownerOf();
  if (!isStillIn()) return false;
  if (!me) return toSignIn(change);
  // A custom role can be bound to certain IP addresses. Then nothing may be requested before the address was checked.
  if (!CustomRolesService.mayHaveCustomRole(me))
    prefetchSystem(change.nextParams, change.next.startsWith('app.control_system_edit'));
  const elsewhere = await admit(me, 'unable to set user properties');
  if (elsewhere === undefined) await openLastDealer(change);
  return elsewhere;
}

/** Leads a user whose session goes on to their first page. Who has none on the site gets to the sign-in page. */
export async function goOn(): Promise<Decision> {
  const me = await ownerOf();
  if (!me) return undefined;
  try {
    const [{ to, toParams }] = await Promise.all([findHome(me), states.complete()]);
    return { to, params: toParams };
  } catch (failure) {
    if (!isRefusal(failure)) throw failure;
    return undefined;
  }
}

/** Whether the new user may replace the signed-in one. Asks, if it is somebody else. */
async function givesWay({ id, email }: SignedInUser): Promise<boolean> {
  const mine = UserService.isAuthenticated() ? (UserService.user ?? (await ownerOf())) : undefined;
  if (!mine || sameId(mine.id, id)) return true;
  const text = `You are signed in as ${mine.email}. This link signs you in as ${email}.`;
  return Popups.confirm('Sign In as Another User?', text, 'Sign In', { cancel: 'Stay' });
}

/**
 * Takes over the session that an address contains, which comes from the phone app or from a link. If the cloud knows
 * the session, it replaces that of this tab, and is removed from the address before anything else happens. Asks before
 * it replaces another user. If the session has ended, the sign-in page opens, and leads on to the same page.
 */
export async function takeOverSession(change: StateChange): Promise<Decision> {
  const { next, nextParams, current, extra } = change;
  const { email: _, auth_token, ...rest } = extra;
  const me = await ownerOf(auth_token);
  if (!me) {
    returnAfterSignIn(change);
    return { to: 'page.login' };
  }
  if (!(await givesWay(me))) return { to: next, params: nextParams, extra: rest };
  UserService.logout();
  UserService.login(me.email, auth_token);
  if (UserService.isDealerTechnician(me) && !isHandedOver(next)) return signOut('page.404');
  const elsewhere = await admit(me, 'unable to get list of dealers');
  if (elsewhere !== undefined) return elsewhere;

  if (UserService.isSupervisorAccessible())
    return { to: 'app.dealer.search', params: { dealer_id: me.accessible_id, criteria: 'Dealers', parameter: '' } };
  if (!current && next === 'app.dealer.customer_list') {
    const to = UserService.isParentDealerLogin() ? 'app.dealer.dealers' : 'app.dealer.dashboard';
    return { to, params: { dealer_id: nextParams.dealer_id } };
  }
  if (rest.headless !== undefined && isHandedOver(next)) noteFromPhone();
  return { to: next, params: nextParams, extra: rest };
}

/**
 * Opens the page with an alarm's cameras. Without a link or an own session, the tab joins the video verifier's session.
 * If there is none, the sign-in page opens, and leads back here.
 */
export async function enterVideo(change: StateChange): Promise<Decision> {
  if (switchToLinkToken(change.extra.vv) || UserService.isAuthenticated() || (await joinSession())) return undefined;
  returnAfterSignIn(change);
  return { to: 'page.login' };
}

/**
 * Opens the cameras by a central station's link. The link contains no user's session but a token of the dealer, which
 * is used on this page only.
 */
export async function openVideo({ next, nextParams, extra }: StateChange): Promise<Decision> {
  const { email: _, auth_token, ...rest } = extra;
  if (UserService.isAuthenticated() && !(await ownerOf(auth_token))) return { to: 'page.login' };
  keepLinkToken(rest.vv, auth_token);
  return { to: next, params: nextParams, extra: rest };
}
