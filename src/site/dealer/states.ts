import { defineStates } from '@/common/router/states';

export const dealerStates = defineStates({
  'app.dealer.settings-new': { url: '/settings-new', title: 'Create New Dealer' },
  'app.dealer.settings-view': { url: '/settings', title: 'Dealer Settings' },
  'app.dealer.settings-edit': { url: '/settings/edit', title: 'Dealer Settings' },
  'app.dealer.receivers': { url: '/receivers', title: 'Receivers' },
  'app.dealer.receivers_new': { url: '/receivers/new', title: 'Add New Receiver' },
  'app.dealer.receivers_edit': { url: '/receivers/:receiver_id/edit', title: 'Edit Receiver' },
  'app.dealer.integration_settings_view': { url: '/integrations', title: '3rd Party Integrations' },
  'app.dealer.integration_settings_edit': { url: '/integrations/edit', title: '3rd Party Integrations - Edit' },
});
