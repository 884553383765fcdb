/*
 * Defines the routes of the field work pages, each with its address, title, access rule and a view
 * that is imported on demand. Four of them ask the user object through `allow`, while the
 * technician map uses a feature in `resolve`. The competitor audit is a direct child of `app`, and
 * the others belong to `app.dealer`, the state of a dealer.
 */
import { defineStates } from '@/common/router/states';
import { feature } from '../contexts';

export const fieldWorkStates = defineStates({
  'app.dealer.customer-engagement': {
    url: '/customer-engagement',
    title: 'Customer Engagement',
    allow: (me) => me.canViewCustomerCampaignEmailTab(),
    view: () => import('./campaigns/campaigns.vue'),
  },
  'app.dealer.service-request-dashboard': {
    url: '/service-request-dashboard',
    title: 'Service Request Dashboard',
    allow: (me) => me.canViewServiceRequests(),
    view: () => import('./requests/dashboard.vue'),
  },
  'app.dealer.track_technician': {
    url: '/track-my-tech',
    title: 'Track my Tech',
    resolve: feature('canViewTechLocator'),
    view: () => import('./tracking/tech-track.vue'),
  },
  'app.dealer.customerreferrals': {
    url: '/customer-referrals',
    title: 'Customer Referrals Program',
    allow: (me) => me.canViewCustomerReferralDashboard(),
    view: () => import('./referrals/referrals.vue'),
  },
  'app.competitorupgrade': {
    url: '/competitor-upgrade-audit',
    title: 'Audit Competitor Upgrade',
    allow: (me) => me.isSupervisorAccessible(),
    view: () => import('./competitors/competitor-upgrades.vue'),
  },
});
