/*
 * Declares the addresses and titles of the sign-in, password and PIN states;
 * `passwordConfirmation` has no view of its own here.
 */
import { defineStates } from '@/common/router/states';

export const loginStates = defineStates({
  login: { url: '/login', title: 'Fieldkit Login', view: () => import('./login.vue') },
  resetPassword: { url: '/login/reset', title: 'Reset Password', view: () => import('./reset-password.vue') },
  pinEntry: { url: '/pin', title: 'PIN Entry', view: () => import('./pin.vue') },
  passwordConfirmation: { url: '/login/pass/confirm', title: 'Confirm Password' },
});
