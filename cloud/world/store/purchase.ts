/*
 * Builds an order from a purchase and later marks it as shipped. Prices are turned into whole
 * cents, then discount, tax and installation are worked out from the dealer's settings, and the
 * sums go back to dollars at the end. The order keeps its own lines and contract, so it records
 * the state at the time of purchase. Making the lines also draws missing item pictures into the
 * world's files.
 */
import type { Channel, MonitoringContractRecord, StoreItem } from '@/common/api/store';
import type { OrderAddress, OrderItem, StoreOrder } from '@/common/api/store-orders';
import { toCents, toDollars } from '@/common/lib/money';
import { addressOf, drawing, files } from '../../core/files';
import type { World } from '../../core/world';
import { dealers } from '../dealers/dealers';
import { type Own, withoutDealer } from './catalogue';
import { SALES_TAX, settingsOf } from './settings';

/**
 * Stored orders lack shipment_info, so code that needs it has to add it.
 */
export type StoredOrder = Omit<StoreOrder, 'shipment_info'>;
export type Application = StoreOrder['application'];

/**
 * Two applications share one channel: both "sales_app" and "pellora" sell from the "pellora"
 * catalogue.
 */
export const channelOf = (application: Application): Channel => (application === 'diy' ? 'costore' : 'pellora');

interface Purchase {
  readonly dealer_id: number;
  readonly application: Application;
  readonly items: readonly StoreItem[];
  /**
   * Without a contract there is no discount, and the order's monitoring_contract is null.
   */
  readonly contract?: Own<MonitoringContractRecord>;
  readonly hasInstallation?: boolean;
  readonly address: OrderAddress;
  readonly at: number;
}

const [WIDTH, HEIGHT] = [480, 300];

/** The path of an item's picture. It is drawn when somebody first orders the item. */
function pictureOf(world: World, { part_number, name, tw_name }: StoreItem): string {
  const path = `/Uploads/store_items/${part_number}.svg`;
  // The path depends on the part number alone, so a picture that exists is used again even if the
  // item's name has changed since.
  if (!world.of(files).get(path)) {
    const { type, content } = drawing(tw_name ?? name ?? part_number, part_number.length * 40, WIDTH, HEIGHT);
    // Replaces the first opening tag only, which gives the picture a width and height of its own.
    const sized = String(content).replace('<svg ', `<svg width="${WIDTH}" height="${HEIGHT}" `);
    world.of(files).put(path, { type, content: sized });
  }
  return addressOf(path);
}

/**
 * The singular is made by cutting a final "s": "Keypads" becomes "Keypad".
 */
const toLine = (world: World, item: StoreItem): OrderItem => ({
  generic_item_name: item.category.replace(/s$/, ''),
  name: item.tw_name ?? item.name ?? item.part_number,
  part_number: item.part_number,
  type: item.category === 'Packages' ? 'control_panel' : 'accessory',
  image_url: pictureOf(world, item),
});

/** The discount on the hardware for buyers who sign the contract. */
function discountOf(hardware: number, contract: MonitoringContractRecord | undefined, type: string | null): number {
  // The cap keeps the hardware price from falling below zero when the discount is larger than the
  // purchase.
  if (type === 'dollar') return Math.min(hardware, toCents(contract?.hardware_discount_in_dollars));
  // Both amounts are in cents, and the division by 100 belongs to the percentage: 10 percent of
  // 18900 is 1890. Any type other than "dollar", null included, is handled here.
  return Math.round((hardware * Number(contract?.hardware_discount ?? 0)) / 100);
}

/** Creates an order with the current prices and taxes. */
export function toOrder(world: World, purchase: Purchase): Omit<StoredOrder, 'id'> {
  const { dealer_id, application, items, contract, hasInstallation, address, at } = purchase;
  const { discount_type, sales_tax_states, pro_installation_price } = settingsOf(world, dealer_id);
  // Each price is converted before adding, so no fractions of a dollar pile up: 24.5 and 109 give
  // 2450 + 10900 = 13350.
  const prices = items.reduce((sum, { price }) => sum + toCents(price), 0);
  const hardware = prices - discountOf(prices, contract, discount_type);
  // Tax is charged on the discounted hardware, not on installation. A keypad for $99 without a
  // discount gives 9900 * 0.08 = 792 cents if the dealer taxes the buyer's state.
  const tax = sales_tax_states.includes(address.state) ? Math.round(hardware * SALES_TAX) : 0;
  const installation = hasInstallation ? toCents(pro_installation_price) : 0;
  const date = new Date(at).toISOString();
  // Billing and shipping address are the same object, so changing a field of one changes the
  // other. The total leaves out the contract's monthly price.
  return {
    application,
    status: 'approved',
    created_at: date,
    updated_at: date,
    system_online_at: null,
    system_location_type: 'residential',
    total: toDollars(hardware + tax + installation),
    sales_tax: toDollars(tax),
    pro_installation_price: toDollars(installation),
    tracking_code: null,
    tracking_url: null,
    ship_to_dealer: false,
    cms_order_number: null,
    dealer: { id: dealer_id, name: world.of(dealers).get(dealer_id)?.name ?? '' },
    billing_address: address,
    shipping_address: address,
    monitoring_contract: contract ? withoutDealer(contract) : null,
    order_items: items.map((item) => toLine(world, item)),
  };
}

/**
 * Changes the given order itself and returns nothing. The codes follow from the id, so order
 * 106_002 gets 1Z106002 and K106002. The satisfies check catches misspelt fields, which
 * Object.assign would accept.
 */
export const markShipped = (order: StoredOrder, at: number): void => {
  const tracking_code = `1Z${order.id}`;
  Object.assign(order, {
    status: 'shipped',
    updated_at: new Date(at).toISOString(),
    tracking_code,
    tracking_url: `https://tracking.example.com/${tracking_code}`,
    cms_order_number: `K${order.id}`,
  } satisfies Partial<StoredOrder>);
};
