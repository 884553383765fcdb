/*
 * Declares the dealer's dashboard page, which loads its view on demand and excludes accountants.
 */
import { defineStates } from '@/common/router/states';

export const dashboardStates = defineStates({
  'app.dealer.dashboard': {
    url: '/dashboard',
    title: 'Welcome to Tradewell Site',
    view: () => import('./dashboard.vue'),
    allow: (me) => !me.isAccountant(),
  },
});
