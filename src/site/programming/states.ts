import { defineStates } from '@/common/router/states';
import { viewed, edited, byRole } from '../contexts';

export const programmingStates = defineStates({
  'app.panel_programming': {
    url: '/customers/:customer_id/control_systems/:control_system_id/panels/:panel_id/programming',
    frame: true,
    view: () => import('./session/session.vue'),
    title: 'Panel Programming',
    resolve: viewed,
  },
  'app.panel_programming.programming_full': {
    url: '/programming_full',
    title: 'Panel Programming',
    resolve: byRole,
    handedOver: (me) => me.canProgramFullPanel() && me.canEditProgramming(), // its fields are not locked
  },
  'app.panel_programming.programming_print': {
    url: '/programming-print',
    title: 'Panel Programming Printable Output',
    resolve: byRole,
    handedOver: (me) => me.canProgramFullPanel(),
  },
  'app.panel_programming.programming_com': {
    url: '/com',
    title: 'Panel Programming',
    resolve: byRole,
    handedOver: (me) => me.canFastProgramPanel(),
  },
  'app.panel_programming.schedule_new_arming_zn': {
    url: '/schedules/zn/arming/new',
    title: 'New Arming Schedule',
    resolve: viewed,
  },
  'app.panel_programming.schedule_edit_arming_zn': {
    url: '/schedules/zn/arming/edit',
    title: 'Edit Arming Schedule',
    resolve: viewed,
  },
  'app.panel_programming.schedules_list_zn': { url: '/schedules_list_zn', title: 'Schedules List' },
  'app.panel_programming.schedule_new_output_zn': {
    url: '/schedules/zn/output/new',
    title: 'Create New Output Schedule',
    resolve: viewed,
  },
  'app.panel_programming.schedule_edit_output_zn': {
    url: '/schedules/zn/output/:number/edit',
    title: 'Edit Output Schedule',
    resolve: viewed,
  },
  'app.panel_programming.schedule_new_favorite_zn': {
    url: '/schedules/zn/favorite/new',
    title: 'Create New Favorite Schedule',
    resolve: viewed,
  },
  'app.panel_programming.schedule_edit_favorite_zn': {
    url: '/schedules/zn/favorite/:number/edit',
    title: 'Edit Favorite Schedule',
    resolve: viewed,
  },
  'app.panel_programming.schedule_new_zq': { url: '/schedules/zq/new', title: 'Create New Schedule', resolve: edited },
  'app.panel_programming.schedules_zq': { url: '/schedules/zq', title: 'Schedules List', resolve: edited },
  'app.panel_programming.schedule_edit_zq': {
    url: '/schedules/zq/:schedule_number/edit',
    title: 'Edit Schedule',
    resolve: edited,
  },
  'app.panel_programming.area_settings_zq': { url: '/area-settings-zq', title: 'Area Settings' },
  'app.panel_programming.user_codes_new': {
    url: '/user_codes/new/credentials/:credential_id',
    title: 'Create User Code',
    params: { credential_id: '' },
    resolve: edited,
  },
  'app.panel_programming.user_codes_edit': {
    url: '/user_codes/:user_number/edit',
    title: 'Edit User Code',
    resolve: viewed,
  },
  'app.panel_programming.user_codes': { url: '/user_codes', title: 'User Codes List', resolve: viewed },
  'app.panel_programming.profiles_new': { url: '/profiles/new', title: 'Create Profile', resolve: edited },
  'app.panel_programming.profiles_edit': {
    url: '/profiles/:profile_number/edit',
    title: 'Edit Profile',
    resolve: edited,
  },
  'app.panel_programming.profiles': { url: '/profiles', title: 'Profiles List', resolve: edited },
});
