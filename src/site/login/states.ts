import { defineStates } from '@/common/router/states';

export const loginStates = defineStates({
  // The frame of all pages that need no sign-in.
  page: { url: '/page', abstract: true, frame: true },
  'page.login': { url: '/login', title: 'Login', view: () => import('./login.vue') },
});
