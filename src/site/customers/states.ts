/*
 * Declares the routes for customers and their app users, with the right that each page needs and
 * the component it shows. The abstract states hold the shared path and `resolve`, and the states
 * named after them with a further dot add the rest of the path. Views are imported inside
 * functions, so a page's code is loaded only when its view is asked for.
 */
import { defineStates } from '@/common/router/states';
import { appUser, customer } from '../contexts';

export const customersStates = defineStates({
  // Only digits are an id, so that "new" is not taken for one.
  'app.customers': {
    url: '/dealers/:dealer_id/customers/:customer_id(\\d*)',
    abstract: true,
    resolve: customer,
  },
  'app.customers.new': {
    url: 'new',
    under: 'app.dealer.dashboard',
    title: 'New Customer',
    params: { customer_id: '' },
    allow: (me) => me.canAddCustomers(),
    view: () => import('./customer-edit.vue'),
  },
  'app.customers.customersummary': {
    url: '',
    title: 'Customer Summary',
    allow: (me) => me.canViewCustomers(),
    view: () => import('./customer-summary.vue'),
  },
  'app.customers.customeredit': {
    url: '/edit',
    under: 'app.customers.customersummary',
    title: 'Edit Customer',
    allow: (me) => me.canEditCustomers(),
    // The same component as for a new customer. There `customer_id` is empty, here it comes from
    // the path.
    view: () => import('./customer-edit.vue'),
  },
  'app.newuser': {
    url: '/customers/:customer_id/users/new',
    under: 'app.customers.customersummary',
    title: 'App User New',
    resolve: appUser,
    allow: (me) => me.canCreateUsers(),
    // Shared with `app.user.edituser`, whose path has a `user_id` where this one has none.
    view: () => import('./app-users/user-edit.vue'),
  },
  'app.user': {
    url: '/customers/:customer_id/users/:user_id(\\d*)',
    abstract: true,
    title: 'App User View',
    resolve: appUser,
  },
  'app.user.viewuser': {
    url: '',
    under: 'app.customers.customersummary',
    title: 'App User View',
    allow: (me) => me.canViewUsers(),
    view: () => import('./app-users/user-view.vue'),
  },
  'app.user.edituser': {
    url: '/edit',
    under: 'app.customers.customersummary',
    title: 'App User Edit',
    allow: (me) => me.canEditUsers(),
    view: () => import('./app-users/user-edit.vue'),
  },
});
