/*
 * Declares the accounting reports page, whose view is loaded on demand and whose access `allow`
 * decides.
 */
import { defineStates } from '@/common/router/states';

export const accountingStates = defineStates({
  'app.accounting-reports': {
    url: '/accounting-reports',
    title: 'Accounting Reports',
    allow: (me) => me.canViewAccountingReports(),
    view: () => import('./accounting-reports.vue'),
  },
});
