/*
 * Defines the view and edit pages of the on-demand settings, which share one component and one set
 * of conditions.
 */
import { defineStates } from '@/common/router/states';
import type { UserService } from '@/common/session/user-service';
import { feature } from '../contexts';

const settings = {
  // This covers the edit page as well. The right to change prices is checked separately, in
  // `useOnDemandSettings`.
  allow: (me: typeof UserService) => me.canViewOnDemandPricing(),
  resolve: feature('enabledOnDemand'),
  view: () => import('./on-demand-settings.vue'),
};

export const onDemandStates = defineStates({
  'app.dealer.ondemand_settings_view': { url: '/monitoring/ondemand', title: 'On-Demand Settings', ...settings },
  'app.dealer.ondemand_settings_edit': {
    url: '/monitoring/ondemand/edit?stripe_success',
    under: 'app.dealer.ondemand_settings_view',
    title: 'On-Demand Settings - Edit',
    ...settings,
  },
});
