import { defineStates } from '@/common/router/states';

export const fieldWorkStates = defineStates({
  'app.dealer.customer-engagement': { url: '/customer-engagement', title: 'Customer Engagement' },
  'app.dealer.service-request-dashboard': {
    url: '/service-request-dashboard',
    title: 'Service Request Dashboard',
    allow: (me) => me.canViewServiceRequests(),
    view: () => import('./requests/dashboard.vue'),
  },
  'app.dealer.track_technician': { url: '/track-my-tech', title: 'Track my Tech' },
  'app.dealer.customerreferrals': { url: '/customer-referrals', title: 'Customer Referrals Program' },
  'app.competitorupgrade': {
    url: '/competitor-upgrade-audit',
    title: 'Audit Competitor Upgrade',
    allow: (me) => me.isSupervisorAccessible(),
  },
});
