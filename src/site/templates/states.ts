/*
 * Maps the addresses of the default programming pages to a list and to one editor that serves both
 * new and existing templates.
 */
import { defineStates } from '@/common/router/states';

export const templatesStates = defineStates({
  'app.dealer.default_programming': {
    url: '/defaults',
    title: 'Default Programming - List',
    allow: (me) => me.canViewDefaultProgramming(),
    view: () => import('./template-list.vue'),
  },
  'app.dealer.default_programming_new': {
    url: '/defaults/new',
    under: 'app.dealer.default_programming',
    title: 'Default Programming - Edit',
    allow: (me) => me.canViewDefaultProgramming(),
    view: () => import('./template-edit.vue'),
  },
  'app.dealer.default_programming_edit': {
    url: '/defaults/:id/:hardware_model/edit',
    under: 'app.dealer.default_programming',
    title: 'Default Programming - Edit',
    // The editor matches the id together with the hardware model, so both must be in the address.
    allow: (me) => me.canViewDefaultProgramming(),
    view: () => import('./template-edit.vue'),
  },
});
