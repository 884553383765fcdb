import { defineStates } from '@/common/router/states';

export const systemTestsStates = defineStates({
  'app.panel_programming.system_tests': {
    url: '/system_tests.html',
    title: 'System Tests',
    allow: (me) => !me.isTechSupport(),
    needs: 'tests',
    view: () => import('./system-tests.vue'),
  },
});
