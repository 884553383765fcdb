/*
 * Declares the dealer's home screen and the customer finder, whose view is imported on demand and
 * which depends on `canViewCustomers()`.
 */
import { defineStates } from '@/common/router/states';

export const homeStates = defineStates({
  'dealer.home': { url: '/home', title: 'Customer Search', view: () => import('./dealer-home.vue') },
  'dealer.findACustomer': {
    url: '/customer/find',
    title: 'Find a Customer',
    allow: (me) => me.canViewCustomers(),
    view: () => import('./find-customer.vue'),
  },
});
