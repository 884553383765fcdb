/*
 * Defines the router states of the update pages, three under the dealer and one under a control
 * system. Two of the dealer pages are open to whoever passes `worksOnPanels`, and the third asks
 * for a custom role as well. The page of a single control system asks for the custom role alone.
 * The views are imported dynamically, so their code is loaded apart from this table.
 */
import { defineStates, type StateConfig } from '@/common/router/states';
import { viewed, updates } from '../contexts';

/** The people to whom the menu offers updates. */
const worksOnPanels: NonNullable<StateConfig['allow']> = (me) => me.isDealerAccessible() || me.isSupervisorAccessible();

export const updatesStates = defineStates({
  'app.dealer.remote_update_dealer_dashboard': {
    url: '/remote_update_dealer_dashboard/:data_amount',
    title: 'Remote Update Dashboard',
    params: { data_amount: '' },
    allow: worksOnPanels,
    resolve: updates('canViewRemoteUpdateDashboard'),
    view: () => import('./remote-update-dealer-dashboard.vue'),
  },
  'app.dealer.znlplus_special_update': {
    url: '/znlplus_special_update',
    title: 'Remote Update Dashboard',
    // One of the two custom roles is enough, but only on top of `worksOnPanels`: a user with
    // `bulk_update_view` who fails that first check is still refused.
    allow: (me) =>
      worksOnPanels(me) && (me.customRoleAllows('remote_update_view') || me.customRoleAllows('bulk_update_view')),
    resolve: updates('notParentDealerNotOnSelf'),
    view: () => import('./znlplus-special-update.vue'),
  },
  'app.dealer.bulk_remote_update': {
    url: '/bulk_remote_update',
    title: 'Bulk Remote Update',
    allow: worksOnPanels,
    resolve: updates('canViewBulkUpdate'),
    view: () => import('./bulk-remote-update.vue'),
  },
  'app.control_system.remote_update': {
    url: '/remote_update',
    title: 'Remote Update',
    // Not `canViewRemoteUpdate`: that is false while work on a panel is running, and the menu's entry would disappear.
    allow: (me) => me.customRoleAllows('remote_update_view'),
    resolve: viewed,
    view: () => import('./remote-update.vue'),
  },
});
