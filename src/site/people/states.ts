import { defineStates } from '@/common/router/states';

export const peopleStates = defineStates({
  'app.dealer.personnel': { url: '/personnel', title: 'Personnel' },
  'app.dealer.personnel_new': { url: '/personnel/new', title: 'Add New Personnel' },
  'app.dealer.personnel_edit': { url: '/personnel/:user_id/edit', title: 'Personnel' },
  'app.dealer.personnel_custom_roles_list': { url: '/personnel/custom-roles', title: 'Roles' },
  'app.dealer.personnel_custom_roles_new': { url: '/personnel/custom-roles/new', title: 'Add New Role' },
  'app.dealer.personnel_custom_roles_edit': { url: '/personnel/custom-roles/:role_id/edit', title: 'Edit Role' },
});
