import { tabStore } from '@/common/device/tab-store';
import { states } from '@/common/router/current';
import type { Decision, StateChange } from '@/common/router/router';
import { isForUser } from '@/common/session/allowed';
import { UserService } from '@/common/session/user-service';
import { endSession } from '@/common/session/way-back';

/** The guard's answer to who may not stay signed in. */
export function signOut(to: string): Decision {
  UserService.logout();
  return { to };
}

/** The guard's answer to whom the cloud knows no more. */
export function toSignIn(change: StateChange): Decision {
  endSession(change);
  return { to: 'page.login' };
}

/** What the phone hands over to. */
export const isHandedOver = (state: string): boolean => states.rowOf(state)?.handedOver !== undefined;

/** Without its id a record can't be opened. Its form would take it for a new one. */
export function lacksId({ next, nextParams }: StateChange): boolean {
  const { params: optional = {} } = states.rowOf(next) ?? {};
  const isLost = ([name, value]: [string, unknown]) =>
    value === '' && /(^|_)(id|number)$/.test(name) && !(name in optional);
  return Object.entries(nextParams).some(isLost);
}

export const roleAllows = (state: string): boolean => !UserService.isBoundToPhone() || isHandedOver(state);
/** The rest of it, for the panel in context. */
export const roleAllowsPanel = (state: string, me = UserService): boolean =>
  !UserService.isBoundToPhone() || states.rowOf(state)?.handedOver?.(me) === true;

/** For menus and links: the guard would let the user in now. */
export const mayOpen = (state: string): boolean => isForUser(state) && roleAllowsPanel(state);

const FROM_PHONE = 'fromPhone';
/** Who comes from the phone works on that panel wherever the phone is. The rest of the site stays bound to the list. */
export const noteFromPhone = (): void => tabStore.set(FROM_PHONE, 'true');

/** The dealer's list of addresses allows it, if it binds this user. */
export async function isPlaceAllowed(state: string): Promise<boolean> {
  const { dealer_id } = UserService;
  if (!UserService.enabledIpWhitelist() || !UserService.enforceIpWhitelist()) return true;
  if (tabStore.get(FROM_PHONE) && state.startsWith('app.panel_programming.')) return true;
  const { isAddressAllowed } = await import('@/common/session/ip-whitelist-service');
  return isAddressAllowed(dealer_id!);
}
