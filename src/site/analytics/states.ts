/*
 * Defines two analytics pages, each behind its own permission check, and loads a page's component
 * when its view is first asked for.
 */
import { defineStates } from '@/common/router/states';

export const analyticsStates = defineStates({
  'app.dealer.business-health-report': {
    url: '/dealer-dashboard',
    title: 'Dealer Dashboard',
    allow: (me) => me.canViewBusinessAnalytics(),
    view: () => import('./health/business-health.vue'),
  },
  'app.dealer.kvr-health-report': {
    url: '/kvr-analytics',
    title: 'KVR Analytics',
    allow: (me) => me.canViewVelsorStats(),
    view: () => import('./maker/maker-figures.vue'),
  },
});
