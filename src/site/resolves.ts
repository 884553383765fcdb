import { hasStatus, HttpFailure } from '@/common/api/http';
import { type DealerKeys, DealerService } from '@/common/customers/dealer-service';
import { tabStore } from '@/common/device/tab-store';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { stateChange, states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { endSession } from '@/common/session/way-back';
import { leaveSystem } from '@/common/systems/current-system';

/** The cloud has decided. Anything else (no answer, a server in trouble) says nothing of the user, and can be tried again. */
export const isRefusal = (failure: unknown): boolean =>
  typeof failure === 'string' || (failure instanceof HttpFailure && failure.status >= 400 && failure.status < 500);

const DEALER = 'dealer_id';
/** The dealer that this tab last worked for, for addresses that name none. */
export const lastDealer = (): string | undefined => tabStore.get(DEALER);

/** What follows from the dealer in context: the tab remembers it, and the maker's staff work as the dealer they look at. */
export function followDealer(): void {
  const { user, dealerInfo, selectedDealer } = UserService;
  if (!dealerInfo?.id) return;
  tabStore.set(DEALER, String(dealerInfo.id));
  if (!UserService.isSupervisorAccessible()) return;
  const isChosen = !sameId(dealerInfo.id, user?.accessible_id) || selectedDealer === dealerInfo.name;
  UserService.selectedDealer = isChosen ? dealerInfo.name : undefined;
  UserService.setDisplayDealerOptions();
}

/**
 * Waits for what a screen stands on, and gives what puts it into context once the screen opens. What does not exist for
 * the user ends on the not-found page, a session that is over on the sign-in page.
 */
export async function enter<T>(load: Promise<T>, use: (loaded: T) => void): Promise<(() => void) | undefined> {
  const change = stateChange;
  try {
    const loaded = await load;
    return () => use(loaded);
  } catch (failure) {
    if (stateChange !== change) return undefined;
    if (!isRefusal(failure)) throw failure;
    log.error('What the page stands on could not be loaded', failure);
    const isOver = hasStatus(failure, 401);
    if (isOver) endSession(change);
    await states.go(isOver ? 'page.login' : 'page.404');
    return undefined;
  }
}

export const loadDealer = (keys: DealerKeys): Promise<unknown> => UserService.setDealerInfo(new DealerService(keys));

const readDealer = (keys: DealerKeys) => UserService.readDealer(new DealerService(keys));

/** "new" stands for a dealer only where one is made. */
async function readDealerOf(dealer_id: string): Promise<DealerService> {
  const isNew = dealer_id === 'new' && stateChange?.next === 'app.dealer.settings-new';
  if (!isNew && !/^\d+$/.test(dealer_id)) throw new HttpFailure(404);
  return readDealer({ dealer_id });
}

let read:
  | { readonly change: typeof stateChange; readonly id: string; readonly dealer: Promise<DealerService> }
  | undefined;
/** What stands below loads at the same time. Where it needs the dealer, it asks for this, too: it is read once a change. */
function dealerOf({ dealer_id: id }: { dealer_id: string }): Promise<DealerService> {
  if (read?.change !== stateChange || read?.id !== id) read = { change: stateChange, id, dealer: readDealerOf(id) };
  return read!.dealer;
}

function useDealer(dealer: DealerService): void {
  UserService.enterDealer(dealer);
  followDealer();
}
/** A page of the dealer: neither customer nor system is in context. */
export const dealerInit = (params: { dealer_id: string }) =>
  enter(dealerOf(params), (dealer) => {
    useDealer(dealer);
    UserService.setCustomerInfo();
    UserService.customer_id = undefined;
    leaveSystem();
  });

/** Nothing of another customer stays on the screen. */
function useCustomer(customer_id: string): void {
  if (!sameId(UserService.customerInfo?.id, customer_id)) UserService.setCustomerInfo();
  UserService.customer_id = customer_id;
}

export const customerInit = ({ dealer_id, customer_id }: { dealer_id: string; customer_id: string }) =>
  enter(readDealerOf(dealer_id), (dealer) => {
    leaveSystem();
    useDealer(dealer);
    useCustomer(customer_id);
  });

export const appUserInit = ({ customer_id }: { customer_id: string }) =>
  enter(readDealer({ customer_id }), (dealer) => {
    if (!sameId(UserService.customer_id, customer_id)) leaveSystem();
    useDealer(dealer);
    useCustomer(customer_id);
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

/** For what hangs on a feature of the dealer in the address: nobody knows that before it has loaded. */
export const featureInit = (rights: readonly (FeatureRight | UpdatesRight)[], params: { dealer_id: string }) => {
  async function check(): Promise<void> {
    const dealer = await dealerOf(params);
    if (rights.includes('canViewIntegrations') && !dealer.integrations) await dealer.getDealerIntegrations(dealer.id!);
    if (!rights.every((right) => UserService.at(dealer)[right]())) throw new HttpFailure(404);
  }
  return enter(check(), () => {});
};
