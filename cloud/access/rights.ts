/*
 * Holds, as plain data, what a caller must fulfil for each right in the cloud. Logins are combined
 * into lists, and the entries of `RIGHTS` join these with custom role keys, dealer features,
 * addresses or dealer numbers. Nothing is evaluated here: other code names a right, as
 * `selling.ts` does with `caller.may` and `caller.must`. A field that is left out sets no limit,
 * so an entry without `who` is open to logins of all roles that meet the rest. The test beside it
 * compares the entries with the front ends' table, so loosening one here can require a change
 * there too.
 */
import type { Dealer } from '@/common/api/dealers';
import type { RoleKey } from '@/common/api/role-keys';
import { ACCOUNTING_REPORTS, KEYPAD_BANNER_SEND, NEWS_ITEMS } from '@/common/config/features';

const MAKER_ADMIN = 'Supervisor admin';
/**
 * Often may look but not change: it is in `canViewCustomers` and `canViewSystems`, but not in the
 * matching edit, add and delete rights. Lists that start from `MAKER` include it, so use
 * `MAKER_ADMIN` alone where it must stay out.
 */
const TECH_SUPPORT = 'Supervisor technician';
const CUSTOMER_SUPPORT = 'Supervisor support';
/**
 * Spread into many entries and into `WORKERS`, so a login added here gains all those rights at
 * once. `PROGRAMMERS` names its supervisors one by one and would not change.
 */
const MAKER = [MAKER_ADMIN, TECH_SUPPORT, CUSTOMER_SUPPORT];
/**
 * Some rights name this login alone, such as `canArmSystem` and `canRevealUserCodes`. There not
 * even `MAKER_ADMIN` passes.
 */
const ADMIN = 'Dealer admin';
/**
 * May create app users through `STAFF`, but not edit or delete them: those two entries list
 * `TECHNICIAN` and leave this one out.
 */
const OPERATOR = 'Dealer operator';
const TECHNICIAN = 'Dealer technician';
/**
 * Named for viewing and approving orders only. As it is not in `STAFF`, its other rights come from
 * entries without `who`.
 */
const SALES_MANAGER = 'Dealer sales_manager';
/**
 * Named for invoices and `canViewVelsorPricing`, which also need `allow_billing`. Making payments
 * is left to `ADMIN`.
 */
const ACCOUNTANT = 'Dealer accountant';
/**
 * The role that `verifierOf` in `sessions.ts` gives to a central station's secure id. That login
 * has no custom role, so the keys of `canViewCustomersList` would not stop it, and the entry has
 * no `who`. Naming it in `butNot` is what keeps it from the list.
 */
const VERIFIER = 'Dealer video_verifier';
/**
 * Operators and technicians may edit customers, systems and video devices through this list, but
 * not delete them, as the delete rights name `ADMIN` instead. Widening the list also widens
 * `WORKERS` and `PROGRAMMERS`.
 */
const STAFF = [ADMIN, OPERATOR, TECHNICIAN];
/** Only these people get updates and reports, whatever a custom role allows. */
const WORKERS = [...MAKER, ...STAFF];
/**
 * The six logins of `WORKERS` without `CUSTOMER_SUPPORT`, which leaves five. `canFastProgramPanel`
 * and `canProgramFullPanel` spell out the same five themselves, so a change here does not reach
 * them.
 */
const PROGRAMMERS = [MAKER_ADMIN, TECH_SUPPORT, ...STAFF];

/** The conditions for a right. All that are given must be met. */
export interface Condition {
  /** Kind and role of the login. By default everybody. */
  readonly who?: readonly string[];
  /**
   * One login that is refused although `who` would admit it. In `canViewBulkUpdate` it takes
   * `TECH_SUPPORT` from the six `WORKERS` and leaves five; in `canViewCustomersList`, which has no
   * `who`, it takes one from everybody. It holds a single login, so to exclude two, list the
   * others in `who`.
   */
  readonly butNot?: string;
  /** For dealers with child dealers: whether the right applies to the dealer itself or to the children. */
  readonly parent?: 'itself' | 'child';
  /** The keys that the caller's custom role must allow, if there is one. */
  readonly keys?: readonly RoleKey[];
  /** At least one of these features of the dealer must be on. */
  readonly flags?: readonly (keyof Dealer)[];
  /** Only people with these e-mail addresses, in the same case. */
  readonly people?: readonly string[];
  /** Only for these dealers. */
  readonly dealers?: readonly number[];
}

/** All rights. They have the same names as in the front ends. */
export const RIGHTS = {
  canCreateTempDealerCustomerUser: {
    who: [ADMIN],
    keys: ['temp_customer_user_view'],
    flags: ['allow_log_in_as_customer'],
  },
  canViewSensorReset: { who: [ADMIN], keys: ['sensor_reset_view'] },
  canViewPromoDepot: { who: [...MAKER, ...STAFF], keys: ['promo_depot_view'] },
  canViewBulkUpdate: { who: WORKERS, butNot: TECH_SUPPORT, keys: ['bulk_update_view'], parent: 'itself' },
  canViewTechLocator: { who: [ADMIN, MAKER_ADMIN], flags: ['tech_locations'] },
  canViewRemoteUpdateDashboard: { who: WORKERS, keys: ['remote_update_dashboard_view'], parent: 'itself' },
  canViewMassProgramming: { who: [ADMIN, MAKER_ADMIN], keys: ['mass_programming_view'] },
  canArmSystem: { who: [ADMIN], keys: ['arming'] },
  canViewPrintProgramming: { who: [ADMIN, MAKER_ADMIN, TECH_SUPPORT], keys: ['print_programming_view'] },
  canViewServiceRequests: { who: [ADMIN, MAKER_ADMIN], keys: ['service_request_dashboard_view'] },
  canViewDefaultProgramming: { who: [...MAKER, ADMIN], keys: ['default_programming_view'], parent: 'child' },
  canViewRemoteUpdate: { who: WORKERS, keys: ['remote_update_view'] },
  canViewReceivers: { who: [...MAKER, ADMIN], keys: ['receivers_view'] },
  canViewSystemAnalytics: { keys: ['system_analytics_view'] },
  canViewReportingAnalytics: { who: WORKERS, keys: ['reporting_analytics_view'] },
  canViewCustomers: { who: [MAKER_ADMIN, ...STAFF, TECH_SUPPORT], keys: ['customers_view'] },
  canEditCustomers: { who: [MAKER_ADMIN, ...STAFF], keys: ['customers_edit'] },
  canAddCustomers: { who: [MAKER_ADMIN, ...STAFF], keys: ['customers_add'] },
  canDeleteCustomers: { who: [MAKER_ADMIN, ADMIN], keys: ['customers_delete'] },
  canViewCustomersList: { butNot: VERIFIER, keys: ['customers_list_view', 'customers_view'] },
  canViewSystems: { who: [MAKER_ADMIN, ...STAFF, TECH_SUPPORT], keys: ['systems_view'] },
  canEditSystems: { who: [MAKER_ADMIN, ...STAFF], keys: ['systems_edit'] },
  canAddSystems: { who: [MAKER_ADMIN, ...STAFF], keys: ['systems_add'] },
  canDeleteSystems: { who: [MAKER_ADMIN, ADMIN], keys: ['systems_delete'] },
  canViewAutomation: { keys: ['automation_view'] },
  canViewIncludedFeatures: { keys: ['included_features_view'] },
  canEditIncludedFeatures: { keys: ['included_features_edit'] },
  canViewAddOnFeatures: { keys: ['add_on_features_view'] },
  canEditAddOnFeatures: { keys: ['add_on_features_edit'] },
  canViewCellular: { keys: ['cellular_view'] },
  canActivateCellular: { keys: ['cellular_activate'] },
  canDeactivateCellular: { keys: ['cellular_deactivate'] },
  canViewUsers: { who: [MAKER_ADMIN, ...STAFF, TECH_SUPPORT], keys: ['app_users_view'] },
  canCreateUsers: { who: [MAKER_ADMIN, ...STAFF], keys: ['app_users_add'] },
  canEditUsers: { who: [MAKER_ADMIN, ADMIN, TECHNICIAN], keys: ['app_users_edit'] },
  canDeleteUsers: { who: [MAKER_ADMIN, ADMIN, TECHNICIAN], keys: ['app_users_delete'] },
  canMergeUsers: { who: [ADMIN] },
  canResetAccess: { who: [MAKER_ADMIN, ...STAFF, TECH_SUPPORT] },
  canCreatePersonnel: { who: [MAKER_ADMIN, ADMIN, TECH_SUPPORT, CUSTOMER_SUPPORT], keys: ['personnel_edit'] },
  canViewPersonnel: { who: [MAKER_ADMIN, ADMIN, TECH_SUPPORT, CUSTOMER_SUPPORT], keys: ['personnel_view'] },
  canEditPersonnel: { who: [MAKER_ADMIN, ADMIN, TECH_SUPPORT, CUSTOMER_SUPPORT], keys: ['personnel_edit'] },
  canDeletePersonnel: { who: [MAKER_ADMIN, ADMIN, TECH_SUPPORT, CUSTOMER_SUPPORT], keys: ['personnel_delete'] },
  canViewVideoDevice: { who: [MAKER_ADMIN, ...STAFF, TECH_SUPPORT], keys: ['systems_view'] },
  canCreateVideoDevice: { who: [MAKER_ADMIN, ...STAFF, TECH_SUPPORT], keys: ['systems_add'] },
  canEditVideoDevice: { who: [MAKER_ADMIN, ...STAFF], keys: ['systems_edit'] },
  canDeleteVideoDevice: { who: [MAKER_ADMIN, ADMIN], keys: ['systems_delete'] },
  canUpdateHikDoorbellFirmware: { who: STAFF, keys: ['systems_edit'] },
  canAddCameras: { who: [MAKER_ADMIN, ...STAFF] },
  canTestCameras: { who: [MAKER_ADMIN, ...STAFF, TECH_SUPPORT] },
  canFastProgramPanel: { who: [MAKER_ADMIN, ...STAFF, TECH_SUPPORT], keys: ['programming_view'] },
  canProgramFullPanel: { who: [MAKER_ADMIN, ...STAFF, TECH_SUPPORT], keys: ['programming_view'] },
  canViewProgramming: { who: PROGRAMMERS, keys: ['programming_view'] },
  canEditProgramming: { who: PROGRAMMERS, keys: ['programming_edit'] },
  canAddProgramming: { who: PROGRAMMERS, keys: ['programming_add'] },
  canDeleteProgramming: { who: PROGRAMMERS, keys: ['programming_delete'] },
  canUtilizeTechTools: { keys: ['tech_tools'] },
  canEditZNSchedules: { who: [MAKER_ADMIN, ...STAFF], keys: ['schedules_edit'] },
  canEditZQSchedules: { who: [MAKER_ADMIN, ...STAFF], keys: ['schedules_edit'] },
  canViewZNSchedules: { who: [MAKER_ADMIN, ...STAFF], keys: ['schedules_view'] },
  canViewZQSchedules: { who: [MAKER_ADMIN, ...STAFF], keys: ['schedules_view'] },
  canViewUserCodes: { who: [MAKER_ADMIN, ...STAFF], keys: ['user_codes_view'] },
  canEditUserCodes: { who: [MAKER_ADMIN, ...STAFF], keys: ['user_codes_edit'] },
  canRevealUserCodes: { who: [ADMIN], keys: ['user_codes_reveal'], flags: ['store_user_codes'] },
  canRunPanelTests: { who: [MAKER_ADMIN, ...STAFF] },
  canMoveSystems: { who: [MAKER_ADMIN, ADMIN], keys: ['move_systems'] },
  canEditProfiles: { who: [MAKER_ADMIN, ...STAFF], keys: ['profiles_edit'] },
  canViewProfiles: { who: [MAKER_ADMIN, ...STAFF], keys: ['profiles_view'] },
  canReport: { who: STAFF },
  canUpdatePanel: { who: [MAKER_ADMIN, ...STAFF], parent: 'itself' },
  canMonitorOnDemand: { who: [MAKER_ADMIN, ADMIN, OPERATOR, TECHNICIAN] },
  canEditNewsItems: { who: MAKER, people: NEWS_ITEMS.NewsItemsUsers },
  canViewDealerStore: { who: [...MAKER, ADMIN], flags: ['company_store'] },
  canEditDealerStore: { who: [...MAKER, ADMIN], flags: ['company_store'] },
  canDeleteDealerStore: { who: [...MAKER, ADMIN], flags: ['company_store'] },
  canViewDealerSettings: { who: [...MAKER, ...STAFF], keys: ['dealer_settings_view'] },
  canEditDealerSettings: { who: [...MAKER, ADMIN] },
  canDeleteDealerSettings: { who: [...MAKER, ADMIN] },
  canViewSalesApp: { who: [...MAKER, ADMIN], flags: ['sales_app_allowed'] },
  canEditSalesApp: { who: [...MAKER, ADMIN], flags: ['sales_app_allowed'] },
  canDeleteSalesApp: { who: [...MAKER, ADMIN], flags: ['sales_app_allowed'] },
  canEditOnDemandPricing: { who: [...MAKER, ADMIN] },
  canViewOnDemandPricing: { who: [...MAKER, ADMIN] },
  canViewDealerInvoices: { who: [ADMIN, ...MAKER, ACCOUNTANT], keys: ['billing_view'], flags: ['allow_billing'] },
  canViewVelsorStats: { who: [MAKER_ADMIN] },
  canViewVelsorPricing: { who: [ADMIN, ...MAKER, ACCOUNTANT], keys: ['billing_view'], flags: ['allow_billing'] },
  canMakeDealerPayments: { who: [ADMIN], keys: ['create_payments'] },
  canViewCellularSunset: { who: [...MAKER, ...STAFF], keys: ['cellular_sunset_view'], flags: ['allow_billing'] },
  canViewCustomerReferralTab: { who: [...MAKER, ADMIN], flags: ['customer_referral'] },
  canViewCustomerReferralDashboard: { who: [...MAKER, ADMIN] },
  canViewCustomerCampaignEmailTab: { who: [...MAKER, ADMIN] },
  canViewIntegrations: { who: [...MAKER, ADMIN] },
  canViewOrderDetails: {
    who: [...MAKER, ADMIN, SALES_MANAGER, OPERATOR],
    flags: ['company_store', 'sales_app_allowed'],
  },
  canApproveOrders: { who: [ADMIN, SALES_MANAGER, OPERATOR], flags: ['company_store', 'sales_app_allowed'] },
  canChangeOwnPassword: { who: [MAKER_ADMIN, TECH_SUPPORT, ADMIN] },
  canUpdateModemFirmware: { who: [MAKER_ADMIN] },
  canViewSystemNotesImages: { who: STAFF, keys: ['systems_view'] },
  canEditSystemNotesImages: { who: STAFF, keys: ['systems_edit'] },
  canSendClearHarbrookBanner: { who: [OPERATOR, ADMIN], dealers: KEYPAD_BANNER_SEND.DEALERS },
  canViewBusinessAnalytics: { who: [ADMIN, ...MAKER], keys: ['business_analytics_view'] },
  canManageBusinessAnalytics: { who: [ADMIN, ...MAKER] },
  canViewAccountingReports: { who: MAKER, people: ACCOUNTING_REPORTS.AccountingReportsUsers },
} satisfies Record<string, Condition>;

/**
 * The exact names, not just `string`, because `RIGHTS` is checked with `satisfies` and keeps its
 * own type. Annotated as `Record<string, Condition>`, it would turn this into `string`, and a
 * misspelt right, for example in `EDITS` of `selling.ts`, would compile.
 */
export type Right = keyof typeof RIGHTS;
