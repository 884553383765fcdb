import type { Amount } from '@/common/lib/money';
import type { DealerCharge } from './billing';
import { del, get, post, put, resource, type Wrapped } from './resource';

type YesOrNo = 'Y' | 'N';

/** The dealer's defaults for systems with monitoring on demand. */
export interface CommunicationOptions {
  Id: number;
  DealerId: number;
  DealerEmail: string | null;
  alarms1: YesOrNo;
  supv_trbl1: YesOrNo;
  net_trbl: YesOrNo;
  o_c_user1: YesOrNo;
  test_timr1: YesOrNo;
  /** The price in the company store. */
  CSDealerChargeId: number | null;
}

export const OnDemandTierAPI = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/pod/:action/:type/:dealer_id/:id/:new',
  actions: {
    showOnDemandPricing: get<DealerCharge[]>({ action: 'DealerCharges', type: 'dealer' }, { list: true }),
    createOnDemandPricingTier: post<DealerCharge, DealerCharge>({ action: 'DealerCharges' }),
    updateOnDemandPricingTier: put<DealerCharge, DealerCharge>({ action: 'DealerCharges', id: '@Id' }),
    showCommunicationOptions: get<CommunicationOptions>({ action: 'DealerODDefault', type: 'dealer' }),
    updateCommunicationOptions: put<CommunicationOptions, CommunicationOptions>({
      action: 'DealerODDefault',
      id: '@Id',
    }),
    newDealerCharge: get<DealerCharge>({ action: 'DealerCharges', type: 'dealer', new: 'new' }),
  },
});

/** A panel's settings for monitoring on demand: whether it is allowed, its price, and who is notified. */
export interface PanelOnDemand {
  /** Given by the cloud. */
  Id?: number;
  PanelId: number;
  DealerId: number;
  DealerChargesId: number;
  CanPOD: boolean;
  CustomerEmail: string | null;
  /** Data about the communication, as JSON text. Sent back unchanged. */
  Settings?: string | null;
  DealerCharges?: DealerCharge;
}

export const PanelOD = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/pod/PanelOD/:panel/:id',
  actions: {
    get: get<PanelOnDemand>({ panel: 'panel' }),
    update: put<PanelOnDemand, PanelOnDemand>(),
    save: post<PanelOnDemand, PanelOnDemand>(),
  },
});

/** The two channels in which a dealer sells: the store, and the app of its sales staff. */
export type Channel = 'costore' | 'pellora';

/**
 * A dealer's sales settings. Both channels share this record: fields that begin with `sales_app` belong to the sales
 * app.
 */
export interface StoreSettings {
  /** The dealer's id. */
  velsor_id: number;
  domain: string | null;
  /** Get an e-mail for every order. */
  email: string | null;
  sales_app_email: string | null;
  /** Only the maker's staff can change this field and the next one. */
  cms_account_number: string | null;
  kvr_sales_app: boolean;
  /** Printed on the shipping receipt. */
  bol_comment: string | null;
  sales_app_bol_comment: string | null;
  ga_tracking_code: string | null;
  /** The discount that the sales staff may give on hardware. */
  sales_app_discount_type: `sales_app_discount_${'percent' | 'dollar' | 'disabled'}` | null;
  /** 12.5 is 12.5 %. */
  sales_app_max_hardware_discount: Amount;
  sales_app_max_dollar_discount: Amount;
  require_company_store_order_approval: boolean;
  require_sales_app_order_approval: boolean;
  /** The receiver for systems that were sold: 0 to 99, with two digits. */
  receiver_number: string | null;
  sales_app_receiver_number: string | null;
  /** The first account number for these systems. */
  account_range: string | null;
  sales_app_account_range: string | null;
  customer_name_convention: string | null;
  sales_app_customer_name_convention: string | null;
  sell_yard_sign: boolean;
  yard_sign_company_email: string | null;
  theme_name: string | null;
  custom_banner_html_enabled: boolean;
  custom_banner_html: string | null;
  pro_installation_available: boolean;
  pro_installation_price: Amount;
  /** Miles. */
  pro_installation_distance: number | string | null;
  display_pro_installation_terms: boolean;
  pro_installation_terms: string | null;
  /** The unit of the contracts' discounts. Empty means percent. */
  discount_type: 'percent' | 'dollar' | null;
  company_store_monitoring_terms: string | null;
  sales_app_monitoring_terms: string | null;
  /** Codes of states: where the store sells, and where the dealer charges sales tax. */
  sales_states: string[];
  sales_tax_states: string[];
}

export interface StoreSettingsAnswer {
  dealer: StoreSettings;
  /** The choices for the two settings. */
  customer_name_conventions: string[];
  themes: string[];
}

/** An article of a channel. The dealer sets whether it is offered, and its price. */
export interface StoreItem {
  part_number: string;
  /** The category "Packages" contains the packages. */
  category: string;
  /** The package that it belongs to. */
  subcategory?: string;
  name?: string;
  description?: string;
  /** Name and description of a package. */
  tw_name?: string;
  tw_description?: string;
  /** The price that the dealer pays. */
  dealer_cost?: number;
  price: Amount;
  available: boolean;
  highlight?: boolean;
  package_item_details?: { readonly part_number: string }[];
}

/** An article or a monthly charge of the dealer's own. */
export interface CustomItemRecord {
  id?: number;
  title: string | null;
  /** Per month, if this is a monthly charge. */
  price: Amount;
  available: boolean | null;
  billing_type: 'once' | 'recurring' | null;
  /** Monthly charges are never taxed. */
  sales_tax_type: string;
  /** The channel: "sales_app" or another one. */
  application?: string;
}

export interface CustomItemsAnswer {
  custom_items: CustomItemRecord[];
  billing_types: string[];
  sales_tax_types: string[];
}

/** A contract for monitoring, sold with a system. There is at most one for each term. */
export interface MonitoringContractRecord {
  id: number | null;
  available: boolean;
  /** Months; 0 on demand. */
  length_of_service: number | null;
  /** In dollars per month, like the additions. */
  base_price: Amount;
  additional_automation: Amount;
  additional_cameras: Amount;
  additional_cellular: Amount;
  on_demand?: boolean;
  /** The store's discount on the hardware, in percent or dollars, as the settings say. */
  hardware_discount?: Amount;
  hardware_discount_in_dollars?: Amount;
}

/** A place from which installers start. */
export interface InstallCenterRecord {
  id?: number;
  business_name: string;
  address1: string;
  address2?: string | null;
  city: string;
  state: string;
  postal_code: string;
  phone: string;
}

type Items = { items: StoreItem[] };
type Contract = Wrapped<'monitoring_contract', MonitoringContractRecord>;
type Contracts = { monitoring_contracts: MonitoringContractRecord[] };
type Center = Wrapped<'installation_center', InstallCenterRecord>;
type CustomItemAnswer = Wrapped<'custom_item', CustomItemRecord>;

export const CompanyStoreAPI = resource({
  base: 'companyStoreApiUrl',
  path: '/api/v1/dealers/:dealer_id/:url_suffix/:item_id/:url_suffix_2',
  actions: {
    showDealer: get<StoreSettingsAnswer>(),
    updateDealer: put<StoreSettingsAnswer, Wrapped<'dealer', StoreSettings>>(),
    showDealerItems: get<Items>({ url_suffix: 'items' }),
    updateItem: put<Items, Items>({ url_suffix: 'items' }),
    createContract: post<Contract, Contract>({ url_suffix: 'monitoring_contracts' }),
    indexContracts: get<Contracts>({ url_suffix: 'monitoring_contracts', all: true }),
    showContract: get({ url_suffix: 'monitoring_contracts' }),
    updateContract: put<Contract, Contract>({ url_suffix: 'monitoring_contracts' }),
    createAgreement: post({
      dealer_id: '@dealer_id',
      url_suffix: 'monitoring_contracts',
      item_id: '@item_id',
      url_suffix_2: 'contract',
    }),
    showAgreement: get({ url_suffix: 'monitoring_contracts', url_suffix_2: 'contract' }),
    createInstallCenter: post<Center, Center>({ url_suffix: 'installation_centers' }),
    destroyInstallCenter: del(undefined, { url_suffix: 'installation_centers' }),
    indexInstallCenters: get<{ installation_centers: InstallCenterRecord[] }>({ url_suffix: 'installation_centers' }),
    showInstallCenter: get<Center>({ url_suffix: 'installation_centers' }),
    updateInstallCenter: put<Center, InstallCenterRecord>({ url_suffix: 'installation_centers' }),
    showSalesAppItems: get<Items>({ url_suffix: 'sales_app_items' }),
    updateSalesAppItems: put<Items, Items>({ url_suffix: 'sales_app_items' }),
    createCustomItem: post<CustomItemAnswer, CustomItemAnswer>({ url_suffix: 'custom_items' }),
    indexCustomItems: get<CustomItemsAnswer>({ url_suffix: 'custom_items' }),
    updateCustomItem: put<CustomItemAnswer, CustomItemRecord>({ url_suffix: 'custom_items' }),
    deleteCustomItem: del(undefined, { url_suffix: 'custom_items' }),
    createSalesAppContract: post<Contract, Contract>({ url_suffix: 'sales_app_monitoring_contracts' }),
    indexSalesAppContracts: get<Contracts>({ url_suffix: 'sales_app_monitoring_contracts' }),
    showSalesAppContract: get({ url_suffix: 'sales_app_monitoring_contracts' }),
    updateSalesAppContract: put<Contract, Contract>({ url_suffix: 'sales_app_monitoring_contracts' }),
  },
});

/** The state of the account that receives the payments for the dealer's sales. */
export interface PaymentAccount {
  dealer: { velsor_id: number; stripe_connected: boolean };
}

export const PaymentServiceAPI = resource({
  base: 'paymentServiceApiUrl',
  path: '/api/v1/dealers/:dealer_id',
  actions: {
    /** Fails with 404 if no account was connected yet. */
    show: get<PaymentAccount>(),
  },
});
