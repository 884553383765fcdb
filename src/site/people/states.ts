/*
 * Declares the pages for personnel and for custom roles: their addresses, titles and who may open
 * them. In both groups, adding and editing share one view. Views are imported inside functions, so
 * their code is loaded only when a page needs it, and `under` names the list that a page belongs
 * to.
 */
import { defineStates } from '@/common/router/states';

export const peopleStates = defineStates({
  'app.dealer.personnel': {
    url: '/personnel',
    title: 'Personnel',
    view: () => import('./personnel/personnel-list.vue'),
    allow: (me) => me.canViewPersonnel(),
  },
  'app.dealer.personnel_new': {
    url: '/personnel/new',
    under: 'app.dealer.personnel',
    title: 'Add New Personnel',
    view: () => import('./personnel/personnel-edit.vue'),
    allow: (me) => me.canCreatePersonnel(),
  },
  // Without `allow`, as everybody can edit their own record here.
  'app.dealer.personnel_edit': {
    url: '/personnel/:user_id/edit',
    under: 'app.dealer.personnel',
    title: 'Personnel',
    resolve: {
      // The import stands inside the function for the same reason: `person-init` is loaded when
      // the person is resolved.
      person: async (params: { user_id: string }) => (await import('./personnel/person-init')).personInit(params),
    },
    view: () => import('./personnel/personnel-edit.vue'),
  },
  'app.dealer.personnel_custom_roles_list': {
    url: '/personnel/custom-roles',
    title: 'Roles',
    view: () => import('./roles/custom-roles-list.vue'),
    allow: (me) => me.canViewPersonnel(),
  },
  'app.dealer.personnel_custom_roles_new': {
    url: '/personnel/custom-roles/new',
    under: 'app.dealer.personnel_custom_roles_list',
    title: 'Add New Role',
    view: () => import('./roles/custom-roles-edit.vue'),
    allow: (me) => me.canCreatePersonnel(),
  },
  'app.dealer.personnel_custom_roles_edit': {
    url: '/personnel/custom-roles/:role_id/edit',
    under: 'app.dealer.personnel_custom_roles_list',
    title: 'Edit Role',
    view: () => import('./roles/custom-roles-edit.vue'),
    // Viewing is enough to open this page, while the page for a new role asks for the right to
    // create.
    allow: (me) => me.canViewPersonnel(),
  },
});
