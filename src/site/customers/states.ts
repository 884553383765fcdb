import { defineStates } from '@/common/router/states';
import { appUser, customer } from '../contexts';

export const customersStates = defineStates({
  // An id holds digits alone, so that "new" is none.
  'app.customers': {
    url: '/dealers/:dealer_id/customers/:customer_id(\\d*)',
    abstract: true,
    resolve: customer,
  },
  'app.customers.new': { url: 'new', title: 'New Customer', params: { customer_id: '' } },
  'app.customers.customersummary': { url: '', title: 'Customer Summary' },
  'app.customers.customeredit': { url: '/edit', title: 'Edit Customer' },
  'app.newuser': { url: '/customers/:customer_id/users/new', title: 'App User New', resolve: appUser },
  'app.user': {
    url: '/customers/:customer_id/users/:user_id(\\d*)',
    abstract: true,
    title: 'App User View',
    resolve: appUser,
  },
  'app.user.viewuser': { url: '', title: 'App User View' },
  'app.user.edituser': { url: '/edit', title: 'App User Edit' },
});
