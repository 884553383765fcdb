/*
 * Reads and changes a dealer's store settings, for both channels at once. A PUT merges the sent
 * fields into a copy, checks it against the stored settings, and then writes it back into the
 * stored object. The account number is the exception: it lives in the dealer's record, and both
 * routes add it through answer().
 */
import type { StoreSettings, StoreSettingsAnswer } from '@/common/api/store';
import { STATE_CODES } from '@/common/config/regions';
import type { Dealer } from '@/common/api/dealers';
import { editedSeller, viewedSeller } from '../access/selling';
import { type Call, routeGroup, sentOf } from '../access/service';
import { atMost, between, check, isDigits, isEmail, oneOf, required, applyFields } from '../core/records';
import { type StoredSettings, NAME_CONVENTIONS, settingsOf, THEMES } from '../world/store/settings';

const service = routeGroup();
const PATH = '/api/v1/dealers/:dealer';

const answer = (call: Call, { id, cms_account_number }: Dealer) =>
  call.json({
    dealer: { ...settingsOf(call.var.world, id), cms_account_number },
    customer_name_conventions: NAME_CONVENTIONS,
    themes: THEMES,
  } satisfies StoreSettingsAnswer);

service.get(PATH, (call) => answer(call, viewedSeller(call)));

/**
 * Returns false when all codes are states, and a message otherwise. hasOwn keeps inherited names
 * such as toString from passing as a state.
 */
const areStates = (codes: unknown) =>
  !(codes as unknown[]).every((code) => typeof code === 'string' && Object.hasOwn(STATE_CODES, code)) &&
  'has what is no state';

/**
 * Checks the settings. Those of a channel that was never set up may be empty, but what was set once can't be removed.
 */
function checked(settings: StoredSettings, before: StoredSettings): StoredSettings {
  // With 12 stored as receiver_number, an empty one is refused; with null stored, it may stay
  // empty.
  const kept = (name: keyof StoredSettings) => (before[name] === null ? [] : [required]);
  const receiver = [isDigits, between(0, 99)];
  const accounts = [isDigits, between(0, 65_535)];
  const convention = [oneOf(null, '', ...NAME_CONVENTIONS)];
  check(settings, {
    email: [...kept('email'), isEmail],
    sales_app_email: [...kept('sales_app_email'), isEmail],
    yard_sign_company_email: [isEmail, ...(settings.sell_yard_sign ? [required] : [])],
    ga_tracking_code: [atMost(100)],
    sales_app_discount_type: [
      oneOf(null, ...['percent', 'dollar', 'disabled'].map((type) => `sales_app_discount_${type}`)),
    ],
    sales_app_max_hardware_discount: [between(0.01, 100)],
    sales_app_max_dollar_discount: [between(1, 999_999.99)],
    receiver_number: [...kept('receiver_number'), ...receiver],
    sales_app_receiver_number: [...kept('sales_app_receiver_number'), ...receiver],
    account_range: [...kept('account_range'), ...accounts],
    sales_app_account_range: [...kept('sales_app_account_range'), ...accounts],
    customer_name_convention: convention,
    sales_app_customer_name_convention: convention,
    theme_name: [oneOf(null, '', ...THEMES)],
    pro_installation_price: [between(0, 999_999.99)],
    pro_installation_distance: [between(0, 9999)],
    discount_type: [oneOf(null, '', 'percent', 'dollar')],
    sales_states: [areStates],
    sales_tax_states: [areStates],
  });
  return settings;
}

service.put(PATH, async (call) => {
  const { world, caller } = call.var;
  const dealer = editedSeller(call, 'costore', 'pellora');
  const before = settingsOf(world, dealer.id);
  const sent = await sentOf<StoreSettings>(call, 'dealer');
  const fixed = ['velsor_id', 'domain', ...(caller.isStaff ? [] : (['kvr_sales_app'] as const))] as const;
  // before is both what checked() compares with and the object written to, so the write has to
  // come last. A failed check leaves it unchanged.
  Object.assign(before, checked(applyFields({ ...before }, sent, fixed), before));
  // Reached only when the settings have passed. A number sent by a caller who isn't staff is
  // ignored without an error.
  if (caller.isStaff && sent.cms_account_number !== undefined) dealer.cms_account_number = sent.cms_account_number;
  return answer(call, dealer);
});

export default service;
