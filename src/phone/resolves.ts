import { idText } from '@/common/api/odata';
import { Customer } from '@/common/customers/customer';
import { DealerService } from '@/common/customers/dealer-service';
import { screenLeft, stateChange } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { leaveSystem } from '@/common/systems/current-system';
import { alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';

/** What a screen stands on is loaded behind one word for all, which goes when the user does. */
export const loading =
  <Params>(load: (params: Params) => Promise<unknown>) =>
  (params: Params): Promise<unknown> => {
    const work = load(params);
    Popups.busy(Promise.race([work, screenLeft()]), 'Loading...').catch(() => {}); // the change fails with the work
    return work;
  };

const contexts: { dealer?: Promise<unknown>; customer?: Promise<unknown> } = {};
/** Keeps what was begun last, for those who build on it. */
const kept =
  <Params>(name: keyof typeof contexts, load: (params: Params) => Promise<unknown>) =>
  (params: Params) =>
    (contexts[name] = load(params));
/** Settles when dealer and customer of the address are known. */
export const contextLoaded = (): Promise<unknown> => Promise.all([contexts.dealer, contexts.customer]);

/** Without its dealer a screen opens all the same: it says itself what it lacks. */
export const loadDealer = kept(
  'dealer',
  loading(async ({ dealer_id }: { dealer_id: string }) => {
    try {
      await UserService.setDealerInfo(new DealerService({ dealer_id: idText(dealer_id) }));
    } catch (json) {
      alerts.push({ type: 'error', text: 'The dealer could not be loaded.', json });
    }
  }),
);

/** The context follows when the customer is there, unless the user has gone elsewhere meanwhile. */
export const loadCustomer = kept(
  'customer',
  loading(async ({ customer_id }: { customer_id: string }) => {
    const change = stateChange;
    const customer = new Customer({ id: Number(idText(customer_id)) });
    await customer.get(customer_id);
    if (stateChange !== change) return;
    leaveSystem();
    UserService.setCustomerInfo(customer);
    UserService.customer_id = customer.id;
  }),
);
