/*
 * Defines the addresses of the report pages, who may open them, and which component each one
 * loads. The simple lists share one page: `quickReport` joins it with the file that describes the
 * report, and adds the rights that the report's contents call for. Audits and custom reports have
 * pages of their own. The last two states belong to the reports on a single panel, where the
 * configuration leads to the display.
 */
import { defineStates, type StateConfig } from '@/common/router/states';
import type { UserService } from '@/common/session/user-service';
import { type Component, h } from 'vue';
import { edited } from '../contexts';
import { seesAppUsers, seesCameras, seesCustomers, seesSystems } from './report-rights';

/** For pages to which the reports hub leads. They are open to the same people. */
const ofHub = {
  under: 'app.dealer.dealer-reports',
  // Access as a dealer or as a supervisor will do, but the right to analytics is needed in both
  // cases.
  allow: (me) => (me.isDealerAccessible() || me.isSupervisorAccessible()) && me.canViewReportingAnalytics(),
} satisfies Partial<StateConfig>;
/**
 * Four audits use this page, and their states differ in address and title alone.
 */
const dealerAudit = { ...ofHub, view: () => import('./audit/dealer-audit.vue') };

/**
 * The state of a report that is shown by the common page for lists. The user must be allowed to view customers, and
 * whatever else the report contains: `more`.
 */
const quickReport = (file: () => Promise<unknown>, ...more: readonly (typeof seesCustomers)[]) => ({
  ...ofHub,
  // Replaces the hub's `allow`, and so has to call it again as the first check. All checks must
  // agree: the cameras, for example, need the hub's, customers, systems and cameras, and `every`
  // stops at the first refusal.
  allow: (me: typeof UserService) => [ofHub.allow, seesCustomers, ...more].every((sees) => sees(me)),
  // Runs when the state is opened, so neither the page nor the report is loaded earlier. Both
  // imports start together.
  async view(): Promise<Component> {
    const [{ default: page }, report] = await Promise.all([import('./lists/quick-report.vue'), file()]);
    // Wraps the common page in a component that hands it the report. The default export is passed
    // on as it is, either a report or a function that makes one, and the page receives both forms.
    // The cast is needed because each report has its own type of row.
    return { render: () => h(page, { report: (report as { default: never }).default }) };
  },
});
/**
 * Shared by the audits of a system and of a person, whose addresses carry different ids.
 */
const singleAudit = () => import('./audit/single-audit.vue');

/**
 * The hub's links name these keys, so renaming a state means changing its links, too.
 */
export const reportsStates = defineStates({
  'app.dealer.camera-status-report': {
    url: '/camera-status-report/:report_type',
    title: 'Camera Info',
    ...quickReport(() => import('./lists/cameras'), seesSystems, seesCameras),
  },
  'app.dealer.systems-without-apps': {
    url: '/systems-without-apps',
    title: 'Systems Without Apps',
    ...quickReport(() => import('./lists/without-apps')),
  },
  'app.dealer.systems-with-arming-app': {
    url: '/systems-with-arming-app',
    title: 'Systems With Arm Only App',
    ...quickReport(() => import('./lists/arming-app')),
  },
  'app.dealer.dealer-reports': {
    ...ofHub,
    url: '/dealer-reports',
    title: 'Reporting & Analytics',
    view: () => import('./hub/dealer-reports.vue'),
  },
  'app.dealer.all-app-users': {
    url: '/all-app-users',
    title: 'All App Users',
    ...quickReport(() => import('./lists/app-users'), seesAppUsers),
  },
  'app.dealer.low-cell-signal-users': {
    url: '/low-cell-signal-users',
    title: 'Low Cell Signal Users',
    ...quickReport(() => import('./lists/low-cell-signal'), seesSystems),
  },
  'app.dealer.non-lte-users': {
    url: '/non-lte-users',
    title: 'Non Lte Users',
    ...quickReport(() => import('./lists/not-lte'), seesSystems),
  },
  'app.dealer.systems-without-app-use-for-month': {
    url: '/systems-without-app-use-for-month',
    title: 'Systems Without App Use For Month',
    ...quickReport(() => import('./lists/without-app-use'), seesSystems, seesAppUsers),
  },
  'app.dealer.system-added-today': {
    url: '/system-added-today',
    title: 'System Added Today',
    ...quickReport(() => import('./lists/added-today'), seesSystems),
  },
  'app.dealer.installs-by-salespersons': {
    url: '/installs-by-salesperson',
    title: 'Installs by SalesPerson',
    ...quickReport(() => import('./lists/installs-by-salespersons'), seesSystems),
  },
  'app.dealer.installs-by-installers': {
    url: '/installs-by-installers',
    title: 'Installs by Installers',
    ...quickReport(() => import('./lists/installs-by-installers'), seesSystems),
  },
  'app.dealer.installs-by-type': {
    url: '/installs-by-type',
    title: 'Installs By Type',
    ...quickReport(() => import('./lists/installs-by-type'), seesSystems),
  },
  'app.dealer.customer_list': {
    url: '/customers',
    title: 'Customer List',
    ...quickReport(() => import('./lists/customers')),
  },
  'app.dealer.custom_report_view': {
    url: '/custom-report-view',
    title: 'Custom Report',
    ...ofHub,
    view: () => import('./custom/report-view.vue'),
  },
  'app.dealer.app_user_audit': { url: '/app_user_audit', title: 'app user audit', ...dealerAudit },
  'app.dealer.personnel_audit': { url: '/personnel_audit', title: 'personnel audit', ...dealerAudit },
  'app.dealer.systems_audit': { url: '/systems_audit', title: 'systems audit', ...dealerAudit },
  'app.dealer.single_system_audit': {
    url: '/control_system/:control_system_id/single_system_audit',
    under: 'app.dealer.dealer-reports',
    title: 'single system audit',
    view: singleAudit,
    // This state does not spread `ofHub`: the right to view systems is enough, even for users who
    // can't open the hub it is placed under.
    allow: (me) => me.canViewSystems(),
  },
  'app.dealer.single_person_audit': {
    url: '/control_system/:user_id/single_person_audit',
    under: 'app.dealer.dealer-reports',
    title: 'single person audit',
    view: singleAudit,
    // Likewise independent of the hub's rights; here the right to view personnel decides.
    allow: (me) => me.canViewPersonnel(),
  },
  'app.dealer.activity_audit': { url: '/activity_audit', title: 'activity audit', ...dealerAudit },
  'app.dealer.reports_management': {
    url: '/reports_management',
    under: 'app.dealer.dealer-reports',
    title: 'Reports Management Dashboard',
    view: () => import('./custom/reports-management.vue'),
    // Managing reports has a right of its own, which is checked instead of the hub's.
    allow: (me) => me.canManageBusinessAnalytics(),
  },
  'app.report-gen': {
    url: '/customers/:customer_id/control_systems/:control_system_id/panels/:panel_id/report-config',
    title: 'Report Configuration',
    resolve: edited,
    view: () => import('./system/report-configuration.vue'),
    // The same right guards the display below, so whoever can configure a report can also open it.
    allow: (me) => me.canReport(),
  },
  'app.report-display': {
    url: '/customers/:customer_id/control_systems/:control_system_id/panels/:panel_id/report-display/:report_type',
    under: 'app.report-gen',
    title: 'Report Display',
    resolve: edited,
    // `goToReportPage` stores the filters in `ReportService` before it opens this state. The
    // address itself holds only the ids and the type of the report, not the chosen filters.
    view: () => import('./system/report-display.vue'),
    allow: (me) => me.canReport(),
  },
});
