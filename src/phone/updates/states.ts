/*
 * Declares two screens for the router, each with a check of the user's rights and a view that is
 * imported only when needed.
 */
import { defineStates } from '@/common/router/states';

export const updatesStates = defineStates({
  'dealer.3gUpgrade': {
    url: '/home/3g-upgrade',
    title: 'Requested Upgrades',
    allow: (me) => me.canViewCustomers(),
    view: () => import('../work-requests/upgrades.vue'),
  },
  'dealer.customer.controlsystem.remote-update': {
    url: '/remoteupdate',
    title: 'Remote Update',
    allow: (me) => me.customRoleAllows('remote_update_view'),
    view: () => import('./remote-update.vue'),
  },
});
