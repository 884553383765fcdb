/*
 * Declares the phone's customer screens as router states. The states named under 'dealer.customer'
 * build on its URL with the customer's id and on its init step, while 'dealer.customernew' stands
 * beside them, as it has no id yet. Views are imported by functions, so the code of a screen loads
 * only when it is needed.
 */
import { defineStates } from '@/common/router/states';

/**
 * The names are used elsewhere as plain text: useCustomerEdit compares with 'dealer.customernew',
 * and the guard searches for 'dealer.customer'. Rename them together.
 */
export const customerStates = defineStates({
  'dealer.customernew': {
    url: '/customers/new',
    title: 'New Customer',
    allow: (me) => me.canAddCustomers(),
    view: () => import('./customer-edit.vue'),
  },
  'dealer.customer': {
    url: '/customer/:customer_id',
    abstract: true,
    resolve: {
      init: async (params: { dealer_id: string; customer_id: string }) =>
        (await import('../resolves')).customerInit(params),
    },
  },
  'dealer.customer.customersummary': {
    url: '/summary',
    title: 'Customer Summary',
    view: () => import('./customer-summary.vue'),
  },
  'dealer.customer.customersystems': {
    url: '/systems-list',
    title: 'Systems',
    view: () => import('./system-list.vue'),
  },
  'dealer.customer.customerusers': {
    url: '/app-user-list',
    title: 'App Users',
    view: () => import('./app-user-list.vue'),
  },
  'dealer.customer.customeredit': {
    url: '/edit',
    title: 'Edit Customer',
    view: () => import('./customer-edit.vue'),
  },
  'dealer.customer.wizadduser': {
    url: '/appuser/new',
    title: 'App Users',
    view: () => import('./app-users/wizard.vue'),
  },
  'dealer.customer.appusernew': {
    url: '/appuser/new',
    title: 'New App User',
    view: () => import('./app-users/user-page.vue'),
  },
  'dealer.customer.appuseredit': {
    url: '/appuser/:user_id',
    title: 'Edit App User',
    view: () => import('./app-users/user-page.vue'),
  },
});
