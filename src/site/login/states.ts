import { defineStates } from '@/common/router/states';

export const loginStates = defineStates({
  'page.login': { url: '/login', title: 'Login', view: () => import('./login.vue') },
});
