import { defineStates } from '@/common/router/states';

export const billingStates = defineStates({
  'app.dealer.dealer-invoices-download': { url: '/invoices', title: 'Invoices Download' },
});
