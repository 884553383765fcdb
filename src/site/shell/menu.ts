/*
 * Describes the site's menu as a constant tree and works out, at each call, what the signed-in
 * user sees of it, how entries are named and where they lead. visible filters one list by the
 * entry's own check, by the guard for its state and, for groups, by whether something inside
 * remains. It returns groups with their full entries, so callers have to pass those through
 * visible again. labelOf, badgeOf and paramsOf then turn an entry into text, number and address
 * parameters. The answers depend on UserService and the loaded backup, so they change with the
 * session while the tree stays the same.
 */
import { isProgrammable, isVideoOnly } from '@/common/config/panel-models';
import { PROPS } from '@/common/config/props';
import type { Params, StateName } from '@/common/router/states';
import { UserService } from '@/common/session/user-service';
import type { siteStates } from '@/site/states';
import {
  mdiAccountGroupOutline,
  mdiAccountHeartOutline,
  mdiBadgeAccountOutline,
  mdiBankOutline,
  mdiChartBoxOutline,
  mdiChartTimelineVariant,
  mdiCogOutline,
  mdiCreditCardOutline,
  mdiDatabaseSearchOutline,
  mdiDomain,
  mdiFolderOutline,
  mdiMagnify,
  mdiMapMarkerRadiusOutline,
  mdiNewspaperVariantOutline,
  mdiOfficeBuildingOutline,
  mdiShieldHomeOutline,
  mdiSwapHorizontal,
  mdiWrenchOutline,
} from '@quasar/extras/mdi-v7';
import { mayOpen } from '../login/limits';
import { lastDealer } from '../resolves';
import { loadedBackup } from './loaded-backup';

type Session = typeof UserService;
/**
 * Runs each time visible is called, so it should be quick and only read the session.
 */
type Check = (me: Session) => boolean;
/**
 * Ties each entry to the site's table of states. The table is imported as a type only, so the menu
 * does not load it at run time.
 */
export type SiteState = StateName<typeof siteStates>;
export type GroupName = 'search' | 'programming' | 'tools' | 'personnel' | 'resources' | 'settings';

interface Shown {
  /**
   * A function is for names that are known only during the session, such as that of the open
   * system.
   */
  readonly label: string | ((me: Session) => string);
  /** Who sees the entry, of those who may open its state. */
  readonly when?: Check;
  readonly icon?: string;
}
/**
 * The params of a link win over a current id of the same name, because paramsOf spreads them last.
 */
export interface Link extends Shown {
  readonly to: SiteState;
  /** Only what differs from the current ids, which are always passed. */
  readonly params?: Params;
  /**
   * Undefined means that there is no number to show, which differs from a count of 0.
   */
  readonly badge?: (me: Session) => number | undefined;
  /** A click loads the screen again if it is already open. */
  readonly reload?: true;
  /** A click does nothing if the screen is already open. */
  readonly once?: true;
  /** Disabled while work on a panel is running. */
  readonly waits?: true;
  /** Not highlighted on the screens below its own. */
  readonly exact?: true;
}
/** A link to a page outside the site, which opens in a new window. */
export interface OutsideLink extends Shown {
  readonly href: string;
}
export interface Group extends Shown {
  readonly name: GroupName;
  /**
   * A function, so that the text is read when it is needed and not when the menu is defined.
   */
  readonly note?: () => string | undefined;
  /**
   * Groups cannot contain groups, so visible never has to look more than one level down.
   */
  readonly entries: readonly (Link | OutsideLink)[];
}
export type Entry = Link | OutsideLink | Group;

const isStaff: Check = (me) => me.isSupervisorAccessible();
const isStaffOrDealer: Check = (me) => isStaff(me) || me.isDealerAccessible();
const hasDealer: Check = (me) => me.displayDealerOptions;
/** A dealer that only owns other dealers has no customers to work for. */
const hasWork: Check = (me) => hasDealer(me) && me.notParentDealerOnSelf();
/**
 * The second check does not run if the first one fails. onPanel relies on this order: a check
 * passed to it runs only once a panel_id is known.
 */
const both =
  (one: Check, other: Check): Check =>
  (me) =>
    one(me) && other(me);

/**
 * Leaves out users who are neither staff nor dealer users, even if they have a dealer with
 * customers.
 */
const worksAtDealer = both(hasWork, isStaffOrDealer);
/**
 * Adds the condition that nearly all tools share, so that an entry states only what is special
 * about it.
 */
const tool = (when: Check) => both(worksAtDealer, when);
/** Only for systems with a panel, which video systems and some others lack. */
const onPanel = (when: Check) =>
  both(({ panel_id, activePanel }) => panel_id !== undefined && !isVideoOnly(activePanel?.hardware_model), when);
/** Not while a backup is open, as that can only be viewed and restored. */
const onLivePanel = (when: Check) => onPanel(both(() => !loadedBackup.value, when));

/**
 * Sorted by label. "System Information" is the only entry that asks for no panel, so it is what
 * remains for a system that has only cameras or no panel at all. "System Tests" uses onPanel
 * instead of onLivePanel and so stays while a backup is open. The two "Schedules" entries lead to
 * different screens and are told apart by their checks. Entries without waits stay usable while
 * work on the panel is running.
 */
const SYSTEM: readonly Link[] = [
  {
    label: 'Automation',
    when: onLivePanel((me) => me.canProgramFullPanel() && me.canViewAutomation()),
    to: 'app.control_system.automation',
    reload: true,
    waits: true,
  },
  {
    label: 'Fast Programming',
    when: onLivePanel((me) => me.canFastProgramPanel()),
    to: 'app.panel_programming.programming_com',
    waits: true,
  },
  {
    label: 'Full Programming',
    when: onLivePanel((me) => me.canProgramFullPanel() && !me.isTechSupport()),
    to: 'app.panel_programming.programming_full',
    waits: true,
  },
  {
    label: 'Print Programming',
    when: onLivePanel((me) => me.canViewPrintProgramming() && isProgrammable(me.activePanel?.hardware_model)),
    to: 'app.panel_programming.programming_print',
    waits: true,
  },
  {
    label: 'Profiles',
    when: onLivePanel((me) => me.canViewProfiles()),
    to: 'app.panel_programming.profiles',
    waits: true,
  },
  {
    label: 'Remote Update',
    when: onLivePanel((me) => !me.isTechSupport()),
    to: 'app.control_system.remote_update',
    waits: true,
    exact: true,
  },
  {
    label: 'Schedules',
    when: onLivePanel((me) => me.canViewZQSchedules()),
    to: 'app.panel_programming.schedules_zq',
    waits: true,
  },
  {
    label: 'Schedules',
    when: onLivePanel((me) => me.canViewZNSchedules()),
    to: 'app.panel_programming.schedules_list_zn',
    waits: true,
  },
  {
    label: 'System Analytics',
    when: onLivePanel((me) => me.canViewSystemAnalytics()),
    to: 'app.control_system.panel_statistics',
    reload: true,
    exact: true,
  },
  { label: 'System Information', when: (me) => me.canViewSystems(), to: 'app.control_system', exact: true },
  {
    label: 'System Reports',
    when: onLivePanel((me) => me.notParentDealerNotOnSelf()),
    to: 'app.report-gen',
    waits: true,
  },
  {
    label: 'System Tests',
    when: onPanel((me) => me.canRunPanelTests()),
    to: 'app.panel_programming.system_tests',
  },
  {
    label: 'User Codes',
    when: onLivePanel((me) => me.canViewUserCodes()),
    to: 'app.panel_programming.user_codes',
    waits: true,
  },
];

/**
 * The group also opens for people who only deal with orders. Each other entry therefore needs the
 * tool wrapper, or its own check alone would decide whether those people see it.
 */
const TOOLS: readonly Link[] = [
  { label: 'Bulk Remote Update', when: tool((me) => me.canViewBulkUpdate()), to: 'app.dealer.bulk_remote_update' },
  { label: 'Cellular Sunset', when: tool((me) => me.canViewCellularSunset()), to: 'app.dealer.modem-reports' },
  {
    label: 'Mass Programming',
    when: tool((me) => me.canViewMassProgramming() && me.notParentDealerNotOnSelf()),
    to: 'app.dealer.mass_programming',
  },
  {
    label: 'Orders Dashboard',
    // Also for people who may do nothing but approve orders.
    when: (me) => me.canViewOrderDetails() && me.notParentDealerNotOnSelf(),
    to: 'app.dealer.store_dashboard',
  },
  {
    label: 'Remote Update Dashboard',
    when: tool((me) => me.canViewRemoteUpdateDashboard()),
    to: 'app.dealer.remote_update_dealer_dashboard',
    params: { data_amount: 'light' },
  },
  {
    label: 'Reporting & Analytics',
    when: tool((me) => me.canViewReportingAnalytics()),
    to: 'app.dealer.dealer-reports',
  },
  {
    label: 'Service Request Dashboard',
    when: tool((me) => me.canViewServiceRequests()),
    to: 'app.dealer.service-request-dashboard',
  },
  {
    label: 'ZN/ZNLplus Special Update',
    when: tool((me) => me.notParentDealerNotOnSelf()),
    to: 'app.dealer.znlplus_special_update',
  },
];

/**
 * "Custom Roles" has no check of its own: whoever sees the group gets it if mayOpen allows its
 * state. The list of personnel asks in addition for the right to edit the dealer's settings.
 */
const PERSONNEL: readonly Link[] = [
  {
    label: 'Personnel List',
    when: (me) => me.canEditDealerSettings(),
    to: 'app.dealer.personnel',
    waits: true,
  },
  {
    label: 'Custom Roles',
    to: 'app.dealer.personnel_custom_roles_list',
    waits: true,
  },
];

/**
 * These have no state, so mayOpen is not asked. The two without a check are there for everyone who
 * sees the group, which is why it can never be dropped as empty.
 */
const RESOURCES: readonly OutsideLink[] = [
  {
    label: 'Promo Depot',
    when: (me) => me.canViewPromoDepot(),
    href: PROPS.promoDepotUrl,
  },
  { label: 'KVR University', href: PROPS.universityUrl },
  { label: 'Help', href: PROPS.helpManualUrl },
];

const SETTINGS: readonly Link[] = [
  {
    label: 'Company Store',
    // isParentDealerLogin stays true while a parent dealer works for one of its dealers, so the
    // store is hidden there too. notParentDealerOnSelf would hide it only while the parent works
    // for itself.
    when: (me) => me.canViewDealerStore() && !me.isParentDealerLogin(),
    to: 'app.dealer.store_view',
  },
  {
    label: 'Dealer',
    // This entry and the next exclude each other through canEditDealerSettings, so at most one
    // "Dealer" is shown: the form for those who may edit, the plain view for the others.
    when: (me) => me.canViewDealerSettings() && me.canEditDealerSettings(),
    to: 'app.dealer.settings-edit',
  },
  {
    label: 'Dealer',
    when: (me) => me.canViewDealerSettings() && !me.canEditDealerSettings(),
    to: 'app.dealer.settings-view',
  },
  {
    label: 'On-Demand',
    when: (me) => me.enabledOnDemand(),
    to: 'app.dealer.ondemand_settings_view',
  },
  {
    label: 'Programming Templates',
    when: (me) => me.canViewDefaultProgramming(),
    to: 'app.dealer.default_programming',
  },
  {
    label: 'Receivers',
    when: (me) => me.canViewReceivers(),
    to: 'app.dealer.receivers',
  },
  {
    label: 'Sedona',
    when: (me) => me.canViewIntegrations() && !me.isParentDealerLogin(),
    to: 'app.dealer.integration_settings_view',
  },
  {
    label: 'Sales App',
    when: (me) => me.canViewSalesApp() && !me.isParentDealerLogin(),
    to: 'app.dealer.salesapp_view',
  },
];

/**
 * The order here is the order on the screen. Entries without a check, such as "Dealer Dashboard",
 * depend on mayOpen alone, so a change to the limits of their states also changes the menu.
 */
export const MENU: readonly Entry[] = [
  {
    label: 'KVR Search Home',
    icon: mdiDatabaseSearchOutline,
    when: isStaff,
    to: 'app.dealer.search',
    params: { criteria: 'Dealers', parameter: '' },
  },
  {
    name: 'search',
    label: 'Search',
    icon: mdiMagnify,
    when: both(worksAtDealer, () => mayOpen('app.dealer.search')),
    entries: [],
  },
  {
    label: 'Dealers List',
    icon: mdiDomain,
    when: (me) => me.isParentDealerLogin(),
    to: 'app.dealer.dealers',
    reload: true,
    once: true,
  },
  {
    label: 'Customers',
    icon: mdiAccountGroupOutline,
    when: both(hasWork, (me) => me.canViewCustomers() && me.canViewCustomersList()),
    to: 'app.dealer.dashboard',
    // There is no number until the dealer's data has been loaded.
    badge: (me) => me.dealerInfo?.numberOfCustomers,
    reload: true,
    once: true,
  },
  {
    label: 'Dealer Dashboard',
    icon: mdiChartBoxOutline,
    to: 'app.dealer.business-health-report',
  },
  {
    // The check below already requires customerInfo, so the fallback serves a customer without a
    // name, or a call of labelOf for an entry that has not been filtered.
    label: (me) => me.customerInfo?.name ?? 'Customer',
    icon: mdiOfficeBuildingOutline,
    when: (me) => me.customerInfo !== undefined,
    to: 'app.customers.customersummary',
  },
  {
    name: 'programming',
    label: (me) => me.controlSystem?.name ?? 'System',
    // Shows beside the system's name that a backup is open, which also explains why most entries
    // of the group are gone.
    note: () => loadedBackup.value,
    icon: mdiShieldHomeOutline,
    // A system that is still being created has no screens yet.
    when: (me) => Boolean(me.controlSystem?.id),
    entries: SYSTEM,
  },
  {
    name: 'tools',
    label: 'Tools',
    icon: mdiWrenchOutline,
    // The second half lets in users who fail worksAtDealer because they are neither staff nor
    // dealer users, but who may view orders. "Orders Dashboard" is the only tool that can pass for
    // them.
    when: (me) => worksAtDealer(me) || (hasDealer(me) && me.canViewOrderDetails() && me.notParentDealerOnSelf()),
    entries: TOOLS,
  },
  {
    name: 'personnel',
    label: 'Personnel',
    icon: mdiBadgeAccountOutline,
    when: (me) => hasDealer(me) && me.canViewPersonnel(),
    entries: PERSONNEL,
  },
  { label: 'News Items', icon: mdiNewspaperVariantOutline, when: isStaffOrDealer, to: 'app.newsitems' },
  {
    label: 'Tech Locator',
    icon: mdiMapMarkerRadiusOutline,
    when: (me) => me.canViewTechLocator(),
    to: 'app.dealer.track_technician',
  },
  {
    name: 'resources',
    label: 'Dealer Resources',
    icon: mdiFolderOutline,
    when: isStaffOrDealer,
    entries: RESOURCES,
  },
  {
    label: 'Competitor Upgrade Program',
    icon: mdiSwapHorizontal,
    to: 'app.competitorupgrade',
  },
  {
    label: 'Customer Referrals',
    icon: mdiAccountHeartOutline,
    when: (me) => me.canViewCustomerReferralDashboard(),
    to: 'app.dealer.customerreferrals',
    badge: (me) => me.dealerInfo?.numberOfOpenReferrals,
  },
  {
    label: 'Billing',
    icon: mdiCreditCardOutline,
    when: (me) => me.canViewDealerInvoices(),
    to: 'app.dealer.dealer-invoices-download',
  },
  {
    label: 'Velsor Stats',
    icon: mdiChartTimelineVariant,
    to: 'app.dealer.kvr-health-report',
  },
  {
    label: 'Accounting Reports',
    icon: mdiBankOutline,
    to: 'app.accounting-reports',
  },
  {
    name: 'settings',
    label: 'Settings',
    icon: mdiCogOutline,
    // One of these rights is enough to try the group, but its entries still have their own checks.
    // Somebody with only canViewOnDemandPricing, for whom enabledOnDemand() is false, passes here
    // and yet sees no "Settings" if no other entry is allowed, because holdsNothing then drops the
    // group.
    when: (me) =>
      hasDealer(me) &&
      (me.canViewDealerSettings() || me.canViewDealerStore() || me.canViewSalesApp() || me.canViewOnDemandPricing()),
    entries: SETTINGS,
  },
];

/**
 * False for links, which have no entries. The search group is exempt because its list is empty by
 * design, and it would otherwise never show. visible is declared further down, which works because
 * this runs only after the module has been loaded.
 */
const holdsNothing = ({ entries, name }: Partial<Group>) =>
  entries !== undefined && name !== 'search' && visible(entries).length === 0;

/** The entries that the signed-in user may see now. */
export const visible = <E extends Shown & Partial<Link>>(entries: readonly E[]): E[] =>
  entries.filter((entry) => {
    const { when, to } = entry;
    // All three conditions must hold, so a check can narrow what mayOpen allows but never extend
    // it. Take a user who may only view orders: "Tools" passes its check and has no state, one of
    // its eight entries remains, and so the group is kept. With none left it would disappear.
    return (!when || when(UserService)) && (!to || mayOpen(to)) && !holdsNothing(entry);
  });

export const labelOf = ({ label }: Shown, me = UserService): string => (typeof label === 'string' ? label : label(me));

/**
 * Links to outside pages have no badge, and testing for the state tells the two types apart.
 */
export const badgeOf = (entry: Link | OutsideLink, me = UserService): number | undefined =>
  'to' in entry ? entry.badge?.(me) : undefined;

/** The dealer to whose screens the menu leads. While a new dealer is being created, this is the user's own one. */
export const menuDealer = (me = UserService) => me.dealer_id ?? lastDealer();

/** The parameters for the address of an entry. */
export const paramsOf = ({ params }: Link, me = UserService): Params => ({
  dealer_id: menuDealer(me) ?? null,
  customer_id: me.customer_id ?? null,
  control_system_id: me.control_system_id ?? null,
  panel_id: me.panel_id ?? null,
  ...params,
});
