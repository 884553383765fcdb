/*
 * Declares the addresses of the search page and the dealer list, whose views are loaded on demand.
 */
import { defineStates } from '@/common/router/states';

export const searchStates = defineStates({
  'app.dealer.search': {
    url: '/search/:criteria/:parameter',
    title: 'Search',
    view: () => import('./search.vue'),
  },
  'app.dealer.dealers': { url: '/dealers', title: 'Dealer List', view: () => import('./dealers.vue') },
});
