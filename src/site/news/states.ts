/*
 * Ties the news page to its address, title and view.
 */
import { defineStates } from '@/common/router/states';

export const newsStates = defineStates({
  'app.newsitems': { url: '/news-items', title: 'News Items', view: () => import('./news-items.vue') },
});
