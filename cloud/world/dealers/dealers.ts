/*
 * Builds the first dealers of a world, with their receivers and allowed addresses. Each dealer
 * starts as the blank record, gets a name and a code, and then its own fields, where the later
 * layer wins. Dealer 741 is the most detailed one, and the receivers and addresses here belong to
 * it. Building it also stores logo files in the world and draws serial numbers, so making the
 * table has side effects.
 */
import type { AllowedAddress } from '@/common/api/roles';
import type { Dealer, MasterIdentifier, Receiver } from '@/common/api/dealers';
import { addressOf, drawing, files } from '../../core/files';
import { Table, type World } from '../../core/world';
import { putLogo } from './logos';

export type { Dealer };

/** A dealer with empty fields, and with everything switched off. */
export const newDealer = (): Omit<Dealer, 'id'> => ({
  parent_id: null,
  name: '',
  company_name: null,
  app_key: null,
  address_1: null,
  address_2: null,
  city: null,
  state: null,
  postal_code: null,
  country: 'US',
  phone_1: null,
  phone_2: null,
  email: null,
  website: null,
  facebook: null,
  twitter: null,
  website_logo: null,
  dealer_code: null,
  velsor_license: null,
  cms_account_number: null,
  allow_billing: false,
  allow_log_in_as_customer: false,
  allow_loftvane: false,
  allow_pellmora: false,
  allow_micro_skyvane: false,
  allow_znl_upgrade_program: false,
  api_access: true,
  app_access: true,
  company_store: false,
  custom_app: false,
  customer_referral: false,
  ip_whitelist_enabled: false,
  on_demand_allowed: false,
  sales_app_allowed: false,
  store_user_codes: false,
  tech_locations: false,
  use_custom_email_settings: false,
  email_logo_url: null,
  email_send_from: null,
  video_verification: false,
  video_verification_duration: 30,
  video_verification_strategy: null,
  receiver_configurations: [],
  master_identifiers: [],
  customer_app_details: [],
});

/**
 * Stores the logo for a light and a dark ground and returns the address of the light one for the
 * menu. `putLogo` makes three sizes, each with and without the suffix, so twelve files are put in
 * total. For 741 the result points to /Uploads/dealer_logos/741/light_type/741_240x100.png.
 */
function storeLogos(world: World, id: number, name: string): string {
  // Light has to stay first in this list, because only the first path is kept. The dark copies are
  // stored but their path is dropped.
  const [light] = (['light', 'dark'] as const).map((ground) =>
    putLogo(world.of(files), id, `${ground}_type`, (width, height) => drawing(name, ground, width, height)),
  );
  return addressOf(light);
}

/**
 * Gives only the fields that differ from the blank record; `dealers` supplies the rest, such as
 * the code 70741 and a video verification duration of 30. The ids are drawn while the object is
 * evaluated, receivers before identifiers before the app, so reordering the entries can change
 * them.
 */
function northstar(world: World): Partial<Dealer> {
  // The token is random for each new world, so nothing can rely on a fixed value. Of the three
  // identifiers below, one is active and primary, one is active only, and one is neither.
  const identifier = (name: string, active: boolean, primary: boolean): MasterIdentifier => ({
    id: world.serial(),
    dealer_id: 741,
    name,
    active,
    primary,
    authentication_token: crypto.randomUUID(),
  });
  // What both receivers have in common. It is spread after their own ids and addresses, and the
  // second one sets `open_close` after the spread, since before it the value would be overwritten
  // with false.
  const receiver = {
    dealer_id: 741,
    alarm: true,
    supervisory_trouble: true,
    open_close: false,
    test_report: true,
    communication_trouble: true,
    test_days: 7,
    secondary_ip: '',
    secondary_port: 0,
  };
  return {
    parent_id: 241,
    company_name: 'Northstar Alarm Inc.',
    app_key: 'northstar',
    address_1: '600 SW Columbia Street',
    city: 'Portland',
    state: 'OR',
    postal_code: '97201',
    phone_1: '5035550741',
    email: 'office@example.com',
    website: 'https://northstar.example.com',
    website_logo: storeLogos(world, 741, 'Northstar'),
    velsor_license: '12',
    cms_account_number: 'CMS741',
    allow_billing: true,
    allow_log_in_as_customer: true,
    allow_micro_skyvane: true,
    allow_znl_upgrade_program: true,
    company_store: true,
    custom_app: true,
    customer_referral: true,
    ip_whitelist_enabled: true,
    on_demand_allowed: true,
    sales_app_allowed: true,
    store_user_codes: true,
    tech_locations: true,
    video_verification: true,
    video_verification_strategy: 'master_identifier',
    receiver_configurations: [
      { id: world.serial(), number: 1, primary_ip: '203.0.113.21', primary_port: 8080, ...receiver },
      { id: world.serial(), number: 2, primary_ip: '203.0.113.22', primary_port: 8080, ...receiver, open_close: true },
    ],
    master_identifiers: [
      identifier('Central A', true, true),
      identifier('Central B', true, false),
      identifier('Central C', false, false),
    ],
    customer_app_details: [
      {
        id: world.serial(),
        app_name_codified: 'custom',
        app_name_pretty: 'Northstar Home',
        website_url: 'https://app.northstar.example.com',
        apple_store_url: 'https://apps.example.com/northstar',
        ios_package_id: 'com.example.northstar',
        ios_uri_protocol: 'northstar',
        google_play_store_url: 'https://play.example.com/northstar',
        android_package_id: 'com.example.northstar',
        android_uri_protocol: 'northstar',
      },
    ],
  };
}

/**
 * Sets no parent, so this dealer stays outside the group of 241. It needs no world because it
 * stores no files and draws no ids.
 */
function harbrook(): Partial<Dealer> {
  return {
    velsor_license: '4123',
    allow_loftvane: true,
    allow_pellmora: true,
    allow_billing: true,
    on_demand_allowed: true, // with no option yet
  };
}

export function dealers(world: World): Table<Dealer> {
  // The order of the layers matters: `more` comes last, so it can replace even the derived values.
  // That is how dealer 1 gets no code, and how 741 gets a company name that differs from its name.
  const dealer = (id: number, name: string, more: Partial<Dealer> = {}): Dealer => ({
    id,
    ...newDealer(),
    name,
    company_name: name,
    dealer_code: `70${id}`,
    ...more,
  });
  // Index 0 gives id 801 and "Meridian Branch 01", index 28 gives 829 and "Meridian Branch 29".
  // The generated payments in `pastPayments` are spread over 802 to 829, so change both ranges
  // together.
  const branches = Array.from({ length: 29 }, (_, index) =>
    dealer(801 + index, `Meridian Branch ${String(index + 1).padStart(2, '0')}`, { parent_id: 241 }),
  );
  return new Table<Dealer>(1, [
    dealer(1, 'KVR House', { dealer_code: null }),
    dealer(241, 'Meridian Group', { velsor_license: '2410', allow_billing: true }),
    dealer(381, 'Harbrook Security', harbrook()),
    dealer(741, 'Northstar Alarm', northstar(world)),
    ...branches,
  ]);
}

/** When those dealers began that were added after the start. */
export const beginnings = () => new Map<number, string>();

/**
 * Ids follow the position, while names and addresses follow the receiver number: number 5 is
 * third, so it gets id 104003 but the address 203.0.113.35.
 */
export const receivers = () =>
  new Table<Receiver>(
    104001,
    [1, 2, 5].map((receiver_number, index) => ({
      id: 104001 + index,
      dealer_id: 741,
      receiver_number,
      name: `CS ${receiver_number}`,
      description: receiver_number === 5 ? 'For tests' : 'Central station',
      ip_address: `203.0.113.${30 + receiver_number}`,
      ip_port: 3061,
    })),
  );

/** The addresses from which users with a restricted role may use the site. */
export const allowedAddresses = () =>
  new Table<AllowedAddress, 'Id'>(
    125_001,
    [
      { Id: 125_001, DealerId: 741, IpAddress: '203.0.113.10', Description: 'Office' },
      { Id: 125_002, DealerId: 741, IpAddress: '203.0.113.11', Description: 'Warehouse' },
    ],
    'Id',
  );
