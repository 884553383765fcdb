import { defineStates } from '@/common/router/states';

export const massProgrammingStates = defineStates({
  'app.dealer.mass_programming': { url: '/mass-programming', title: 'Mass Programming' },
  'app.dealer.mass_programming_new': { url: '/mass-programming/new', title: 'Mass Programming New' },
  'app.dealer.mass_programming_view': { url: '/mass-programming/:job_id/view', title: 'Mass Programming View' },
});
