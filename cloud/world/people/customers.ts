/*
 * Fills the table of customers for two dealers, from fixed rows and from generated ones. Both go
 * through `customer`, which adds the defaults and then the exceptions by id. The ages of the first
 * dealer's generated customers come from the same rule that gives their systems, so that no
 * customer is newer than a system of theirs.
 */
import type { Customer, LinkedProfile } from '@/common/api/customers';
import { Table, type World } from '../../core/world';
import { ageByRule, systemsByRule } from './by-rule';
import { nameOf } from './names';

export type { Customer };

type Row = readonly [id: number, name: string, address: string, city: string, state: string, code: string];

const ROWS: readonly Row[] = [
  [2001, 'Pine Lake Resort', '4100 Pine Lake Road', 'Hood River', 'OR', '97031'],
  [2002, "O'Neil", '1522 SE Salmon Street', 'Portland', 'OR', '97214'],
  [2003, 'John Smith', '88 Wayne Avenue', 'Dayton', 'OH', '45402'],
  [2004, 'John Smith', '2301 Ranch Road 12', 'Austin', 'TX', '78701'],
  [2005, 'Ruiz + Sons & Co, "Locks" <b>24h</b>', 'Avenida Revolución 1042', 'Tijuana', 'Baja California', '22000'],
  [2006, 'Brightwater Clinic', '900 Center Street NE', 'Salem', 'OR', '97301'],
  [2007, 'City Storage', '3200 NW Yeon Avenue', 'Portland', 'OR', '97210'],
  [2008, 'Delgado Jewelers', '55 E Broadway', 'Eugene', 'OR', '97401'],
  [2009, 'Nowak Gallery', '700 NW Wall Street', 'Bend', 'OR', '97703'],
  [2010, 'Harper, Quinn', '14 Mill Street SE', 'Salem', 'OR', '97301'],
  [2011, 'Dana Webster', '2750 Liberty Street NE', 'Salem', 'OR', '97301'],
];

/**
 * Spread last in `customer`, so these values win over the defaults.
 */
const SPECIAL: Readonly<Record<number, Partial<Customer>>> = {
  2001: { access_type: 'custom', promotions_enabled: false },
  2005: { country: 'MX', dealer_account: '=1+1', phone1: '+52 664 555 0105' },
  2010: { dealer_account: null },
  2011: { access_type: 'company_store' },
};

const CITIES = [
  ['Portland', '97202'],
  ['Salem', '97301'],
  ['Eugene', '97401'],
  ['Bend', '97703'],
] as const;

/**
 * `ageByRule` gives at most 899 + 1 = 900 days, so the default starts at 901: customer 2001 gets
 * 902.
 */
export function customer(
  world: World,
  dealer_id: number,
  [id, name, address1, city, state_province, postal_code]: Row,
  /** Days before the start. By default the customer is older than the oldest of their systems. */
  age = id === 2011 ? 0 : 901 + (id % 200),
): Customer {
  return {
    id,
    dealer_id,
    name,
    dealer_account: `C-${id}`,
    access_type: 'kvr',
    country: 'US',
    address1,
    address2: null,
    city,
    state_province,
    postal_code,
    phone1: `503555${String(id).slice(-4)}`,
    email: `c${id}@home.example.com`,
    promotions_enabled: true,
    created_at: world.daysAgo(age),
    ...SPECIAL[id],
  };
}

/** Generated customers, with ids from `first` on. */
function many(
  world: World,
  dealer: number,
  first: number,
  count: number,
  ageOf?: (index: number) => number,
): Customer[] {
  return Array.from({ length: count }, (_, index) => {
    const [city, code] = CITIES[index % CITIES.length];
    // The first customer of the second dealer shares a name with customer 2002 of the other
    // dealer, so a name doesn't identify a customer across dealers.
    const name = dealer === 381 && index === 0 ? "O'Neil" : nameOf(index).join(' ');
    const row = [first + index, name, `${101 + index} Alder Street`, city, 'OR', code] as const;
    // Without `ageOf` this passes undefined, which makes the default age apply.
    return customer(world, dealer, row, ageOf?.(index));
  });
}

/** A customer is as old as their first system. */
function ageWithSystems(index: number): number {
  // Position 3 has the systems 6204 to 6206, with ages 0, 806 and 807, so the customer gets 807.
  const ages = systemsByRule(index).map(ageByRule);
  // A customer without systems needs its own age, because `Math.max()` of nothing is -Infinity.
  // Position 0 gets 302.
  return ages.length ? Math.max(...ages) : ageByRule(2101 + index);
}

/**
 * The ids run from 2101 to 2380 and from 2501 to 2530. The 280 customers use each pair of first
 * and last name once; one more would repeat the first.
 */
export const customers = (world: World) =>
  new Table<Customer>(2001, [
    ...ROWS.map((row) => customer(world, 741, row)),
    ...many(world, 741, 2101, 280, ageWithSystems),
    ...many(world, 381, 2501, 30),
  ]);

export const linkedProfiles = () =>
  new Table<LinkedProfile>(111001, [{ id: 111001, customer_id: 2001, name: 'SPA MEMBERS' }]);
