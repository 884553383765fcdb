/*
 * Generates the order history of the dealers' stores, the same pattern of channels, states and
 * outcomes each time. Orders made by rule and a few fixed ones go through toOrder, so their prices
 * and taxes are worked out like those of any other purchase. The resulting sales hold two
 * collections that must agree: the orders, and a list that links shipped orders to systems.
 * Growing a dealer's history appends to both.
 */
import { HOUR, DAY } from '@/common/lib/time-spans';
import type { Channel } from '@/common/api/store';
import type { OrderAddress } from '@/common/api/store-orders';
import { Table, type World } from '../../core/world';
import { customers } from '../people/customers';
import { nameOf } from '../people/names';
import { COUNTRY } from '../places/country';
import { systems } from '../systems/systems';
import { contracts, itemsOf } from './catalogue';
import { type Application, channelOf, type StoredOrder, markShipped, toOrder } from './purchase';

/** A generated buyer in that state. */
export function buyerIn(state: string, index: number): OrderAddress {
  const [first_name, last_name] = nameOf(index);
  // The first town listed for the state is used. For a state without a town, the city and code of
  // Salem are filled in while the state stays as given.
  const { city, code } = COUNTRY.find((town) => town.state === state) ?? { city: 'Salem', code: '97301' };
  return {
    business_name: null,
    first_name,
    last_name,
    phone: `503555${String(1000 + (index % 9000))}`,
    address1: `${101 + index} Alder Street`,
    address2: null,
    city,
    state,
    postal_code: code,
  };
}

/** A customer as the buyer of their own system. */
function buyerOf(world: World, systemId: number): OrderAddress {
  const customer = world.of(customers).get(world.of(systems).get(systemId)?.customer_id);
  // The first word is the first name and the rest the last name: "Mary Ann Smith" becomes "Mary"
  // and "Ann Smith". An unknown customer gives two empty names.
  const [first_name = '', ...rest] = (customer?.name ?? '').split(' ');
  // The generated buyer supplies the fields that aren't replaced below: business_name, address2
  // and state.
  return {
    ...buyerIn('OR', 0),
    first_name,
    last_name: rest.join(' '),
    phone: customer?.phone1 ?? null,
    address1: customer?.address1 ?? '',
    city: customer?.city ?? '',
    postal_code: customer?.postal_code ?? '',
  };
}

/** The system that was shipped for an order. */
export interface Shipped {
  readonly order: number;
  /**
   * The instant of shipping in milliseconds, equal to the order's updated_at when it was marked as
   * shipped.
   */
  readonly at: number;
  readonly system: number;
}

const CHANNELS = ['diy', 'sales_app', 'pellora'] as const;
/**
 * An order picks its state by place % 4, so the fourth pick finds nothing here and falls back to
 * Oregon, which gets two orders in four.
 */
const STATES = ['OR', 'WA', 'CA'];
/** The first system to which a generated order was shipped, and how many such systems there are. */
const [FIRST_SYSTEM, SYSTEMS] = [6301, 740];

/**
 * Gives undefined for a dealer without contracts; toOrder then stores null and grants no discount.
 */
const firstContract = (world: World, channel: Channel, dealer: number) =>
  world.of(contracts)[channel].find(({ dealer_id }) => dealer_id === dealer);

/**
 * Generated orders, one every so many days back in time. In each channel every fifth is declined, and every third is
 * shipped.
 */
function* byRule(world: World, dealer_id: number, first: number, count: number, days: number) {
  // Counts shipped orders, not all orders, so systems are used without gaps: 6301, then 6302, and
  // after 740 of them 6301 again.
  let sent = 0;
  for (let place = 0; place < count; place++) {
    const application = CHANNELS[place % 3];
    const channel = channelOf(application);
    // Empty for a dealer who doesn't sell in this channel; the order is then made without items.
    const offered = itemsOf(world, channel, dealer_id).filter(({ available }) => available);
    // Places 4, 9, 14 and so on. As 5 and 3 share no factor, the declined orders move through all
    // three channels.
    const isDeclined = place % 5 === 4;
    // Comparing the place within a group of three with the group's number moves the choice on by
    // one channel per group. A plain place % 3 === 0 would pick "diy" orders alone. Places 0, 4,
    // 8, 9, 13 and 17 match, and of these 4 and 9 are declined.
    const isShipped = !isDeclined && place % 3 === Math.floor(place / 3) % 3;
    const system = FIRST_SYSTEM + (sent % SYSTEMS);
    const at = world.start - (place + 1) * days * DAY;
    // Places run back in time, so within one run a higher id means an older order. ship_to_dealer
    // stands after the spread because toOrder sets it to false.
    const order: StoredOrder = {
      id: first + place,
      ...toOrder(world, {
        dealer_id,
        application,
        items: offered.slice(0, (place % 4) + 1),
        contract: firstContract(world, channel, dealer_id),
        hasInstallation: application === 'diy' && place % 4 === 0,
        address: isShipped ? buyerOf(world, system) : buyerIn(STATES[place % 4] ?? 'OR', place),
        at,
      }),
      ship_to_dealer: place % 7 === 0,
    };
    if (isDeclined) order.status = 'declined';
    if (!isShipped) {
      yield { order };
      continue;
    }
    sent++;
    // The same instant goes into the order and the shipped record, which keeps the two in step.
    markShipped(order, at + DAY);
    order.system_online_at = new Date(at + 4 * DAY).toISOString();
    yield { order, shipped: { order: order.id, at: at + DAY, system } };
  }
}

/** The four orders that tests and people know by their ids. */
function* known(world: World): Generator<StoredOrder> {
  const buy = (id: number, application: Application, hoursAgo: number, address: OrderAddress): StoredOrder => ({
    id,
    ...toOrder(world, {
      dealer_id: 741,
      application,
      items: itemsOf(world, channelOf(application), 741).slice(0, 1),
      contract: firstContract(world, channelOf(application), 741),
      address,
      at: world.start - hoursAgo * HOUR,
    }),
  });
  const grace = { ...buyerIn('OR', 3), first_name: 'Grace', last_name: "O'Malley", address1: '77 Court Street NE' };
  yield { ...buy(106_001, 'diy', 2, { ...grace, city: 'Salem', postal_code: '97301' }), status: 'unapproved' };
  // The buyer is the customer of system 5024, the system that the sales list names for this order.
  const dana = buy(106_002, 'diy', 30, buyerOf(world, 5024));
  // Must run before the copy below, as it changes the order in place. The three hours must match
  // the entry for 106_002 in the shipped list.
  markShipped(dana, world.start - 3 * HOUR);
  yield { ...dana, system_online_at: new Date(world.start).toISOString() };
  yield buy(106_003, 'sales_app', 50, { ...buyerIn('OR', 5), business_name: 'Evans Bakery' });
  yield buy(106_004, 'pellora', 70, buyerIn('WA', 6));
}

interface Sales {
  readonly orders: Table<StoredOrder>;
  readonly shipped: Shipped[];
}

export function sales(world: World): Sales {
  // Sixty orders, six days apart, reach back 360 days. They are put in an array because a
  // generator can be run through once, but both collections need them.
  const past = [...byRule(world, 741, 106_101, 60, 6)];
  // Pages must show this name as a text, not as markup.
  Object.assign(past[0].order.billing_address, { first_name: '', last_name: '<img src=x onerror=alert(1)>' });
  // An order that wasn't shipped adds an empty list to flatMap and so leaves no entry.
  return {
    orders: new Table<StoredOrder>(106_001, [...known(world), ...past.map(({ order }) => order)]),
    shipped: [
      { order: 106_002, at: world.start - 3 * HOUR, system: 5024 },
      ...past.flatMap(({ shipped }) => shipped ?? []),
    ],
  };
}

/** Adds so many orders of the last year to a dealer. */
export function growOrders(world: World, dealerId: number, count: number): void {
  const { orders, shipped } = world.of(sales);
  // Counting on from the highest id keeps the new orders from replacing existing ones.
  const first = Math.max(...[...orders].map(({ id }) => id)) + 1;
  // The spacing spreads any count over a year: 730 orders are half a day apart.
  for (const made of byRule(world, dealerId, first, count, 365 / count)) {
    orders.put(made.order);
    if (made.shipped) shipped.push(made.shipped);
  }
}
