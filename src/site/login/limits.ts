import { tabStore } from '@/common/device/tab-store';
import { states } from '@/common/router/current';
import type { Decision, StateChange } from '@/common/router/router';
import { isForUser } from '@/common/session/allowed';
import { UserService } from '@/common/session/user-service';
import { endSession } from '@/common/session/return-place';

/** Signs out a user who may not stay, and tells the guard where to go. */
export function signOut(to: string): Decision {
  UserService.logout();
  return { to };
}

/** Ends a session that the cloud doesn't know any more, and leads to the sign-in page. */
export function toSignIn(change: StateChange): Decision {
  endSession(change);
  return { to: 'page.login' };
}

/** Whether the phone app can open this state of the site. */
export const isHandedOver = (state: string): boolean => states.rowOf(state)?.handedOver !== undefined;

/** Whether the id of a record is missing in the address. The record's form would then create a new one. */
export function lacksId({ next, nextParams }: StateChange): boolean {
  const { params: optional = {} } = states.rowOf(next) ?? {};
  const isLost = ([name, value]: [string, unknown]) =>
    value === '' && /(^|_)(id|number)$/.test(name) && !(name in optional);
  return Object.entries(nextParams).some(isLost);
}

export const roleAllows = (state: string): boolean => !UserService.isBoundToPhone() || isHandedOver(state);
/** Like `roleAllows`, but also checks the role's rights for the current panel. */
export const roleAllowsPanel = (state: string, me = UserService): boolean =>
  !UserService.isBoundToPhone() || states.rowOf(state)?.handedOver?.(me) === true;

/** Whether menus and links may lead to a state: the guard would accept it now. */
export const mayOpen = (state: string): boolean => isForUser(state) && roleAllowsPanel(state);

const FROM_PHONE = 'fromPhone';
/** The id of the user who came from the phone app. They may sign in again where their session has ended. */
let phoneUser = tabStore.get(FROM_PHONE);
/**
 * Users who come from the phone app may program that panel from anywhere. The rest of the site still checks their IP
 * address.
 */
export function noteFromPhone(): void {
  phoneUser = String(UserService.user?.id);
  tabStore.set(FROM_PHONE, phoneUser);
}
function isFromPhone(): boolean {
  if (phoneUser !== String(UserService.user?.id)) return false;
  tabStore.set(FROM_PHONE, phoneUser); // the end of a session has deleted it
  return true;
}

/** Whether the user may work from this IP address. Only some users are bound to the dealer's list. */
export async function isPlaceAllowed(state: string): Promise<boolean> {
  const { dealer_id } = UserService;
  if (!UserService.enabledIpWhitelist() || !UserService.enforceIpWhitelist()) return true;
  if (state.startsWith('app.panel_programming.') && isFromPhone()) return true;
  const { isAddressAllowed } = await import('@/common/session/ip-whitelist-service');
  return isAddressAllowed(dealer_id!);
}
