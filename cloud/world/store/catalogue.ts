/*
 * Supplies what dealers sell: hardware in two channels, their own extra items, monitoring
 * contracts and install centers. Hardware lists are made from a channel's template when a dealer
 * is first asked for, then kept in the world by channel and dealer. The other goods start as
 * tables whose rows carry a dealer id, which is taken off before a record is answered.
 */
import type {
  Channel,
  CustomItemRecord,
  InstallCenterRecord,
  MonitoringContractRecord,
  StoreItem,
} from '@/common/api/store';
import { Table, type World } from '../../core/world';
import { dealers } from '../dealers/dealers';

/**
 * Made to be spread into a package. A part listed here need not be an item of the same catalogue:
 * SR-1 occurs in the sales app's list only inside a package.
 */
const contents = (...parts: readonly string[]) => ({
  package_item_details: parts.map((part_number) => ({ part_number })),
});

/**
 * All three places are strings, so the compiler doesn't notice if two of them are swapped.
 */
type Words = readonly [part: string, category: string, name: string];
/**
 * Packages carry their words in tw_name and tw_description, other items in name and description,
 * so a reader has to try both, as toLine does. The extra fields are spread last and can therefore
 * replace a default such as available.
 */
const item = ([part_number, category, name]: Words, price: number, more: Partial<StoreItem> = {}): StoreItem => ({
  part_number,
  category,
  ...(category === 'Packages'
    ? { tw_name: name, tw_description: `${name}, ready to install` }
    : { name, description: `${name} for every ZN panel` }),
  price,
  available: true,
  ...more,
});

/**
 * A function rather than a list: each call builds new objects, so a change to one dealer's prices
 * doesn't reach another dealer.
 */
const STORE = (): StoreItem[] => [
  item(['ZN40-KIT', 'Packages', 'ZN40 Starter Kit'], 189, {
    subcategory: 'Home',
    dealer_cost: 120,
    ...contents('KP-7', 'DC-2'),
  }),
  item(['ZN40-KITV', 'Packages', 'Starter Kit with Camera'], 279, {
    subcategory: 'Home',
    dealer_cost: 180,
    available: false,
    ...contents('KP-7', 'DC-2'),
  }),
  item(['KP-7', 'Keypads', 'Touch Keypad'], 99, { dealer_cost: 60, highlight: true }),
  item(['SM-1', 'Sensors', 'Smoke Detector'], 49),
  item(['DC-2', 'Sensors', 'Door Contact <b>slim</b>'], 19, { dealer_cost: 8, available: false }),
];

/**
 * Prices are in dollars and may have a fraction, such as 24.5; toOrder converts them to cents
 * before adding.
 */
const SALES_APP = (): StoreItem[] => [
  item(['PK-1', 'Packages', 'Apartment Package'], 249, {
    subcategory: 'Homes',
    dealer_cost: 160,
    ...contents('KP-7000', 'SR-1', 'SR-2'),
  }),
  item(['PK-2', 'Packages', 'Siren Package'], 79, { dealer_cost: 45, ...contents('SR-2') }),
  item(['KP-7000', 'Keypads', 'Keypad 7000'], 109, { dealer_cost: 65 }),
  item(['KP-9000', 'Keypads', 'Keypad 9000'], 169, { dealer_cost: 110 }),
  item(['DS-10', 'Sensors', 'Door Sensor 10'], 24.5, { dealer_cost: 11 }),
  item(['DS-20', 'Sensors', 'Door Sensor 20'], 34.5, { dealer_cost: 16, available: false }),
];

/**
 * The feature is the field of a dealer's record that opens the channel. The items entry is the
 * function that builds the list, not the list itself.
 */
const CATALOGUES = {
  costore: { feature: 'company_store', items: STORE },
  pellora: { feature: 'sales_app_allowed', items: SALES_APP },
} as const;

const storeItems = () => ({ costore: new Map<number, StoreItem[]>(), pellora: new Map<number, StoreItem[]>() });

/**
 * The items that a dealer can sell in this channel. All dealers have the same ones, with their own prices. Most dealers
 * don't sell.
 */
export function itemsOf(world: World, channel: Channel, dealerId: number): StoreItem[] {
  const kept = world.of(storeItems)[channel];
  const { feature, items } = CATALOGUES[channel];
  // The list is built once, so later changes to it are kept. Nothing is stored for a dealer
  // without the feature, so a dealer who gets it later receives the list on the next call.
  if (!kept.has(dealerId) && world.of(dealers).get(dealerId)?.[feature]) kept.set(dealerId, items());
  // The empty list for a dealer who doesn't sell is a new one that isn't kept, so adding to it has
  // no effect on later calls.
  return kept.get(dealerId) ?? [];
}

/** A record that belongs to one dealer. */
export type Own<Row> = Row & { readonly id: number; readonly dealer_id: number };

/** The record as it is answered. */
export function withoutDealer<Row extends object>(row: Own<Row>) {
  // The rest pattern makes a shallow copy, so the stored row keeps its dealer_id.
  const { dealer_id: _, ...record } = row;
  return record;
}

/** Items and charges that the dealers have added themselves. */
export const customItems = () =>
  new Table<Own<CustomItemRecord>>(
    1,
    [
      { id: 1, title: 'Cable, 10 m', price: 45, billing_type: 'once', sales_tax_type: 'taxable' } as const,
      { id: 10, title: 'Night Watch', price: 5, billing_type: 'recurring', sales_tax_type: 'non_taxable' } as const,
      {
        id: 11,
        title: 'Window Sticker',
        price: 3,
        billing_type: 'once',
        sales_tax_type: 'taxable',
        application: 'diy',
      } as const,
    ].map((one) => ({ application: 'sales_app', ...one, available: true, dealer_id: 741 })),
  );

/**
 * Fills in the usual surcharges. The on-demand contract 144_002 spreads this result and then sets
 * the surcharges to 0, so its overrides must come after the spread.
 */
const contract = (id: number, length_of_service: number, base_price: number) => ({
  id,
  dealer_id: 741,
  available: true,
  length_of_service,
  base_price,
  additional_automation: 5,
  additional_cameras: 10,
  additional_cellular: 6,
});

/** The contracts for monitoring that are sold with a system: the length and the monthly price. */
export const contracts = () => ({
  costore: new Table<Own<MonitoringContractRecord>>(144_001, [
    contract(144_001, 12, 29.95),
    {
      ...contract(144_002, 0, 0),
      on_demand: true,
      additional_automation: 0,
      additional_cameras: 0,
      additional_cellular: 0,
    },
  ]),
  pellora: new Table<Own<MonitoringContractRecord>>(145_001, [
    contract(145_001, 12, 34.95),
    contract(145_002, 36, 29.95),
  ]),
});

/**
 * One table serves all dealers, so whoever reads it has to pick the rows by dealer_id.
 */
export const installCenters = () =>
  new Table<Own<InstallCenterRecord>>(146_001, [
    {
      id: 146_001,
      dealer_id: 741,
      business_name: 'Northstar Portland',
      address1: '600 SW Columbia Street',
      address2: null,
      city: 'Portland',
      state: 'OR',
      postal_code: '97201',
      phone: '5035550741',
    },
  ]);
