import { defineStates } from '@/common/router/states';

export const analyticsStates = defineStates({
  'app.dealer.business-health-report': { url: '/dealer-dashboard', title: 'Dealer Dashboard' },
  'app.dealer.kvr-health-report': {
    url: '/kvr-analytics',
    title: 'KVR Analytics',
    allow: (me) => me.canViewVelsorStats(),
  },
});
