import { defineStates } from '@/common/router/states';

export const supportStates = defineStates({
  'dealer.support-succinct': { url: '/support-succinct', title: 'Support Center' },
  'dealer.customer.controlsystem.support': { url: '/support', title: 'Support Center' },
  'dealer.customer.controlsystem.trblshoot-guide': { url: '/troubleshoot', title: 'Troubleshooting Guide' },
});
