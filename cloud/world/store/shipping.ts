/*
 * Carries out the shipping of an order after a delay on the world's clock. The buyer is turned
 * into a customer, the customer gets a system, and the system gets one panel with a free account
 * number. The dealer's receivers are then written into the panel's communication program. Last,
 * the order is marked as shipped and linked to the system in the sales list. Each step needs ids
 * from the one before, so the order of steps matters.
 */
import type { ReceiverConfiguration } from '@/common/api/dealers';
import { pad } from '@/common/lib/numbers';
import type { World } from '../../core/world';
import { panelOf } from '../../panels/panels';
import { dealers } from '../dealers/dealers';
import { customers } from '../people/customers';
import { freeAccount } from '../systems/dealer-systems';
import { servicesOf } from '../systems/services';
import { blankPanel, blankSystem, familyOf, systems } from '../systems/systems';
import { sales } from './orders';
import { type StoredOrder, markShipped } from './purchase';
import { settingsOf } from './settings';

/** The fields for the two receivers of a dealer in a panel's programming. */
const ADDRESSES = [
  ['rec_ip', 'rec_port', 'rec2_ip', 'rec2_port'],
  ['r2_pri_ip', 'r2_pri_prt', 'r2_back_ip', 'r2_bck_prt'],
] as const;

const BY_NETWORK = '7';

/**
 * The place, 0 or 1, picks the address fields and also the number at the end of the flags: place 0
 * fills rec_ip and alarms1, place 1 fills r2_pri_ip and alarms2.
 */
function programOf(receiver: ReceiverConfiguration | undefined, place: number) {
  // A dealer with one receiver thus leaves the second set of fields unset.
  if (!receiver) return {};
  const [ip, port, backupIp, backupPort] = ADDRESSES[place];
  const flag = (isOn: boolean) => (isOn ? 'Y' : 'N');
  return {
    [ip]: receiver.primary_ip,
    [port]: pad(receiver.primary_port, 5),
    ...(receiver.secondary_ip && {
      [backupIp]: receiver.secondary_ip,
      [backupPort]: pad(receiver.secondary_port, 5),
    }),
    [`alarms${place + 1}`]: flag(receiver.alarm),
    [`supv_trbl${place + 1}`]: flag(receiver.supervisory_trouble),
    [`o_c_user${place + 1}`]: flag(receiver.open_close),
    [`test_timr${place + 1}`]: flag(receiver.test_report),
  };
}

/**
 * Ships an order: its buyer becomes a customer with a system, whose panel is programmed with its account and the
 * dealer's receivers.
 */
function ship(world: World, order: StoredOrder): void {
  const { application, dealer, billing_address: buyer } = order;
  const settings = settingsOf(world, dealer.id);
  const isStore = application === 'diy';
  // Both branches must list the three values in the same order, as they are told apart by position
  // alone.
  const [convention, range, receiver] = isStore
    ? [settings.customer_name_convention, settings.account_range, settings.receiver_number]
    : [
        settings.sales_app_customer_name_convention,
        settings.sales_app_account_range,
        settings.sales_app_receiver_number,
      ];
  const { first_name, last_name, business_name, address1, address2, city, state, postal_code, phone } = buyer;
  // Read once, so that the customer, the system, the order and the shipped record carry the same
  // time.
  const now = world.clock.now();
  const created_at = new Date(now).toISOString();
  // Any other convention, null included, puts the first name first. A business name takes
  // precedence below, and the trim removes the space that an empty first or last name leaves.
  const name = convention === 'Last, First' ? `${last_name}, ${first_name}` : `${first_name} ${last_name}`;
  const customer = world.of(customers).add({
    dealer_id: dealer.id,
    name: business_name || name.trim(),
    dealer_account: null,
    access_type: isStore ? 'company_store' : 'pellora',
    country: 'US',
    address1,
    address2,
    city,
    state_province: state,
    postal_code,
    phone1: phone,
    email: `order${order.id}@home.example.com`,
    promotions_enabled: true,
    created_at,
  });

  // A range that is null or not a number makes the search start at 1.
  const account_number = freeAccount(world, dealer.id, Number(range) || 1);
  const system = world.of(systems).add({
    ...blankSystem(customer.id),
    name: `${last_name} Home`,
    address_1: address1,
    city,
    state,
    postal_code,
    country: 'US',
    installation_type: 'residential',
    services_manager: { ...servicesOf('S'), id: world.serial(), full_app_enabled_at: created_at },
    created_at,
  });
  // Set after the system was added, because the panel shares the system's id. With receiver "01"
  // and account 9000 the panel is named "ZN40 1-9000" and has the prefix 1.
  system.panels = [
    {
      ...blankPanel(),
      id: system.id,
      name: `ZN40 ${Number(receiver) || 1}-${account_number}`,
      comm_type: 'persistent',
      account_prefix: Number(receiver) || 1,
      account_number,
      serial_number: `B${pad(system.id, 7)}`,
      hardware_model: 'ZN40',
      hardware_family: familyOf('ZN40'),
      software_version: '212',
    },
  ];
  // A dealer without receivers gets an empty list, and the program then holds com_type alone.
  const receivers = world.of(dealers).get(dealer.id)?.receiver_configurations ?? [];
  const program = ADDRESSES.map((_, place) => programOf(receivers[place], place));
  // The two parts can be merged into one object because their field names differ.
  panelOf(world, system.id)?.own.put('communication', Object.assign({ com_type: BY_NETWORK }, ...program));

  // Comes after the customer and system exist, so an error in the steps above, such as no free
  // account, leaves the order unshipped.
  markShipped(order, now);
  world.of(sales).shipped.push({ order: order.id, at: now, system: system.id });
}

/** Ships an order that needs no more approval, a minute from now. */
export const shipSoon = (world: World, order: StoredOrder): void => world.clock.after(60, () => ship(world, order));
