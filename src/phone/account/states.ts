/*
 * Declares the addresses, titles and views of the account screens. Each view is a function with a
 * dynamic import, so its code is loaded only when that function is called.
 */
import { defineStates } from '@/common/router/states';

export const accountStates = defineStates({
  intro: { url: '/login/intro', title: 'Welcome', view: () => import('./intro.vue') },
  changePassword: {
    url: '/login/change',
    title: 'Change Password',
    view: () => import('./change-password.vue'),
  },
  serverStatus: { url: '/ServerStatus', title: 'Server Status', view: () => import('./server-status.vue') },
  'dealer.about': { url: '/about', title: 'About', view: () => import('./about.vue') },
  'dealer.settings': { url: '/settings', title: 'My Settings', view: () => import('./settings.vue') },
  'dealer.settings.pinSetup': {
    url: '/pinSetup/:setupPIN',
    title: 'PIN Setup',
    // This screen comes from the login folder.
    view: () => import('../login/pin.vue'),
  },
});
