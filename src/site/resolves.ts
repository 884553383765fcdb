import { hasStatus, HttpFailure, isRefusal } from '@/common/api/http';
import { beginCustomer } from '@/common/customers/context-customer';
import type { Customer } from '@/common/customers/customer';
import { DealerService } from '@/common/customers/dealer-service';
import { tabStore } from '@/common/device/tab-store';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { onceAChange, stateChange, states } from '@/common/router/current';
import { reopening } from '@/common/session/reopening';
import { UserService } from '@/common/session/user-service';
import { endSession } from '@/common/session/return-place';
import type { Owner } from '@/common/systems/control-systems-service';
import { leaveSystem } from '@/common/systems/current-system';
import { readOwner } from '@/common/systems/entering';
import { named } from '@/common/ui/failures';
import { toRaw } from 'vue';

const DEALER = 'dealer_id';
/** The dealer for whom this tab was used last, for addresses that contain none. */
export const lastDealer = (): string | undefined => tabStore.get(DEALER);

const filled = new WeakSet<object>();
/** Reads what menus show of a dealer. No page waits for it. */
function fillMenus(dealer: DealerService): void {
  if (filled.has(toRaw(dealer))) return;
  filled.add(toRaw(dealer));
  for (const part of [dealer.getCustomerCount(), dealer.getReferralsCount()]) part.catch(log.debug);
  // Pages that depend on the integrations have read them already.
  if (!dealer.integrations) void dealer.getDealerIntegrations(dealer.id!);
}

/**
 * To be called after the current dealer has changed. The tab remembers that dealer, and the maker's staff then work as
 * this dealer.
 */
export function followDealer(): void {
  const { user, dealerInfo, selectedDealer } = UserService;
  if (!user || !dealerInfo) return;
  // A dealer that is still being created can't be worked for. Until then the user's own one counts.
  const id = dealerInfo.id || user.accessible_id;
  if (dealerInfo.id) fillMenus(dealerInfo);
  tabStore.set(DEALER, String(id));
  if (!UserService.isSupervisorAccessible()) return;
  const isChosen = !sameId(id, user.accessible_id) || selectedDealer === dealerInfo.name;
  UserService.selectedDealer = isChosen ? dealerInfo.name : undefined;
  UserService.setDisplayDealerOptions();
}

/**
 * Waits for the data of a screen. Returns a function that makes it the current data when the screen opens. If the cloud
 * refuses the data, opens "page not found", or after the end of the session the sign-in page.
 */
export async function enter<T>(load: Promise<T>, use: (loaded: T) => void): Promise<(() => void) | undefined> {
  const change = stateChange;
  try {
    const loaded = await load;
    return () => use(loaded);
  } catch (failure) {
    if (stateChange !== change) return undefined;
    if (!isRefusal(failure)) return named('The page could not be loaded', Promise.reject(failure));
    const isOver = hasStatus(failure, 401);
    if (isOver) endSession(change);
    else if (reopening.isOn) throw 'USER_CANCELLED'; // `reopen` leads home, and says why
    else log.error('What the page stands on could not be loaded', failure);
    await states.go(isOver ? 'page.login' : 'page.404');
    return undefined;
  }
}

interface DealerParams {
  dealer_id: string;
}

/** What belongs to the dealer is read at the same time. If that needs the dealer, it calls this function as well. */
const dealerOf = onceAChange(
  ({ dealer_id }) => dealer_id,
  async ({ dealer_id }: DealerParams) => {
    // "new" is only valid on the page that creates a dealer.
    const isNew = dealer_id === 'new' && stateChange?.next === 'app.dealer.settings-new';
    if (!isNew && !/^\d+$/.test(dealer_id)) throw new HttpFailure(404);
    return UserService.readDealer(new DealerService({ dealer_id }));
  },
);

export function putOwner(dealer: DealerService, customer?: Customer): void {
  UserService.enterDealer(dealer);
  UserService.setCustomerInfo(customer);
  followDealer();
}

/** For pages about a dealer, where no customer or system is current. */
export const dealerInit = (params: DealerParams) =>
  enter(dealerOf(params), (dealer) => {
    putOwner(dealer);
    leaveSystem();
  });

/** The page of a customer opens while the customer's record is still being read. */
export function customerInit({ dealer_id, customer_id }: DealerParams & { customer_id: string }) {
  const customer = customer_id ? beginCustomer(customer_id, dealer_id).customer : undefined;
  return enter(dealerOf({ dealer_id }), (dealer) => {
    putOwner(dealer, customer);
    leaveSystem();
  });
}

/** The customer with their dealer, for addresses that contain only the customer. */
export const ownerOf = onceAChange((customer_id) => customer_id, readOwner);

export const appUserInit = ({ customer_id }: { customer_id: string }) =>
  enter(ownerOf(customer_id), ({ dealer, customer }: Owner) => {
    if (!sameId(UserService.customer_id, customer_id)) leaveSystem();
    putOwner(dealer, customer);
  });

export type FeatureRight =
  | 'canViewTechLocator'
  | 'canViewIntegrations'
  | 'canViewDealerInvoices'
  | 'canViewOrderDetails'
  | 'enabledCompanyStore'
  | 'enabledOnDemand'
  | 'enabledSalesApp'
  | 'notParentDealerNotOnSelf';

export type UpdatesRight = 'canViewBulkUpdate' | 'canViewRemoteUpdateDashboard' | 'notParentDealerNotOnSelf';

/** For pages that depend on a feature of the dealer in the address, which is only known after the dealer was read. */
export const featureInit = (rights: readonly (FeatureRight | UpdatesRight)[], params: DealerParams) => {
  async function check(): Promise<void> {
    const dealerInfo = await dealerOf(params);
    if (rights.includes('canViewIntegrations') && !dealerInfo.integrations)
      await dealerInfo.getDealerIntegrations(dealerInfo.id!);
    if (!rights.every((right) => UserService.at({ dealerInfo })[right]())) throw new HttpFailure(404);
  }
  return enter(check(), () => {});
};
