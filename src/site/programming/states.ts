/*
 * Defines the pages for programming a panel: one parent state with the panel's address and, under
 * its name, states for full programming, printing, the communicator, schedules, user codes and
 * profiles. An entry pairs an address with a view that is imported on demand. Rules about the user
 * go into `allow` and `handedOver`, which are functions of `me`. Schedule and profile pages take
 * their `needs` and `allow` from shared constants, and pages that belong to a list name that list
 * in `under`.
 */
import { defineStates, type StateConfig } from '@/common/router/states';
import { viewed, edited, byRole } from '../contexts';

/** For pages with a right of their own. Asked before the panel is known, so only the role counts. */
const onlyWith = (key: 'profiles_view' | 'schedules_view') =>
  ({ allow: (me) => !me.isTechSupport() && me.customRoleAllows(key) }) satisfies Partial<StateConfig>;
/**
 * Spread into the zn schedule states, so that their `needs` and `allow` stay the same. Without `as
 * const` the type of `needs` would widen to string.
 */
const schedulesZn = { needs: 'schedules_zn', ...onlyWith('schedules_view') } as const;
/**
 * Area settings spread this too, so whoever lacks `schedules_view` is kept from them as well as
 * from the zq schedules.
 */
const schedulesZq = { needs: 'schedules_zq', ...onlyWith('schedules_view') } as const;
/**
 * A tech support user is turned down even if their custom role has `profiles_view`, because both
 * conditions must hold.
 */
const profiles = { needs: 'profiles', ...onlyWith('profiles_view') } as const;

/**
 * The names are also written as strings in other places: in `under`, in the link of the user list
 * and in the editor's LIST. Rename them together.
 */
export const programmingStates = defineStates({
  'app.panel_programming': {
    url: '/customers/:customer_id/control_systems/:control_system_id/panels/:panel_id/programming',
    frame: true,
    // The import stands inside a function, so the page's module is loaded when the function is
    // called and not with this table.
    view: () => import('./session/session.vue'),
    title: 'Panel Programming',
    resolve: viewed,
  },
  'app.panel_programming.programming_full': {
    url: '/programming_full',
    view: () => import('./full/programming-full.vue'),
    title: 'Panel Programming',
    // The right to view is enough to open the page. `handedOver` asks for two other rights, and
    // both must be there.
    allow: (me) => me.canViewProgramming(),
    resolve: byRole,
    handedOver: (me) => me.canProgramFullPanel() && me.canEditProgramming(), // the page doesn't lock its fields
  },
  'app.panel_programming.programming_print': {
    url: '/programming-print',
    view: () => import('./print/programming-print.vue'),
    title: 'Panel Programming Printable Output',
    // Without the right to print, it shows backups.
    allow: (me) => me.canViewPrintProgramming() || me.canViewProgramming(),
    resolve: byRole,
    handedOver: (me) => me.canProgramFullPanel(),
  },
  'app.panel_programming.programming_com': {
    url: '/com',
    needs: 'communicator',
    view: () => import('./communicator/programming-com.vue'),
    title: 'Panel Programming',
    allow: (me) => me.canViewProgramming(),
    resolve: byRole,
    // This page goes by the right to fast programming, where the full and print pages ask
    // `canProgramFullPanel`.
    handedOver: (me) => me.canFastProgramPanel(),
  },
  'app.panel_programming.schedule_new_arming_zn': {
    url: '/schedules/zn/arming/new',
    under: 'app.panel_programming.schedules_list_zn',
    ...schedulesZn,
    // The same component serves all six zn states that create or edit a schedule, so a change to
    // it affects arming, output and favorite schedules alike.
    view: () => import('./schedules/zn/schedule-edit.vue'),
    title: 'New Arming Schedule',
    resolve: viewed,
  },
  'app.panel_programming.schedule_edit_arming_zn': {
    url: '/schedules/zn/arming/edit',
    under: 'app.panel_programming.schedules_list_zn',
    ...schedulesZn,
    // Unlike the edit pages for output and favorite schedules, this address has no `:number`, so
    // it can't tell one arming schedule from another.
    view: () => import('./schedules/zn/schedule-edit.vue'),
    title: 'Edit Arming Schedule',
    resolve: viewed,
  },
  'app.panel_programming.schedules_list_zn': {
    url: '/schedules_list_zn',
    ...schedulesZn,
    view: () => import('./schedules/zn/schedule-list.vue'),
    title: 'Schedules List',
  },
  'app.panel_programming.schedule_new_output_zn': {
    url: '/schedules/zn/output/new',
    under: 'app.panel_programming.schedules_list_zn',
    ...schedulesZn,
    view: () => import('./schedules/zn/schedule-edit.vue'),
    title: 'Create New Output Schedule',
    resolve: viewed,
  },
  'app.panel_programming.schedule_edit_output_zn': {
    url: '/schedules/zn/output/:number/edit',
    under: 'app.panel_programming.schedules_list_zn',
    ...schedulesZn,
    view: () => import('./schedules/zn/schedule-edit.vue'),
    title: 'Edit Output Schedule',
    resolve: viewed,
  },
  'app.panel_programming.schedule_new_favorite_zn': {
    url: '/schedules/zn/favorite/new',
    under: 'app.panel_programming.schedules_list_zn',
    ...schedulesZn,
    view: () => import('./schedules/zn/schedule-edit.vue'),
    title: 'Create New Favorite Schedule',
    resolve: viewed,
  },
  'app.panel_programming.schedule_edit_favorite_zn': {
    url: '/schedules/zn/favorite/:number/edit',
    under: 'app.panel_programming.schedules_list_zn',
    ...schedulesZn,
    view: () => import('./schedules/zn/schedule-edit.vue'),
    title: 'Edit Favorite Schedule',
    resolve: viewed,
  },
  'app.panel_programming.schedule_new_zq': {
    url: '/schedules/zq/new',
    under: 'app.panel_programming.schedules_zq',
    ...schedulesZq,
    view: () => import('./schedules/zq/schedule-edit.vue'),
    title: 'Create New Schedule',
    resolve: edited,
  },
  'app.panel_programming.schedules_zq': {
    url: '/schedules/zq',
    ...schedulesZq,
    view: () => import('./schedules/zq/schedule-list.vue'),
    title: 'Schedules List',
    resolve: edited,
  },
  'app.panel_programming.schedule_edit_zq': {
    url: '/schedules/zq/:schedule_number/edit',
    under: 'app.panel_programming.schedules_zq',
    ...schedulesZq,
    // The parameter is called `schedule_number` here but `number` in the zn addresses. Code that
    // reads it must use the name of its own family.
    view: () => import('./schedules/zq/schedule-edit.vue'),
    title: 'Edit Schedule',
    resolve: edited,
  },
  'app.panel_programming.area_settings_zq': {
    url: '/area-settings-zq',
    under: 'app.panel_programming.schedules_zq',
    ...schedulesZq,
    view: () => import('./schedules/zq/area-settings.vue'),
    title: 'Area Settings',
  },
  'app.panel_programming.user_codes_new': {
    url: '/user_codes/new/credentials/:credential_id',
    under: 'app.panel_programming.user_codes',
    title: 'Create User Code',
    needs: 'user_codes',
    // `useUserCodeEditor` chooses a card for the new user only if `Number(credential_id)` is
    // neither zero nor NaN. It then also stops the systems from choosing the user's number.
    view: () => import('./user-codes/user-code-edit.vue'),
    params: { credential_id: '' },
    resolve: edited,
  },
  'app.panel_programming.user_codes_edit': {
    url: '/user_codes/:user_number/edit',
    under: 'app.panel_programming.user_codes',
    title: 'Edit User Code',
    needs: 'user_codes',
    // `user_number` is what makes the editor open an existing user instead of beginning a new one.
    // Without the right to edit user codes the form becomes readonly, whereas a new user is
    // refused.
    view: () => import('./user-codes/user-code-edit.vue'),
    resolve: viewed,
  },
  'app.panel_programming.user_codes': {
    url: '/user_codes',
    title: 'User Codes List',
    needs: 'user_codes',
    // No `allow` here: the right to edit is asked inside the pages, where it decides on the delete
    // column, the word View or Edit, and whether a user can be added.
    view: () => import('./user-codes/user-code-list.vue'),
    resolve: viewed,
  },
  'app.panel_programming.profiles_new': {
    url: '/profiles/new',
    under: 'app.panel_programming.profiles',
    title: 'Create Profile',
    ...profiles,
    view: () => import('./profiles/profile-edit.vue'),
    resolve: edited,
  },
  'app.panel_programming.profiles_edit': {
    url: '/profiles/:profile_number/edit',
    under: 'app.panel_programming.profiles',
    title: 'Edit Profile',
    ...profiles,
    view: () => import('./profiles/profile-edit.vue'),
    resolve: edited,
  },
  'app.panel_programming.profiles': {
    url: '/profiles',
    title: 'Profiles List',
    ...profiles,
    view: () => import('./profiles/profile-list.vue'),
    resolve: edited,
  },
});
