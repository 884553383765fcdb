import { PROPS } from '@/common/config/props';
import { del, get, type Open, patch, post, put, resource } from './resource';
import type { RoleKey } from './role-keys';
import type { ControlSystemAnswer } from './systems';

/** The nine grants of an app user on one system. */
export interface Grants {
  reports_enabled: boolean;
  multi_panel_user_codes_enabled: boolean;
  multi_panel_schedules_enabled: boolean;
  view_stored_user_codes: boolean;
  arming_enabled: boolean;
  remote_panic_police_enabled: boolean;
  remote_panic_fire_enabled: boolean;
  remote_panic_emergency_enabled: boolean;
  multi_panel_profiles_enabled: boolean;
}

/** What one app user may do on one system. */
export interface Permission extends Grants {
  id: number;
  panel_id: number;
}

/** One login, as whoever may see it gets it. A person may have several, each with rights of its own. */
export interface UserRecord {
  id: number;
  email: string;
  accessible_type: 'Dealer' | 'Supervisor' | 'Customer';
  /** The dealer or customer that the login belongs to. */
  accessible_id: number;
  role: string | null;
  /** The custom role that the login holds. */
  user_auth_id: number | null;
  person_id: number;
  first_name: string;
  last_name: string;
  user_image_url: string | null;
  email_clips: boolean;
  /** Added to a person who had a login already. */
  hidden: boolean;
  locked_at: string | null;
  last_sign_in_at: string | null;
  /** App users only. */
  user_permissions?: Permission[];
}

/** The caller's own login, with the token of the session. */
export interface User extends UserRecord {
  authentication_token: string;
}

/** `_destroy` takes the entry of that `id` away, an entry without `id` is new. */
export type Attributes<Row> = (Partial<Row> & { _destroy?: boolean })[];

/** What is sent of a login. A password travels only while it is being set; null asks for a random one. */
export interface UserBody {
  user: {
    role?: string | null;
    email?: string;
    email_clips?: boolean;
    password?: string | null;
    first_name?: string;
    last_name?: string;
    person_id?: number;
    hidden?: boolean;
    user_permissions_attributes?: Attributes<Permission>;
  };
}

export interface Credentials {
  user: { email: string; password: string };
}

/** Somebody who signs in: the owner of one or several logins. */
export interface Person {
  id: number;
  first_name: string;
  last_name: string;
  email_address: string;
}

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

/** Where the events of systems that were sold in a store go: one of two. */
export interface ReceiverConfiguration {
  id: number;
  dealer_id: number;
  number: number;
  alarm: boolean;
  supervisory_trouble: boolean;
  open_close: boolean;
  test_report: boolean;
  communication_trouble: boolean;
  test_days: number;
  primary_ip: string;
  primary_port: number;
  secondary_ip: string;
  secondary_port: number;
}

/** A secure id: its token opens the pictures of an alarm to the central station, and nothing else. */
export interface MasterIdentifier {
  id: number;
  dealer_id: number;
  name: string;
  active: boolean;
  primary: boolean;
  authentication_token: string;
}

/** One of the dealer's own branded apps. */
export interface CustomerAppDetails {
  id: number;
  app_name_codified: string;
  app_name_pretty: string | null;
  website_url: string | null;
  apple_store_url: string | null;
  ios_package_id: string | null;
  ios_uri_protocol: string | null;
  google_play_store_url: string | null;
  android_package_id: string | null;
  android_uri_protocol: string | null;
}

export interface Dealer {
  id: number;
  parent_id: number | null;
  name: string;
  company_name: string | null;
  app_key: string | null;
  address_1: string | null;
  address_2: string | null;
  city: string | null;
  state: string | null;
  postal_code: string | null;
  country: string;
  phone_1: string | null;
  phone_2: string | null;
  email: string | null;
  website: string | null;
  facebook: string | null;
  twitter: string | null;
  website_logo: string | null;
  /** The number of the account for cellular service, digits. */
  dealer_code: string | null;
  /** The key of the licence for cellular service, digits. */
  velsor_license: string | null;
  cms_account_number: string | null;
  allow_billing: boolean;
  allow_log_in_as_customer: boolean;
  allow_loftvane: boolean;
  /** The same switch under its older name. */
  allow_pellmora: boolean;
  allow_micro_skyvane: boolean;
  allow_znl_upgrade_program: boolean;
  api_access: boolean;
  app_access: boolean;
  company_store: boolean;
  custom_app: boolean;
  customer_referral: boolean;
  ip_whitelist_enabled: boolean;
  on_demand_allowed: boolean;
  sales_app_allowed: boolean;
  store_user_codes: boolean;
  tech_locations: boolean;
  use_custom_email_settings: boolean;
  email_logo_url: string | null;
  email_send_from: string | null;
  video_verification: boolean;
  /** Minutes. */
  video_verification_duration: number;
  video_verification_strategy: 'video_verifier' | 'master_identifier' | null;
  receiver_configurations: ReceiverConfiguration[];
  master_identifiers: MasterIdentifier[];
  customer_app_details: CustomerAppDetails[];
}

/** The lists of a dealer travel to the cloud under names of their own. */
export interface DealerBody {
  dealer: Partial<Omit<Dealer, 'receiver_configurations' | 'master_identifiers' | 'customer_app_details'>> & {
    receiver_configurations_attributes?: Attributes<ReceiverConfiguration>;
    master_identifiers_attributes?: Attributes<MasterIdentifier>;
    customer_app_details_attributes?: Attributes<CustomerAppDetails>;
  };
}

/** A network receiver of the dealer's central station. */
export interface Receiver {
  id: number;
  dealer_id: number;
  /** 1 to 99, once a dealer: the account prefix of the systems that report to it. */
  receiver_number: number;
  name: string;
  description: string | null;
  ip_address: string;
  ip_port: number;
}

/** A profile that several systems of a customer share. */
export interface LinkedProfile {
  id: number;
  customer_id: number;
  name: string;
}

/** One weekday on which a custom role may be used. */
export interface RoleTime {
  id: number;
  user_auth_id: number;
  /** 1 is Sunday. */
  day_of_week: number;
  /** HH:MM:SS on the clock of whoever uses the role. */
  start_time: string;
  end_time: string;
}

/** A set of rights that a dealer defines for its people, as the cloud keeps it. */
export interface CustomRole {
  id: number;
  dealer_id: number;
  name: string;
  description: string | null;
  /** 1: technician, 3: custom. */
  parent_user_auth_id: 1 | 3;
  time_zone: string | null;
  use_dst: boolean;
  /** A system must be claimed before it is opened. */
  limit_entity: boolean;
  user_auth_permissions: Partial<Record<RoleKey, boolean>>;
  user_auth_times: RoleTime[];
}

/** Hours from UTC, as they are now. */
export interface TimeZone {
  name: string;
  current_utc_offset: number;
}

/** An address from which the site may be used. */
export interface AllowedAddress {
  Id: number;
  DealerId: number;
  IpAddress: string;
  Description: string | null;
}

type Wrapped<Name extends string, Row> = Record<Name, Row>;

export const SignInAPI = resource({
  base: 'apiUrl',
  path: '/users/sign_in',
  actions: {
    login: post<{ user: Pick<User, 'email' | 'authentication_token'> }, Credentials>(),
  },
});

export const AuthenticationAPI = resource({
  base: 'apiUrl',
  path: '/v2/authenticate',
  actions: {
    authenticate: post<Wrapped<'user', User>[], Partial<Credentials>>(undefined, {
      list: true,
      headers: () => ({ 'Accessible-Type': PROPS.authAccessTypeKey }),
    }),
  },
});

export const AboutMeV2API = resource({
  base: 'apiUrl',
  path: '/v2/about_me',
  actions: {
    get: get<Wrapped<'user', User>>(),
  },
});

export const ResetPasswordAPI = resource({
  base: 'apiUrl',
  path: '/1/users/reset_password/',
  actions: {
    reset: get(),
  },
});

export const UsersV2API = resource({
  base: 'apiUrl',
  path: '/v2/users/:user_id/:upload_image/:reset_access/',
  actions: {
    show: get<Wrapped<'user', UserRecord>>(),
    update: put<Wrapped<'user', UserRecord>, UserBody>({ user_id: '@user_id' }),
    uploadImage: post<Wrapped<'user', UserRecord>, FormData>({ user_id: '@user_id', upload_image: 'upload_image' }),
    resetAccess: post({ user_id: '@user_id', reset_access: 'reset_access' }),
    resetAccessEmail: post({ reset_access: 'reset_access', email: '@email' }),
    destroy: del(),
  },
});

export const PersonsAPI = resource({
  base: 'apiUrl',
  path: '/v2/persons/:id/:action',
  actions: {
    list: get<Open[]>(undefined, { list: true }),
    update: patch<Open, Wrapped<'person', Partial<Person>>>(),
    create: post(),
    merge: post({ action: 'merge' }),
    resetAccess: post({ id: '@id', action: 'reset_access' }),
  },
});

export const DealerV2API = resource({
  base: 'apiUrl',
  path: '/v2/dealers/:dealer_id/:customers',
  actions: {
    index: get<Wrapped<'customer', Customer>[]>({ customers: 'customers' }, { list: true }),
    show: get<Wrapped<'dealer', Dealer>>(),
    update: put<Wrapped<'dealer', Dealer>, DealerBody>({ dealer_id: '@dealer_id' }),
    create: post<Wrapped<'dealer', Dealer>, DealerBody>(),
    new: get<Wrapped<'dealer', Partial<Dealer>>>({ dealer_id: 'new' }),
    indexDealers: get<Wrapped<'dealer', Dealer>[]>(undefined, { list: true }),
  },
});

export const DealerUserAPI = resource({
  base: 'apiUrl',
  path: '/v2/dealers/:dealer_id/users/:new_user',
  actions: {
    getUsers: get<Wrapped<'user', UserRecord>[]>(undefined, { list: true }),
    new: get<Wrapped<'user', Partial<UserRecord>>>({ new_user: 'new' }),
    create: post<Wrapped<'user', UserRecord>, UserBody>({ dealer_id: '@dealer_id' }),
  },
});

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

export const CurrentDealerV2API = resource({
  base: 'apiUrl',
  path: '/v2/customers/:customer_id/dealer',
  actions: {
    get: get<Wrapped<'dealer', Dealer>>(),
  },
});

export const DealerInfoV2API = resource({
  base: 'apiUrl',
  path: '/v2/customers/:customer_id/dealer',
  actions: {
    get: get<Wrapped<'dealer', Dealer>>(),
  },
});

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

export const CustomerUsersV2API = resource({
  base: 'apiUrl',
  path: '/v2/customers/:customer_id/:users/:new',
  actions: {
    new: get<Wrapped<'user', Partial<UserRecord>>>({ users: 'users', new: 'new' }),
    create: post<Wrapped<'user', UserRecord>, UserBody>({ customer_id: '@customer_id', users: 'users' }),
  },
});

export const CustomerLinkedProfilesV2API = resource({
  base: 'apiUrl',
  path: '/v2/customers/:customer_id/:linked_profiles',
  actions: {
    getLinkedProfiles: get<LinkedProfile[]>({ linked_profiles: 'linked_profiles' }, { list: true }),
  },
});

export const CredentialsApi = resource({
  base: 'apiUrl',
  path: '/v2/credentials/:locator',
  actions: {
    show_all: get<Open[]>(undefined, { list: true }),
    update: patch(),
    destroy: del(),
  },
});

export const ControlSystemsCredentialsApi = resource({
  base: 'apiUrl',
  path: '/v2/control_systems/:controlSystemId/credentials/:white_rabbit',
  actions: {
    create: post(),
    index: get<Open[]>({ white_rabbit: 'owned' }, { list: true }),
  },
});

export const PersonsCredentialsApi = resource({
  base: 'apiUrl',
  path: '/v2/persons/:personId/credentials',
  actions: {
    create: post(),
    index: get<Open[]>(undefined, { list: true }),
  },
});

export const DealerReceiversAPI = resource({
  base: 'apiUrl',
  path: '/v2/:route/:dealer_id/receivers/:receiver_id',
  actions: {
    index: get<Wrapped<'receiver', Receiver>[]>(undefined, { list: true }),
    new: get<Wrapped<'receiver', Partial<Receiver>>>(),
    create: post<Wrapped<'receiver', Receiver>, Partial<Receiver>>(),
    update: patch<Wrapped<'receiver', Receiver>, Partial<Receiver>>(),
    destroy: del(),
  },
});
