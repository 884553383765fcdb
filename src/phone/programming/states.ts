/*
 * Declares the screens for programming a control system, each with its url, its title, the
 * component to show and, for most, a check of the user's rights. The last five states are children
 * of an abstract one, which has no view of its own. That parent takes panel_id from the url and
 * resolves the panel through checkPanel. Components are imported inside functions, so their code
 * is loaded only when a view is asked for.
 */
import { defineStates } from '@/common/router/states';
import type { SystemParams } from '@/common/systems/entering';

export const programmingStates = defineStates({
  'dealer.customer.controlsystem.full_programming': {
    url: '/full_programming',
    title: 'Full Programming',
    allow: (me) => me.canViewProgramming(),
    // The full, print and programming_com states share this component, so a change to it reaches
    // all three.
    view: () => import('./hand-over.vue'),
  },
  'dealer.customer.controlsystem.print_programming': {
    url: '/print-programming',
    title: 'Print Programming',
    allow: (me) => me.canViewProgramming(),
    view: () => import('./hand-over.vue'),
  },
  'dealer.customer.controlsystem.programming_com': {
    url: '/fast-programming',
    title: 'Fast Programming',
    allow: (me) => me.canViewProgramming(),
    view: () => import('./hand-over.vue'),
  },
  'dealer.customer.controlsystem.fast-programming': {
    url: '/fast-programming',
    title: 'Fast Programming',
    view: () => import('./fast-programming.vue'),
  },
  'dealer.customer.controlsystem.z-wave': {
    url: '/zwave',
    title: 'Z-Wave',
    allow: (me) => me.canViewProgramming(),
    view: () => import('./z-wave/z-wave.vue'),
  },
  'dealer.customer.controlsystem.programming': {
    url: '/programming/:panel_id',
    abstract: true,
    resolve: { panel: async (params: SystemParams) => (await import('../system-resolves')).checkPanel(params) },
  },
  'dealer.customer.controlsystem.programming.sensors': {
    url: '/sensors',
    title: 'Zones',
    allow: (me) => me.canViewProgramming(),
    view: () => import('./sensors.vue'),
  },
  'dealer.customer.controlsystem.programming.usercodes': {
    url: '/usercodes',
    title: 'User Codes',
    view: () => import('./user-codes/user-codes.vue'),
  },
  'dealer.customer.controlsystem.programming.profiles-list': {
    url: '/profiles',
    title: 'Profiles',
    // Profiles depend on a right of their own, so a user who may view programming doesn't get this
    // list by that alone, unlike zones, devices and outputs.
    allow: (me) => me.customRoleAllows('profiles_view'),
    view: () => import('./profiles/profiles.vue'),
  },
  'dealer.customer.controlsystem.programming.devices': {
    url: '/devices',
    title: 'Devices',
    allow: (me) => me.canViewProgramming(),
    view: () => import('./devices.vue'),
  },
  'dealer.customer.controlsystem.programming.outputs': {
    url: '/outputs',
    title: 'Outputs',
    allow: (me) => me.canViewProgramming(),
    view: () => import('./outputs.vue'),
  },
});
