/*
 * Describes a dealer's customers and declares the calls that read and write them. Scores, nearby
 * systems and geocoding use the base `dealerApiUrl`, while customers, their users, systems and
 * linked profiles use `apiUrl`. An action picks its address by the fixed values it gives to named
 * segments of its resource's path, and the caller supplies the ids.
 */
import type { UserRecord } from './people';
import { ask, del, get, post, put, resource, type Wrapped } from './resource';
import type { ControlSystemAnswer } from './systems';

/** Signs that a customer will stay with the dealer. */
export interface ScoreCriteria {
  customer_age: boolean;
  app_enabled: boolean;
  app_users: boolean;
  video_enabled: boolean;
  zwave_enabled: boolean;
  door_enabled: boolean;
  cell_enabled: boolean;
  video_verification: boolean;
}

/** A position, and a radius in miles. */
export interface NearestCustomersQuery {
  Distance: number;
  Latitude: number;
  Longitude: number;
}

/** A system near a position. */
export interface NearCustomer {
  /** The id of the system. */
  id: number;
  /**
   * The customer of that system. Calls that take a `customer_id` need this value, not `id`.
   */
  customer_id: number;
  name: string;
  /** Miles. */
  DistanceFromInput: number;
}

/**
 * The answer holds only yes-or-no signs, so a caller that wants a number has to work it out from
 * them.
 */
export const CustomerScoreAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/dealers/:dealer_id/customerscore/:customer_id',
  actions: {
    getScore: get<ScoreCriteria>(),
  },
});

export const FindNearestCustomerAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/Dealer/:dealer_id/NearestCustomers',
  actions: {
    findNearestCustomer: ask<NearCustomer[], NearestCustomersQuery>({ dealer_id: '@dealer_id' }, { list: true }),
  },
});

/**
 * The answer uses the same field names as `NearestCustomersQuery`, so with a `Distance` added it
 * can serve as that query.
 */
export const GeoLocationAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/:type/',
  actions: {
    requestLatLong: ask<
      { Latitude: number; Longitude: number },
      { Address: string; PostalCode: string; Country: string }
    >({ type: 'Geolocation' }),
  },
});

/**
 * Of the address only `country` is never null, so text composed from these fields has to skip
 * gaps.
 */
export interface Customer {
  id: number;
  dealer_id: number;
  name: string;
  /** The dealer's own number for the customer. */
  dealer_account: string | null;
  access_type: 'kvr' | 'custom' | 'pellora' | 'company_store';
  country: string;
  address1: string | null;
  address2: string | null;
  city: string | null;
  state_province: string | null;
  postal_code: string | null;
  phone1: string | null;
  email: string | null;
  promotions_enabled: boolean;
  created_at: string;
}

/** A profile that several systems of a customer share. */
export interface LinkedProfile {
  id: number;
  customer_id: number;
  name: string;
}

/**
 * `new` fills both last segments, as in `/v2/dealers/7/customers/new`, and its record is partial,
 * so don't count on an `id`.
 */
export const DealerCustomersV2API = resource({
  base: 'apiUrl',
  path: '/v2/dealers/:dealer_id/:customers/:new',
  actions: {
    new: get<Wrapped<'customer', Partial<Customer>>>({ customers: 'customers', new: 'new' }),
    create: post<Wrapped<'customer', Customer>, Wrapped<'customer', Partial<Customer>>>({
      dealer_id: '@dealer_id',
      customers: 'customers',
    }),
  },
});

/**
 * `users` and `control_systems` are alternatives: an action fills one of them or neither, as in
 * `/v2/customers/7/control_systems`.
 */
export const CustomersV2API = resource({
  base: 'apiUrl',
  path: '/v2/customers/:customer_id/:users/:control_systems',
  actions: {
    show: get<Wrapped<'customer', Customer>>(),
    update: put<Wrapped<'customer', Customer>, Wrapped<'customer', Partial<Customer>>>({ customer_id: '@customer_id' }),
    destroy: del(),
    getUsers: get<Wrapped<'user', UserRecord>[]>({ users: 'users' }, { list: true }),
    getControlSystems: get<ControlSystemAnswer[]>({ control_systems: 'control_systems' }, { list: true }),
  },
});

export const CustomerLinkedProfilesV2API = resource({
  base: 'apiUrl',
  path: '/v2/customers/:customer_id/:linked_profiles',
  actions: {
    getLinkedProfiles: get<LinkedProfile[]>({ linked_profiles: 'linked_profiles' }, { list: true }),
  },
});
