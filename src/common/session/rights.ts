/*
 * Lists what a user may do in one table, where an entry combines up to three parts: groups of
 * roles, keys of the custom role and a condition on the session. The conditions are functions that
 * read the session passed to them at each call, so an answer follows the current dealer, panel and
 * system. The small helpers before the table make conditions that several entries share. The
 * `satisfies` at its end checks the entries against `Right` but keeps their exact names, so types
 * can be derived from them.
 */
import type { RoleKey } from '@/common/api/role-keys';
import { ACCOUNTING_REPORTS, KEYPAD_BANNER_SEND, NEWS_ITEMS } from '@/common/config/features';
import { isProgrammable, hasZNSchedules, isZQ580Family } from '@/common/config/panel-models';
import { hasSystemTests, type PanelFacts } from './panel-support';

/** Groups of roles that can be given a right. */
export type RoleSet =
  | 'dealerAdmin'
  | 'operator'
  | 'technician'
  | 'salesManager'
  | 'accountant'
  | 'dealerStaff'
  | 'makerAdmin'
  | 'techSupport'
  | 'customerSupport'
  | 'makerStaff'
  | 'parentOnChild';

/** The parts of the session that the conditions below use. */
interface Session {
  /**
   * May be missing, and `isListed` then answers false, so rights that depend on a list of
   * addresses are refused.
   */
  readonly email?: string;
  readonly dealer_id: number | null;
  /**
   * Takes `canViewRemoteUpdate` away for as long as it is true, so that right can come and go
   * while the user stays the same.
   */
  readonly isBusy: boolean;
  /**
   * This and `canProgramFull` arrive as finished answers. The table only reads them, each for one
   * right, and does not work out which panels qualify.
   */
  readonly canProgramFast: boolean;
  readonly canProgramFull: boolean;
  /**
   * Missing when there is no current panel. Conditions on the panel must accept that, as
   * `onModelThat` does with its optional access.
   */
  readonly activePanel?: PanelFacts;
  /**
   * The record is partial: a permission that was never set reads as undefined, not false. Compare
   * with `=== true` where a plain boolean is needed.
   */
  readonly user?: { readonly customRole?: { readonly user_auth_permissions: Partial<Record<RoleKey, boolean>> } };
  /**
   * Each step down to the setting is optional, so a condition has to reach it with `?.` and treat
   * undefined as off.
   */
  readonly controlSystem?: { readonly services_manager?: { readonly store_user_codes?: boolean } };
  /** Whether a feature of the current dealer is on. */
  hasFeature(flag: string): boolean;
  isAdmin(): boolean;
  isTechSupport(): boolean;
  isAccountant(): boolean;
  /**
   * Easily confused with the next method, whose name differs by one "Not". This one guards the
   * default programming, the other one the bulk update and the remote update dashboard.
   */
  notParentDealerOnSelf(): boolean;
  notParentDealerNotOnSelf(): boolean;
  /**
   * An alternative to the feature `allow_billing`, not an addition to it: `mayBill` is content
   * with either.
   */
  parentDealerOnChildAndCanViewInvoices(): boolean;
  activePanelSupportsUpdate(): boolean;
}

/**
 * The parts narrow each other, so a part that is left out restricts nothing. An entry with keys
 * but no roles, such as `canViewAutomation`, leaves the choice to the custom role alone.
 */
export interface Right {
  /** The user must belong to one of these groups. Without any, everybody has the right, even without signing in. */
  readonly roles?: readonly RoleSet[];
  /** The user's custom role must allow all of these, if there is one. */
  readonly keys?: readonly RoleKey[];
  /**
   * A further condition, for what roles and keys can't express. It gets only the members in
   * `Session`, so a condition that needs more of the session has to extend that interface first.
   * In entries without roles it must also cope with a session that has no user.
   */
  readonly also?: (session: Session) => boolean;
}

/**
 * Turns a test of a model's name into a condition on the session. The outer call runs once, when
 * the table is built; the inner function reads the panel at each check, so the right follows a
 * change of panel. Without a panel the test is called with undefined and has to give the answer
 * for that itself.
 */
const onModelThat =
  (fits: (model?: string | null) => boolean) =>
  ({ activePanel }: Session) =>
    fits(activePanel?.hardware_model);
/**
 * Compares the whole address exactly, upper and lower case included, so an entry in the list must
 * be spelt just as the session holds it.
 */
const isListed = ({ email }: Session, list: readonly string[]) => email !== undefined && list.includes(email);
/**
 * Shared by the rights to see invoices, pricing and the cellular sunset. A parent dealer working
 * on a child can pass even if the feature is off for the current dealer, since the second test is
 * asked whenever the first fails.
 */
const mayBill = (s: Session) => s.hasFeature('allow_billing') || s.parentDealerOnChildAndCanViewInvoices();
/**
 * Orders can come from the store or from the sales app, so one of the two features is enough to
 * see or approve them.
 */
const sells = (s: Session) => s.hasFeature('company_store') || s.hasFeature('sales_app_allowed');

/** All rights. Each is a method of `UserService`: `UserService.canEditCustomers()`. */
export const RIGHTS = {
  canCreateTempDealerCustomerUser: {
    roles: ['dealerAdmin', 'parentOnChild'],
    keys: ['temp_customer_user_view'],
    // The feature belongs to the dealer, so with it off even a dealer's administrator whose custom
    // role has the key is refused. `enabledLoginAsCustomer` asks for the same feature without
    // looking at the user.
    also: (s) => s.hasFeature('allow_log_in_as_customer'),
  },
  canViewSensorReset: { roles: ['dealerAdmin'], keys: ['sensor_reset_view'] },
  canViewPromoDepot: { roles: ['makerStaff', 'dealerStaff'], keys: ['promo_depot_view'] },
  canViewBulkUpdate: { keys: ['bulk_update_view'], also: (s) => !s.isTechSupport() && s.notParentDealerNotOnSelf() },
  canViewTechLocator: { roles: ['dealerAdmin', 'makerAdmin'], also: (s) => s.hasFeature('tech_locations') },
  canViewRemoteUpdateDashboard: { keys: ['remote_update_dashboard_view'], also: (s) => s.notParentDealerNotOnSelf() },
  canViewMassProgramming: { roles: ['dealerAdmin', 'makerAdmin'], keys: ['mass_programming_view'] },
  canArmSystem: { roles: ['dealerAdmin'], keys: ['arming'] },
  canViewPrintProgramming: { roles: ['dealerAdmin', 'makerAdmin', 'techSupport'], keys: ['print_programming_view'] },
  canViewServiceRequests: { roles: ['dealerAdmin', 'makerAdmin'], keys: ['service_request_dashboard_view'] },
  canViewDefaultProgramming: {
    roles: ['makerStaff', 'dealerAdmin'],
    keys: ['default_programming_view'],
    // Applies to both groups above, not just to the dealer's administrator: the groups are
    // alternatives, but the condition must hold as well.
    also: (s) => s.notParentDealerOnSelf(),
  },
  canViewRemoteUpdate: { keys: ['remote_update_view'], also: (s) => !s.isBusy },
  canViewReceivers: { roles: ['makerStaff', 'dealerAdmin'], keys: ['receivers_view'] },
  canViewSystemAnalytics: { keys: ['system_analytics_view'] },
  canViewReportingAnalytics: { keys: ['reporting_analytics_view'] },
  canViewCustomers: { roles: ['makerAdmin', 'dealerStaff', 'techSupport'], keys: ['customers_view'] },
  canEditCustomers: { roles: ['makerAdmin', 'dealerStaff'], keys: ['customers_edit'] },
  canAddCustomers: { roles: ['makerAdmin', 'dealerStaff'], keys: ['customers_add'] },
  canDeleteCustomers: { roles: ['makerAdmin', 'dealerAdmin'], keys: ['customers_delete'] },
  canViewCustomersList: { keys: ['customers_list_view', 'customers_view'] },
  canViewSystems: { roles: ['makerAdmin', 'dealerStaff', 'techSupport'], keys: ['systems_view'] },
  canEditSystems: { roles: ['makerAdmin', 'dealerStaff'], keys: ['systems_edit'] },
  canAddSystems: { roles: ['makerAdmin', 'dealerStaff'], keys: ['systems_add'] },
  canDeleteSystems: { roles: ['makerAdmin', 'dealerAdmin'], keys: ['systems_delete'] },
  canViewAutomation: { keys: ['automation_view'] },
  canViewIncludedFeatures: { keys: ['included_features_view'] },
  canEditIncludedFeatures: { keys: ['included_features_edit'] },
  canViewAddOnFeatures: { keys: ['add_on_features_view'] },
  canEditAddOnFeatures: { keys: ['add_on_features_edit'] },
  canViewCellular: { keys: ['cellular_view'] },
  canActivateCellular: { keys: ['cellular_activate'] },
  canDeactivateCellular: { keys: ['cellular_deactivate'] },
  canViewUsers: { roles: ['makerAdmin', 'dealerStaff', 'techSupport'], keys: ['app_users_view'] },
  canCreateUsers: { roles: ['makerAdmin', 'dealerStaff'], keys: ['app_users_add'] },
  canEditUsers: { roles: ['makerAdmin', 'dealerAdmin', 'technician'], keys: ['app_users_edit'] },
  canDeleteUsers: { roles: ['makerAdmin', 'dealerAdmin', 'technician'], keys: ['app_users_delete'] },
  canMergeUsers: { roles: ['dealerAdmin'] },
  canResetAccess: { roles: ['makerAdmin', 'dealerStaff', 'techSupport'] },
  canCreatePersonnel: {
    roles: ['makerAdmin', 'dealerAdmin', 'techSupport', 'customerSupport'],
    keys: ['personnel_edit'],
  },
  canViewPersonnel: {
    roles: ['makerAdmin', 'dealerAdmin', 'techSupport', 'customerSupport'],
    keys: ['personnel_view'],
  },
  canEditPersonnel: {
    roles: ['makerAdmin', 'dealerAdmin', 'techSupport', 'customerSupport'],
    keys: ['personnel_edit'],
  },
  canDeletePersonnel: {
    roles: ['makerAdmin', 'dealerAdmin', 'techSupport', 'customerSupport'],
    keys: ['personnel_delete'],
  },
  canViewVideoDevice: { roles: ['makerAdmin', 'dealerStaff', 'techSupport'], keys: ['systems_view'] },
  canCreateVideoDevice: { roles: ['makerAdmin', 'dealerStaff', 'techSupport'], keys: ['systems_add'] },
  canEditVideoDevice: { roles: ['makerAdmin', 'dealerStaff'], keys: ['systems_edit'] },
  canDeleteVideoDevice: { roles: ['makerAdmin', 'dealerAdmin'], keys: ['systems_delete'] },
  canUpdateHikDoorbellFirmware: { roles: ['dealerStaff'], keys: ['systems_edit'] },
  canAddCameras: { roles: ['makerAdmin', 'dealerStaff'] },
  canTestCameras: { roles: ['makerAdmin', 'dealerStaff', 'techSupport'] },
  canFastProgramPanel: {
    roles: ['makerAdmin', 'dealerStaff', 'techSupport'],
    keys: ['programming_view'],
    // Groups and key are the same as for `canProgramFullPanel`; only this value of the session
    // tells the two apart. A user can therefore have both rights, one or neither, depending on the
    // session.
    also: (s) => s.canProgramFast,
  },
  canProgramFullPanel: {
    roles: ['makerAdmin', 'dealerStaff', 'techSupport'],
    keys: ['programming_view'],
    // Does not imply the fast way of programming, nor the other way round. `canViewProgramming` is
    // wider than both, as it asks for the key alone.
    also: (s) => s.canProgramFull,
  },
  canViewProgramming: { keys: ['programming_view'] },
  canEditProgramming: { keys: ['programming_edit'] },
  canAddProgramming: { keys: ['programming_add'] },
  canDeleteProgramming: { keys: ['programming_delete'] },
  canUtilizeTechTools: { keys: ['tech_tools'] },
  canEditZNSchedules: {
    roles: ['makerAdmin', 'dealerStaff'],
    keys: ['schedules_edit'],
    also: onModelThat(hasZNSchedules),
  },
  canEditZQSchedules: {
    roles: ['makerAdmin', 'dealerStaff'],
    keys: ['schedules_edit'],
    also: onModelThat(isZQ580Family),
  },
  canViewZNSchedules: {
    roles: ['makerAdmin', 'dealerStaff'],
    keys: ['schedules_view'],
    also: onModelThat(hasZNSchedules),
  },
  canViewZQSchedules: {
    roles: ['makerAdmin', 'dealerStaff'],
    keys: ['schedules_view'],
    also: onModelThat(isZQ580Family),
  },
  canViewUserCodes: {
    roles: ['makerAdmin', 'dealerStaff'],
    keys: ['user_codes_view'],
    also: onModelThat(isProgrammable),
  },
  canEditUserCodes: {
    roles: ['makerAdmin', 'dealerStaff'],
    keys: ['user_codes_edit'],
    also: onModelThat(isProgrammable),
  },
  canRevealUserCodes: {
    roles: ['dealerAdmin'],
    keys: ['user_codes_reveal'],
    // Two switches must be on: the dealer's feature and the setting of the current system. With
    // the feature on but no system open, the chain gives undefined, and `undefined === true` is
    // false, so the codes stay hidden.
    also: (s) => s.hasFeature('store_user_codes') && s.controlSystem?.services_manager?.store_user_codes === true,
  },
  canRunPanelTests: { roles: ['makerAdmin', 'dealerStaff'], also: (s) => hasSystemTests(s.activePanel) },
  canMoveSystems: { roles: ['makerAdmin', 'dealerAdmin'], keys: ['move_systems'] },
  canEditProfiles: {
    roles: ['makerAdmin', 'dealerStaff'],
    keys: ['profiles_edit'],
    also: onModelThat(isZQ580Family),
  },
  canViewProfiles: {
    roles: ['makerAdmin', 'dealerStaff'],
    keys: ['profiles_view'],
    also: onModelThat(isZQ580Family),
  },
  canReport: { roles: ['dealerStaff'] },
  /** For screens without a current system. `canUpdatePanel` also checks the panel. */
  canUpdateFirmware: { roles: ['makerAdmin', 'dealerStaff'] },
  canUpdatePanel: { roles: ['makerAdmin', 'dealerStaff'], also: (s) => s.activePanelSupportsUpdate() },
  canMonitorOnDemand: { roles: ['makerAdmin', 'dealerStaff'] },
  canEditNewsItems: { roles: ['makerStaff'], also: (s) => isListed(s, NEWS_ITEMS.NewsItemsUsers) },
  canViewDealerStore: { roles: ['makerStaff', 'dealerAdmin'], also: (s) => s.hasFeature('company_store') },
  canEditDealerStore: { roles: ['makerStaff', 'dealerAdmin'], also: (s) => s.hasFeature('company_store') },
  canDeleteDealerStore: { roles: ['makerStaff', 'dealerAdmin'], also: (s) => s.hasFeature('company_store') },
  canViewDealerSettings: { roles: ['makerStaff', 'dealerStaff'], keys: ['dealer_settings_view'] },
  canEditDealerSettings: { roles: ['makerStaff', 'dealerAdmin'] },
  canDeleteDealerSettings: { roles: ['makerStaff', 'dealerAdmin'] },
  canViewSalesApp: { roles: ['makerStaff', 'dealerAdmin'], also: (s) => s.hasFeature('sales_app_allowed') },
  canEditSalesApp: { roles: ['makerStaff', 'dealerAdmin'], also: (s) => s.hasFeature('sales_app_allowed') },
  canDeleteSalesApp: { roles: ['makerStaff', 'dealerAdmin'], also: (s) => s.hasFeature('sales_app_allowed') },
  canEditOnDemandPricing: { roles: ['makerStaff', 'dealerAdmin'] },
  canViewOnDemandPricing: { roles: ['makerStaff', 'dealerAdmin'] },
  canViewDealerInvoices: { roles: ['dealerAdmin', 'makerStaff', 'accountant'], keys: ['billing_view'], also: mayBill },
  canViewVelsorStats: { roles: ['makerAdmin'] },
  canViewVelsorPricing: { roles: ['dealerAdmin', 'makerStaff', 'accountant'], keys: ['billing_view'], also: mayBill },
  canMakeDealerPayments: { roles: ['dealerAdmin'], keys: ['create_payments'] },
  canViewUserSettingsPage: { also: (s) => !s.isAccountant() },
  canViewCellularSunset: { roles: ['makerStaff', 'dealerStaff'], keys: ['cellular_sunset_view'], also: mayBill },
  canViewCustomerReferralTab: { roles: ['makerStaff', 'dealerAdmin'], also: (s) => s.hasFeature('customer_referral') },
  canViewCustomerReferralDashboard: { roles: ['makerStaff', 'dealerAdmin'] },
  canViewCustomerCampaignEmailTab: { roles: ['makerStaff', 'dealerAdmin'] },
  enforceIpWhitelist: {
    roles: ['dealerAdmin'],
    // Read here and not listed under `keys`, because keys only count if the user has a custom
    // role. As a key it would hold for an administrator without such a role; here a missing role
    // gives undefined, so the whitelist is enforced only where it is set explicitly.
    also: (s) => s.user?.customRole?.user_auth_permissions.enforce_ip_whitelist === true,
  },
  enabledIpWhitelist: { also: (s) => s.hasFeature('ip_whitelist_enabled') },
  enabledCompanyStore: { also: (s) => s.hasFeature('company_store') },
  enabledSalesApp: { also: (s) => s.hasFeature('sales_app_allowed') },
  enabledOnDemand: { also: (s) => s.hasFeature('on_demand_allowed') },
  enabledCustomApp: { also: (s) => s.hasFeature('custom_app') },
  enabledIntegrations: { also: (s) => s.hasFeature('integrationsEnabled') },
  enabledLoginAsCustomer: { also: (s) => s.hasFeature('allow_log_in_as_customer') },
  enabledCustomerReferral: { also: (s) => s.hasFeature('customer_referral') },
  canViewIntegrations: {
    roles: ['makerStaff', 'dealerAdmin'],
    // Being an admin stands in for the feature only, not for the groups above. With the feature
    // off, `isAdmin()` true and a user in `makerStaff`, the right is given; `enabledIntegrations`
    // would still say no.
    also: (s) => s.hasFeature('integrationsEnabled') || s.isAdmin(),
  },
  canViewOrderDetails: { roles: ['makerStaff', 'dealerAdmin', 'salesManager', 'operator'], also: sells },
  canApproveOrders: { roles: ['dealerAdmin', 'salesManager', 'operator'], also: sells },
  canChangeOwnPassword: { roles: ['makerAdmin', 'techSupport', 'dealerAdmin'] },
  canUpdateModemFirmware: { roles: ['makerAdmin'] },
  canViewSystemNotesImages: { roles: ['dealerStaff'], keys: ['systems_view'] },
  canEditSystemNotesImages: { roles: ['dealerStaff'], keys: ['systems_edit'] },
  canSendClearHarbrookBanner: {
    roles: ['operator', 'dealerAdmin'],
    // `includes` compares without converting, so an id held as text would never match a number:
    // '741' becomes 741 first. A dealer id of null becomes 0 and matches only if the list holds 0.
    also: (s) => KEYPAD_BANNER_SEND.DEALERS.includes(Number(s.dealer_id)),
  },
  canViewBusinessAnalytics: { roles: ['dealerAdmin', 'makerStaff'], keys: ['business_analytics_view'] },
  canManageBusinessAnalytics: { roles: ['dealerAdmin', 'makerStaff'] },
  canLoginToTradewell: { keys: ['tradewell'] },
  canViewAccountingReports: {
    roles: ['makerStaff'],
    // Belonging to the group is not enough: the user's address must be on the list too.
    // `canEditNewsItems` works the same way with a list of its own.
    also: (s) => isListed(s, ACCOUNTING_REPORTS.AccountingReportsUsers),
  },
  supportMonitorOnDemand: { also: () => true },
} as const satisfies Record<string, Right>;
