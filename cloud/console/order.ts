/*
 * Puts an order into the world as if a buyer had placed it, through a console switch. order()
 * checks dealer, state, parts and contract in turn, and refuses with the name of the wrong field
 * before anything is stored. What passes becomes an order through toOrder, then either waits for
 * approval or ships, and the dealer is mailed a summary.
 */
import type { OrderAddress, StoreOrder } from '@/common/api/store-orders';
import { showDollars } from '@/common/lib/money';
import { refuse } from '../core/errors';
import { sendMail } from '../core/outbox';
import { makeSwitch, switches } from '../core/switches';
import type { World } from '../core/world';
import { dealers } from '../world/dealers/dealers';
import { contracts, itemsOf } from '../world/store/catalogue';
import { buyerIn, sales } from '../world/store/orders';
import { channelOf, toOrder } from '../world/store/purchase';
import { settingsOf } from '../world/store/settings';
import { shipSoon } from '../world/store/shipping';

interface Wanted {
  readonly dealer: number;
  readonly application: StoreOrder['application'];
  readonly parts: string;
  readonly contract?: number;
  readonly state: string;
}

/** Places an order in a dealer's store, or with its sales staff. */
function order(world: World, { dealer: dealer_id, application, parts, contract: term, state }: Wanted): void {
  const channel = channelOf(application);
  const dealer = world.of(dealers).get(dealer_id);
  // An unknown dealer is refused here too, as its flag reads undefined.
  if (!dealer?.[channel === 'costore' ? 'company_store' : 'sales_app_allowed'])
    throw refuse(422, { dealer: ['does not sell there'] });
  const settings = settingsOf(world, dealer_id);
  if (channel === 'costore' && !settings.sales_states.includes(state))
    throw refuse(422, { state: ['is none where the store sells'] });

  const offered = itemsOf(world, channel, dealer_id).filter(({ available }) => available);
  // Splits at spaces, commas, double quotes and square brackets, so a plain list and a JSON array
  // of parts both work. A part named twice is ordered twice.
  const items = (parts.match(/[^\s,"[\]]+/g) ?? []).map((part) => {
    const item = offered.find(({ part_number }) => part_number === part);
    if (!item) throw refuse(422, { parts: [`do not include ${part}`] });
    return item;
  });
  if (!items.length) throw refuse(422, { parts: ['are missing'] });
  const contract = world
    .of(contracts)
    [channel].find((one) => one.dealer_id === dealer_id && one.available && one.length_of_service === term);
  // Without a term no contract matches, and the order is placed without one.
  if (term !== undefined && !contract) throw refuse(422, { contract: ['is not offered'] });

  const { orders } = world.of(sales);
  // orders.size is read before the add, so it is the number of earlier orders.
  const address: OrderAddress = buyerIn(state, orders.size);
  const bought = orders.add(
    toOrder(world, { dealer_id, application, items, contract, address, at: world.clock.now() }),
  );
  // Goes by application, not by channel: whatever isn't diy follows the sales app's setting.
  const waits =
    application === 'diy' ? settings.require_company_store_order_approval : settings.require_sales_app_order_approval;
  // A waiting order is handed to shipSoon later, by the approve route in orders.ts.
  if (waits) bought.status = 'unapproved';
  else shipSoon(world, bought);

  const lines = items.map(({ part_number, price }) => `${part_number}: ${showDollars(price)}`);
  const { total, sales_tax } = bought;
  const to = channel === 'costore' ? settings.email : settings.sales_app_email;
  if (to)
    sendMail(world, {
      to,
      subject: `Order ${bought.id}${waits ? ' waits for your approval' : ''}`,
      text: [...lines, `Sales tax: ${showDollars(sales_tax)}`, `Total: ${showDollars(total)}`].join('\n'),
    });
}

// With no fields sent, this orders one ZN40-KIT from the store of dealer 741 for OR, without a
// contract.
switches.order = makeSwitch(
  'Orders these parts from a dealer, with a contract of so many months.',
  {
    dealer: 'number',
    application: ['diy', 'sales_app', 'pellora'],
    parts: 'text',
    contract: 'number',
    state: 'text',
  },
  (world, { dealer = 741, application = 'diy', parts = 'ZN40-KIT', contract, state = 'OR' }) =>
    order(world, { dealer, application, parts, contract, state }),
);
