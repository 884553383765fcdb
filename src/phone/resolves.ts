import { hasStatus } from '@/common/api/http';
import { idText } from '@/common/api/odata';
import { beginCustomer } from '@/common/customers/context-customer';
import { DealerService } from '@/common/customers/dealer-service';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { isChanging, onceAChange, screenLeft, stateChange, states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import type { Owner } from '@/common/systems/control-systems-service';
import { leaveSystem } from '@/common/systems/current-system';
import { named, tell } from '@/common/ui/failures';
import { Popups } from '@/common/ui/popups';

interface Params {
  dealer_id: string;
  customer_id: string;
}

/** Behind the first screen after a reload there is none to stay on. */
const giveUp = (): unknown =>
  stateChange?.current
    ? states.stay()
    : states.go('dealer.home', { dealer_id: String(UserService.user?.accessible_id) });

/**
 * "Back" may lead to what a colleague has deleted. Staying would keep the user from all that lies further back, so the home
 * screen takes its place.
 */
export async function orHome<T>(work: Promise<T>): Promise<T> {
  const change = stateChange;
  try {
    return await work;
  } catch (failure) {
    const isBack = states.isAddressAhead() && states.cameBack();
    if (hasStatus(failure, 404) && stateChange === change && isBack) {
      tell(failure);
      await states.go('dealer.home', { dealer_id: String(UserService.user?.accessible_id) });
    }
    throw failure;
  }
}

/** What a screen stands on is loaded behind one word for all, which goes when the user does. Who closes it stays. */
export function loading<T>(work: Promise<T>): Promise<T> {
  if (!isChanging()) return work; // the user has gone on already
  const wait = Promise.race([work, screenLeft()]);
  Popups.busy(wait, 'Loading...', giveUp).catch(() => {}); // the change fails with the work
  return work;
}

/** Without an answer a screen opens all the same: the id is enough for most, and it says itself what it lacks. */
const dealerOf = onceAChange(
  ({ dealer_id }) => dealer_id,
  async ({ dealer_id }: Pick<Params, 'dealer_id'>) => {
    const change = stateChange;
    const wanted = new DealerService({ dealer_id: idText(dealer_id) });
    try {
      return await named('The dealer could not be loaded', UserService.readDealer(wanted));
    } catch (failure) {
      if (hasStatus(failure, 403, 404)) throw failure;
      if (stateChange === change && isChanging()) tell(failure);
      return wanted;
    }
  },
);

const customerOf = onceAChange(
  ({ customer_id }) => customer_id,
  async ({ dealer_id, customer_id }: Params) => {
    const { customer, reading } = beginCustomer(idText(customer_id), dealer_id);
    await reading;
    return customer;
  },
);

export async function dealerInit(params: Pick<Params, 'dealer_id'>): Promise<() => void> {
  const dealer = await loading(dealerOf(params));
  return () => {
    if (!sameId(UserService.dealer_id, params.dealer_id)) UserService.enterDealer(dealer);
    // With every further screen it is asked for again.
    if (!UserService.dealerInfo?.id) UserService.setDealerInfo(new DealerService(params)).catch(log.debug);
  };
}

/** These show all systems of the customer. */
const WITH_SYSTEMS = ['dealer.customer.customersummary', 'dealer.customer.customersystems'];

export async function customerInit(params: Params): Promise<() => void> {
  if (WITH_SYSTEMS.includes(stateChange!.next) && UserService.canViewSystems())
    DashboardDataService.askForCustomerMapData(params.dealer_id, params.customer_id);
  const customer = await orHome(loading(named('The customer could not be loaded', customerOf(params))));
  return () => {
    UserService.setCustomerInfo(customer);
    leaveSystem();
  };
}

/** Whose system it is that the address names. Who is in context stays from one of their systems to the next. */
export async function ownerOf(params: Params): Promise<Owner> {
  const { customerInfo } = UserService;
  const isThere = sameId(customerInfo?.id, params.customer_id);
  const [dealer, customer] = await Promise.all([dealerOf(params), isThere ? customerInfo! : customerOf(params)]);
  return { dealer, customer };
}
