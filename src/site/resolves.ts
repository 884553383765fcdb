import { hasStatus, HttpFailure } from '@/common/api/http';
import { type DealerKeys, DealerService } from '@/common/customers/dealer-service';
import { tabStore } from '@/common/device/tab-store';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { stateChange, states } from '@/common/router/current';
import { menusFilled, UserService } from '@/common/session/user-service';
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
 * Waits for what a screen stands on, then puts it into context, unless the user has gone elsewhere meanwhile. What does
 * not exist for them ends on the not-found page, a session that is over on the sign-in page.
 */
export async function enter(load: Promise<unknown>, use: () => void): Promise<void> {
  const change = stateChange;
  const isLeft = () => stateChange !== change;
  try {
    await load;
    if (!isLeft()) use();
  } catch (failure) {
    if (isLeft()) return;
    if (!isRefusal(failure)) throw failure;
    log.error('What the page stands on could not be loaded', failure);
    const isOver = hasStatus(failure, 401);
    if (isOver) endSession(change);
    await states.go(isOver ? 'page.login' : 'page.404');
  }
}

export const loadDealer = (keys: DealerKeys): Promise<unknown> => UserService.setDealerInfo(new DealerService(keys));

/** "new" stands for a dealer only where one is made. */
async function loadDealerOf(dealer_id: string): Promise<void> {
  const isNew = dealer_id === 'new' && stateChange?.next === 'app.dealer.settings-new';
  if (!isNew && !/^\d+$/.test(dealer_id)) throw new HttpFailure(404);
  await loadDealer({ dealer_id });
}

let entered: { readonly change: typeof stateChange; readonly id: string; readonly dealer: Promise<void> } | undefined;

/** What stands below loads at the same time. Where it needs the dealer, it asks for this, too: it is done once a change. */
export function dealerInit({ dealer_id }: { dealer_id: string }): Promise<void> {
  if (!entered || entered.change !== stateChange || entered.id !== dealer_id) {
    const dealer = enter(loadDealerOf(dealer_id), () => {
      followDealer();
      UserService.setCustomerInfo();
      leaveSystem();
    });
    entered = { change: stateChange, id: dealer_id, dealer };
  }
  return entered.dealer;
}

/** Nothing of another customer stays on the screen. */
function followCustomer(customer_id: string): void {
  followDealer();
  if (!sameId(UserService.customerInfo?.id, customer_id)) UserService.setCustomerInfo();
  UserService.customer_id = customer_id;
}

export const customerInit = ({ dealer_id, customer_id }: { dealer_id: string; customer_id: string }) =>
  enter(loadDealerOf(dealer_id), () => {
    leaveSystem();
    followCustomer(customer_id);
  });

export const appUserInit = ({ customer_id }: { customer_id: string }) =>
  enter(loadDealer({ customer_id }), () => {
    if (!sameId(UserService.customer_id, customer_id)) leaveSystem();
    followCustomer(customer_id);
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

/** For what hangs on a feature of the dealer in the address: nobody knows that before it has loaded. */
export const featureInit = (rights: readonly FeatureRight[], params: { dealer_id: string }): Promise<void> => {
  const dealer = dealerInit(params);
  return enter(rights.includes('canViewIntegrations') ? dealer.then(menusFilled) : dealer, () => {
    if (!rights.every((right) => UserService[right]())) throw new HttpFailure(404);
  });
};

export type UpdatesRight = 'canViewBulkUpdate' | 'canViewRemoteUpdateDashboard' | 'notParentDealerNotOnSelf';

/** The updates of all systems: none is in context. Who may see them depends on the dealer. */
export const updatesInit = (right: UpdatesRight, params: { dealer_id: string }): Promise<void> =>
  enter(dealerInit(params), () => {
    UserService.customer_id = undefined;
    if (!UserService[right]()) throw new HttpFailure(404);
  });
