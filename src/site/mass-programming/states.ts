/*
 * Defines the pages of mass programming: the entry page, the one for a new change and the view of
 * a single change. They share one permission check and one resolve step.
 */
import { defineStates } from '@/common/router/states';
import { updates } from '../contexts';

// Only for people of the dealer itself. Those of a parent dealer get "page not found".
const forMassChanges = {
  allow: (me: { canViewMassProgramming(): boolean }) => me.canViewMassProgramming(),
  resolve: updates('notParentDealerNotOnSelf'),
};

/**
 * The name job_id in the last address must match the parameter that useMassProgrammingView reads.
 */
export const massProgrammingStates = defineStates({
  'app.dealer.mass_programming': {
    url: '/mass-programming',
    title: 'Mass Programming',
    ...forMassChanges,
    // Importing inside a function loads the component only when the page is needed.
    view: () => import('./mass-programming-dashboard.vue'),
  },
  'app.dealer.mass_programming_new': {
    url: '/mass-programming/new',
    under: 'app.dealer.mass_programming',
    title: 'Mass Programming New',
    ...forMassChanges,
    view: () => import('./mass-programming-new.vue'),
  },
  'app.dealer.mass_programming_view': {
    url: '/mass-programming/:job_id/view',
    under: 'app.dealer.mass_programming',
    title: 'Mass Programming View',
    ...forMassChanges,
    view: () => import('./mass-programming-view.vue'),
  },
});
