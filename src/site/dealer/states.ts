/*
 * Describes the pages for a dealer's settings, receivers and integrations: address, title, who may
 * open them and which view they show. Views are imported only when called for. Pages for viewing
 * and editing often share one component, and "under" names another state of this table by its key,
 * so renaming a key means changing these too.
 */
import { defineStates } from '@/common/router/states';
import { feature } from '../contexts';

export const dealerStates = defineStates({
  'app.dealer.settings-new': {
    url: '/settings-new',
    title: 'Create New Dealer',
    allow: (me) => me.isSupervisorAccessible(),
    view: () => import('./settings/dealer-settings.vue'),
  },
  'app.dealer.settings-view': {
    url: '/settings',
    title: 'Dealer Settings',
    under: 'app.dealer.settings-edit',
    allow: (me) => me.canViewDealerSettings(),
    view: () => import('./settings/dealer-settings.vue'),
  },
  'app.dealer.settings-edit': {
    url: '/settings/edit',
    title: 'Dealer Settings',
    // Needs both rights: the right to edit alone doesn't open the page.
    allow: (me) => me.canViewDealerSettings() && me.canEditDealerSettings(),
    view: () => import('./settings/dealer-settings.vue'),
  },
  'app.dealer.receivers': {
    url: '/receivers',
    title: 'Receivers',
    allow: (me) => me.canViewReceivers(),
    view: () => import('./receivers/receivers-list.vue'),
  },
  'app.dealer.receivers_new': {
    url: '/receivers/new',
    under: 'app.dealer.receivers',
    title: 'Add New Receiver',
    allow: (me) => me.canViewReceivers(),
    view: () => import('./receivers/receiver-edit.vue'),
  },
  'app.dealer.receivers_edit': {
    url: '/receivers/:receiver_id/edit',
    under: 'app.dealer.receivers',
    title: 'Edit Receiver',
    // The list, the new form and this one ask for the same right.
    allow: (me) => me.canViewReceivers(),
    view: () => import('./receivers/receiver-edit.vue'),
  },
  'app.dealer.integration_settings_view': {
    url: '/integrations',
    title: '3rd Party Integrations',
    // This depends on the login, the resolve below on a feature. Both are repeated in the edit
    // state, so change them together.
    allow: (me) => !me.isParentDealerLogin(),
    resolve: feature('canViewIntegrations'),
    view: () => import('./integrations/integration-settings.vue'),
  },
  'app.dealer.integration_settings_edit': {
    url: '/integrations/edit',
    under: 'app.dealer.integration_settings_view',
    title: '3rd Party Integrations - Edit',
    allow: (me) => !me.isParentDealerLogin(),
    resolve: feature('canViewIntegrations'),
    view: () => import('./integrations/integration-settings.vue'),
  },
});
