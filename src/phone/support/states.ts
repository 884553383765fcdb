/*
 * Declares the addresses of the support screens: the support center opens from the dealer or from
 * within a system, with the same component, and the troubleshooting guide only within a system.
 */
import { defineStates } from '@/common/router/states';

export const supportStates = defineStates({
  'dealer.support-succinct': {
    url: '/support-succinct',
    title: 'Support Center',
    // Imported when the screen is opened.
    view: () => import('../tech-tools/support/tech-support.vue'),
  },
  'dealer.customer.controlsystem.support': {
    url: '/support',
    title: 'Support Center',
    view: () => import('../tech-tools/support/tech-support.vue'),
  },
  'dealer.customer.controlsystem.trblshoot-guide': {
    url: '/troubleshoot',
    title: 'Troubleshooting Guide',
    view: () => import('../tech-tools/support/trblshoot-guide.vue'),
  },
});
