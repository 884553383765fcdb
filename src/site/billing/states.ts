/*
 * Registers the dealer's invoices page, which loads on demand and requires the
 * canViewDealerInvoices right.
 */
import { defineStates } from '@/common/router/states';
import { feature } from '../contexts';

export const billingStates = defineStates({
  'app.dealer.dealer-invoices-download': {
    url: '/invoices',
    title: 'Invoices Download',
    resolve: feature('canViewDealerInvoices'),
    view: () => import('./invoice-download.vue'),
  },
});
