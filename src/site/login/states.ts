import { defineStates } from '@/common/router/states';

export const loginStates = defineStates({
  // Around everything that is open to everybody
  page: { url: '/page', abstract: true, frame: true },
  'page.login': { url: '/login', title: 'Login', view: () => import('./login.vue') },
});
