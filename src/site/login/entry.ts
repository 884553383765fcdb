import { hasStatus, isRefusal } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { DealerService } from '@/common/customers/dealer-service';
import { sameId } from '@/common/lib/model';
import type { Decision, StateChange } from '@/common/router/router';
import { LoginService } from '@/common/sign-in/login-service';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { type SignedInUser, UserService } from '@/common/session/user-service';
import { comeBackTo } from '@/common/session/way-back';
import { askAhead } from '@/common/systems/ask-ahead';
import { alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';
import { followDealer, lastDealer } from '../resolves';
import { noteLink, speakForLink } from '../video/verification/dealer-token';
import { isHandedOver, noteFromPhone, signOut, toSignIn } from './limits';
import { joinSession } from './shared-session';

/** Whose session it is; nobody's, if the cloud knows it no more. */
async function ownerOf(auth_token?: string): Promise<SignedInUser | undefined> {
  try {
    return await LoginService.getMyInformation(auth_token);
  } catch (failure) {
    if (!isRefusal(failure)) throw failure;
    return undefined;
  }
}

/** Makes them the user of the session, with their role and dealer. Where they can't be, it says where to go. */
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

/** An address that names no dealer means the one that this tab worked for. */
export async function openLastDealer({ nextParams }: StateChange): Promise<void> {
  if (nextParams.dealer_id || nextParams.customer_id) return;
  const own = UserService.user?.accessible_id;
  const open = (dealer_id: Id | undefined) => UserService.setDealerInfo(new DealerService({ dealer_id }));
  await open(lastDealer() ?? own).catch(() => open(own));
  followDealer();
}

/** The page was loaded anew, or somebody has just signed in: there is a session, and nothing is known of its user. */
export async function comeBack(change: StateChange): Promise<Decision> {
  const isStillIn = UserService.holdSession();
  const me = await ownerOf();
  if (!isStillIn()) return false;
  if (!me) return toSignIn(change);
  // A role of the dealer's own may bind them to some addresses: from elsewhere nothing is asked for them.
  if (!CustomRolesService.mayHaveCustomRole(me))
    askAhead(change.nextParams, change.next.startsWith('app.control_system_edit'));
  const elsewhere = await admit(me, 'unable to set user properties');
  if (elsewhere === undefined) await openLastDealer(change);
  return elsewhere;
}

/** Who is signed in decides whether somebody else may take their place. */
async function givesWay({ id, email }: SignedInUser): Promise<boolean> {
  const mine = UserService.isAuthenticated() ? (UserService.user ?? (await ownerOf())) : undefined;
  if (!mine || sameId(mine.id, id)) return true;
  const text = `You are signed in as ${mine.email}. This link signs you in as ${email}.`;
  return Popups.confirm('Sign In as Another User?', text, 'Sign In', { cancel: 'Stay' });
}

/**
 * The address brings a session, from the phone or from a link. It takes the place of the tab's own once the cloud knows
 * it, and leaves the address before anything else happens. The phone hands over to its own user: nobody is asked.
 */
export async function takeOver({ next, nextParams, current, extra }: StateChange): Promise<Decision> {
  const { email: _, auth_token, ...rest } = extra;
  const isFromPhone = rest.headless !== undefined && isHandedOver(next);
  const me = await ownerOf(auth_token);
  if (!me) return { to: 'page.login' };
  if (!isFromPhone && !(await givesWay(me))) return { to: next, params: nextParams, extra: rest };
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
  if (isFromPhone) noteFromPhone();
  return { to: next, params: nextParams, extra: rest };
}

/**
 * Without a link and a session of its own a tab joins the verifier's. If there is none, who signs in comes to these
 * cameras.
 */
export async function enterVideo(change: StateChange): Promise<Decision> {
  if (speakForLink(change.extra.vv) || UserService.isAuthenticated() || (await joinSession())) return undefined;
  comeBackTo(change);
  return { to: 'page.login' };
}

/** A central station's link holds no user's session, but its dealer's: it speaks on this page alone. */
export async function openVideo({ next, nextParams, extra }: StateChange): Promise<Decision> {
  const { email: _, auth_token, ...rest } = extra;
  if (UserService.isAuthenticated() && !(await ownerOf(auth_token))) return { to: 'page.login' };
  noteLink(rest.vv, auth_token);
  return { to: next, params: nextParams, extra: rest };
}
