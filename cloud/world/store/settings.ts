/*
 * Keeps the store settings of each dealer in a map that belongs to the world. One dealer starts
 * with a filled record; others get an empty one the first time they are looked up. The records
 * steer other modules: orders take discount, tax states and installation price from them, and
 * shipping takes the name convention, account range and receiver number.
 */
import type { StoreSettings } from '@/common/api/store';
import type { World } from '../../core/world';

/**
 * Shipping compares a dealer's choice with the text "Last, First", so the wording must stay the
 * same in both places.
 */
export const NAME_CONVENTIONS = ['Last, First', 'First Last'];
export const THEMES = ['Classic', 'Modern', 'Night'];
/** The sales tax in the states where the dealer charges it. */
export const SALES_TAX = 0.08;

/** The settings without the number that the maker gives a dealer, which is stored in the dealer's own record. */
export type StoredSettings = Omit<StoreSettings, 'cms_account_number'>;

/**
 * Every field is present, so readers meet null and not undefined. A new object with new arrays is
 * made per call, which keeps one dealer's states out of another's.
 */
const blank = (velsor_id: number): StoredSettings => ({
  velsor_id,
  domain: null,
  email: null,
  sales_app_email: null,
  kvr_sales_app: false,
  bol_comment: null,
  sales_app_bol_comment: null,
  ga_tracking_code: null,
  sales_app_discount_type: null,
  sales_app_max_hardware_discount: null,
  sales_app_max_dollar_discount: null,
  require_company_store_order_approval: false,
  require_sales_app_order_approval: false,
  receiver_number: null,
  sales_app_receiver_number: null,
  account_range: null,
  sales_app_account_range: null,
  customer_name_convention: null,
  sales_app_customer_name_convention: null,
  sell_yard_sign: false,
  yard_sign_company_email: null,
  theme_name: null,
  custom_banner_html_enabled: false,
  custom_banner_html: null,
  pro_installation_available: false,
  pro_installation_price: null,
  pro_installation_distance: null,
  display_pro_installation_terms: false,
  pro_installation_terms: null,
  discount_type: null,
  company_store_monitoring_terms: null,
  sales_app_monitoring_terms: null,
  sales_states: [],
  sales_tax_states: [],
});

/**
 * Spread over the blank record, so fields not named here keep their empty values. Oregon is a
 * sales state but not a tax state, so orders from there carry no tax. The account ranges are text
 * that shipping turns into the number where its search starts, here 9000 for the store and 9500
 * for the sales app.
 */
const NORTHSTAR: StoredSettings = {
  ...blank(741),
  domain: 'store.northstar.example.com',
  email: 'store@example.com',
  sales_app_email: 'sales@example.com',
  bol_comment: 'Thank you for choosing Northstar.',
  sales_app_bol_comment: 'Thank you for choosing Northstar.',
  sales_app_discount_type: 'sales_app_discount_percent',
  sales_app_max_hardware_discount: 10,
  require_company_store_order_approval: true,
  receiver_number: '01',
  sales_app_receiver_number: '01',
  account_range: '9000',
  sales_app_account_range: '9500',
  customer_name_convention: 'First Last',
  sales_app_customer_name_convention: 'First Last',
  theme_name: 'Classic',
  pro_installation_available: true,
  pro_installation_price: 99,
  pro_installation_distance: 50,
  discount_type: 'percent',
  company_store_monitoring_terms: 'Monitoring goes on from month to month after the first term.',
  sales_app_monitoring_terms: 'Monitoring goes on from month to month after the first term.',
  sales_states: ['OR', 'WA', 'CA'],
  sales_tax_states: ['WA', 'CA'],
};

/**
 * The clone copies the arrays too, so a change in one world leaves the template, and with it other
 * worlds, as it was.
 */
const settings = () => new Map<number, StoredSettings>([[741, structuredClone(NORTHSTAR)]]);

/** Every dealer has settings, even if it sells nothing. */
export function settingsOf(world: World, dealerId: number): StoredSettings {
  const all = world.of(settings);
  // Whether such a dealer exists isn't checked here; any id gets a record.
  const found = all.get(dealerId) ?? blank(dealerId);
  // Storing the blank record before returning it lets callers change its fields and find them
  // again on the next call.
  all.set(dealerId, found);
  return found;
}
