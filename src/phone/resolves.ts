import { hasStatus } from '@/common/api/http';
import { idText } from '@/common/api/odata';
import { beginCustomer, openCustomer } from '@/common/customers/context-customer';
import { DealerService } from '@/common/customers/dealer-service';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { isChanging, onceAChange, screenLeft, stateChange, states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import type { Owner } from '@/common/systems/control-systems-service';
import { leaveSystem } from '@/common/systems/current-system';
import { named, showFailure } from '@/common/ui/failures';
import { Popups } from '@/common/ui/popups';

interface Params {
  dealer_id: string;
  customer_id: string;
}

/** Stops loading a screen. After a reload there is no earlier screen, so the home screen opens. */
const giveUp = (): unknown =>
  stateChange?.current
    ? states.stay()
    : states.go('dealer.home', { dealer_id: String(UserService.user?.accessible_id) });

/**
 * If "Back" leads to something that a colleague has deleted, opens the home screen. Staying on the current screen would
 * block the way to all earlier ones.
 */
export async function orHome<T>(work: Promise<T>): Promise<T> {
  const change = stateChange;
  try {
    return await work;
  } catch (failure) {
    const isBack = states.isAddressAhead() && states.cameBack();
    if (hasStatus(failure, 404) && stateChange === change && isBack) {
      showFailure(failure);
      await states.go('dealer.home', { dealer_id: String(UserService.user?.accessible_id) });
    }
    throw failure;
  }
}

/** Shows a single "Loading..." for all that the next screen needs. If the user closes it, the current screen stays. */
export function loading<T>(work: Promise<T>): Promise<T> {
  if (!isChanging()) return work; // the user has already gone elsewhere
  const wait = Promise.race([work, screenLeft()]);
  Popups.busy(wait, 'Loading...', giveUp).catch(() => {}); // the failure is reported by the change of screen
  return work;
}

/** Reads the dealer. If there is no answer, the screen opens anyway: most screens only need the dealer's id. */
const dealerOf = onceAChange(
  ({ dealer_id }) => dealer_id,
  async ({ dealer_id }: Pick<Params, 'dealer_id'>) => {
    const change = stateChange;
    const wanted = new DealerService({ dealer_id: idText(dealer_id) });
    try {
      return await named('The dealer could not be loaded', UserService.readDealer(wanted));
    } catch (failure) {
      if (hasStatus(failure, 403, 404)) throw failure;
      if (stateChange === change && isChanging()) showFailure(failure);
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
    // If the dealer could not be read, each further screen tries again.
    if (!UserService.dealerInfo?.id) UserService.setDealerInfo(new DealerService(params)).catch(log.debug);
  };
}

/** The screens that show all systems of the customer. */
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

/**
 * The dealer and the customer to whom the system in the address belongs. If that customer is already open, they are not
 * read again.
 */
export async function ownerOf(params: Params): Promise<Owner> {
  const [dealer, customer] = await Promise.all([
    dealerOf(params),
    openCustomer(params.customer_id) ?? customerOf(params),
  ]);
  return { dealer, customer };
}
