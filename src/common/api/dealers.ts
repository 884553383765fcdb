import type { Customer } from './customers';
import type { Attributes } from './people';
import { del, get, type UntypedRecord, patch, post, put, resource, type Wrapped } from './resource';
import type { Shipment } from './store-orders';
import type { AutoProgrammingOrder, AutoProgrammingStatus } from './templates';

export const DealerSettingsAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/dealers/:dealer_id/:concept/:id',
  actions: {
    nextAccountNumber: get<{ account_number: number }>({ concept: 'account_number' }),
    submitAutoProg: post<UntypedRecord, AutoProgrammingOrder>({
      dealer_id: '@dealer_id',
      concept: 'AutoActivate',
      id: '@id',
    }),
    checkSnapwire: get({ concept: 'SnapwireStatus' }),
    checkAutoProg: get<AutoProgrammingStatus>({ concept: 'AutoActivateStatus' }),
    getOrdersSummary: get<Shipment[]>({ concept: 'OrdersSummary' }, { list: true }),
    checkModemStatus: get({ concept: 'ModemConnectStatus' }),
    getTestEvents: get<TestEvent[], 'subcategory'>({ concept: 'EventActions' }, { list: true }),
  },
});

/** An event of a test that runs on a panel. */
export interface TestEvent {
  readonly panel_statistics?: readonly {
    /** Network, Wi-Fi or cellular. */
    readonly connection_type?: 'N' | 'W' | 'C';
    readonly status?: string | number;
    /** How often a device was asked, and how often it replied. */
    readonly max_count?: number;
    readonly actual_count?: number;
  }[];
  /** The zones or devices that the event is about. */
  readonly event_details?: readonly { readonly number: string | number }[];
}

/** A subject of the cloud's guide to troubles, in capitals: "DOOR ACCESS". */
export interface TroubleKind {
  Id: number;
  Text: string;
}
export interface Trouble {
  Id: number;
  Title: string;
  Cause: string;
  Remedy: string;
}

export const TechSupportApi = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/:suffix/:error_id/:type_id',
  actions: {
    getErrorTypes: get<TroubleKind[]>({ suffix: 'troubleshootingmsgTypes' }, { list: true }),
    getErrorInformation: get({ suffix: 'troubleshootingmsgs' }),
    getErrorMessagesByType: get<Trouble[]>({ suffix: 'troubleshootingmsgs', error_id: 'type' }, { list: true }),
  },
});

type FullApp = 'Network' | 'NetworkCellBackup' | 'NetworkCellOther' | 'Cell' | 'CellOther';
type Plan = 313 | 315 | 323 | 332 | 342 | 352 | 'Fire' | 'Backup' | 'SkyvaneV' | 'ZQ' | 'ZN' | 'ZNL';

/** The services that a dealer is charged for. */
export type PriceKey =
  | `ChargeArmingApp${'Cell' | 'Network'}`
  | `ChargeFullApp${FullApp}`
  | `Charge${'' | 'ZWave'}${8 | 12 | 16}Video`
  | `ChargeAdvancedReports${'Cell' | 'Network'}`
  | `Charge${'ZWaveOnly' | 'TrafficCount' | 'SensorActivity' | 'VideoDoorbell' | 'VideoVerification' | 'VideoAnalytics'}`
  | `RatePlan${Plan | 'FirstNet' | 'FirstNetBackup' | 'FirstNetFire'}`;

/** The monthly price of each service for the dealer, in dollars. Free services may be missing. */
export type PriceList = Readonly<Partial<Record<PriceKey, number>>>;

export const PricingAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/DealerCharges/list/:dealer_id',
  actions: {
    getPricing: get<PriceList>(),
  },
});

/** One of the two receivers for the events of systems that were sold in a store. */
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

/** A secure id. With its token a central station can watch the cameras during an alarm, and do nothing else. */
export interface MasterIdentifier {
  id: number;
  dealer_id: number;
  name: string;
  active: boolean;
  primary: boolean;
  /** Only sent to users who may edit systems. */
  authentication_token?: string;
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
  /** The number of the account for cellular service. Digits only. */
  dealer_code: string | null;
  /** The key of the licence for cellular service. Digits only. */
  velsor_license: string | null;
  cms_account_number: string | null;
  allow_billing: boolean;
  allow_log_in_as_customer: boolean;
  allow_loftvane: boolean;
  /** The older name of `allow_loftvane`. */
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

/** The body of a save. The dealer's lists have other names there. */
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
  /** 1 to 99, unique for the dealer. It is the account prefix of the systems that report to this receiver. */
  receiver_number: number;
  name: string;
  description: string | null;
  ip_address: string;
  ip_port: number;
}

export const DealerV2API = resource({
  base: 'apiUrl',
  path: '/v2/dealers/:dealer_id/:customers',
  actions: {
    index: get<Wrapped<'customer', Customer>[]>({ customers: 'customers' }, { list: true }),
    show: get<Wrapped<'dealer', Dealer>>(),
    update: put<Wrapped<'dealer', Dealer>, DealerBody>({ dealer_id: '@dealer_id' }),
    create: post<Wrapped<'dealer', Dealer>, DealerBody>(),
    new: get<Wrapped<'dealer', Partial<Dealer>>>({ dealer_id: 'new' }),
    indexDealers: get<Wrapped<'dealer', Dealer>[], 'page' | 'page_size'>(undefined, { list: true }),
  },
});

/** No caller yet. */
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

export const DealerReceiversAPI = resource({
  base: 'apiUrl',
  path: '/v2/:route/:dealer_id/receivers/:receiver_id',
  actions: {
    index: get<Wrapped<'receiver', Receiver>[], 'page_size'>(undefined, { list: true }),
    new: get<Wrapped<'receiver', Partial<Receiver>>>(),
    create: post<Wrapped<'receiver', Receiver>, Partial<Receiver>>(),
    update: patch<Wrapped<'receiver', Receiver>, Partial<Receiver>>(),
    destroy: del(['receiver_id']),
  },
});
