/*
 * Defines the modem reports page, limited to users who pass canViewCellularSunset.
 */
import { defineStates } from '@/common/router/states';

export const modemUpgradesStates = defineStates({
  'app.dealer.modem-reports': {
    url: '/modem-reports',
    title: 'Modem Reports',
    allow: (me) => me.canViewCellularSunset(),
    view: () => import('./modem-reports.vue'),
  },
});
