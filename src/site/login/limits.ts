import { tabStore } from '@/common/device/tab-store';
import type { Decision } from '@/common/router/router';
import { UserService } from '@/common/session/user-service';

/** The guard's answer to who may not stay signed in. */
export function signOut(to: string): Decision {
  UserService.logout();
  return { to };
}

type Check = (me: typeof UserService) => boolean;

/**
 * What the phone hands over to, and what it takes. A technician with a role of the dealer's own opens nothing else here.
 * Most of it depends on the panel, so it can be asked only once that is loaded.
 */
const PROGRAMMING: Readonly<Record<string, Check>> = {
  'app.panel_programming.programming_print': (me) => me.canProgramFullPanel(),
  'app.panel_programming.programming_com': (me) => me.canFastProgramPanel(),
  // Its fields are not locked.
  'app.panel_programming.programming_full': (me) => me.canProgramFullPanel() && me.canEditProgramming(),
};
export const isHandedOver = (state: string): boolean => state in PROGRAMMING;

/** The maker's own screens. What a dealer's people may see the cloud decides, as many roads lead there. */
const STAFF_ONLY: Readonly<Record<string, Check>> = {
  'app.accounting-reports': (me) => me.canViewAccountingReports(),
  'app.competitorupgrade': (me) => me.isSupervisorAccessible(),
  'app.dealer.kvr-health-report': (me) => me.canViewVelsorStats(),
};
export const isForUser = (state: string): boolean => STAFF_ONLY[state]?.(UserService) ?? true;

const isLimited = () => UserService.isDealerTechnician() && UserService.userHasCustomRole();

export const roleAllows = (state: string): boolean => !isLimited() || isHandedOver(state);
/** The rest of it, for the panel in context. */
export const roleAllowsPanel = (state: string): boolean => !isLimited() || PROGRAMMING[state]?.(UserService) === true;

const FROM_PHONE = 'fromPhone';
/** Who comes from the phone works on that panel wherever the phone is. The rest of the site stays bound to the list. */
export const noteFromPhone = (): void => tabStore.set(FROM_PHONE, 'true');

/** As last known: the dealer's record may just be loading anew. */
let hasList = false;

/** The dealer's list of addresses allows it, if it binds this user. */
export async function isPlaceAllowed(state: string): Promise<boolean> {
  if (UserService.dealerInfo?.id) hasList = UserService.enabledIpWhitelist();
  if (!hasList || !UserService.enforceIpWhitelist()) return true;
  if (tabStore.get(FROM_PHONE) && state.startsWith('app.panel_programming.')) return true;
  const { isAddressAllowed } = await import('@/common/session/ip-whitelist-service');
  return isAddressAllowed(UserService.dealer_id ?? UserService.user!.accessible_id);
}
