/*
 * Defines the routes of the system pages: viewing, editing, adding, analytics and automation.
 * `resolve` takes its context from `viewed` for the pages that show a system and from `edited` for
 * the forms. States whose names aren't nested below their parent's name it with `under`.
 */
import { defineStates } from '@/common/router/states';
import { viewed, edited } from '../contexts';

/**
 * Shared by three states: the edit page with a SIM number, /edit2, and control_system_new_2. As a
 * function it loads the code of the page only when called.
 */
const editor = () => import('./edit/system-edit.vue');
/**
 * Used for the plain /edit address, while /edit2 gets the other editor.
 */
const olderEditor = () => import('./edit/older-system-edit.vue');

export const systemStates = defineStates({
  // The pages of the states below this one replace its own page.
  'app.control_system': {
    url: '/customers/:customer_id/control_systems/:control_system_id',
    frame: true,
    title: 'System Information',
    allow: (me) => me.canViewSystems(),
    resolve: viewed,
    views: { default: () => import('./view/system-page.vue') },
  },
  'app.control_system_edit': {
    url: '/customers/:customer_id/control_systems/:control_system_id/edit/:simNumber',
    under: 'app.control_system',
    title: 'System Information',
    params: { simNumber: '' },
    resolve: edited,
    view: editor,
  },
  'app.control_system_edit2': {
    url: '/customers/:customer_id/control_systems/:control_system_id/edit',
    under: 'app.control_system',
    title: 'System Information',
    resolve: edited,
    view: olderEditor,
  },
  'app.control_system_edit_temp': {
    url: '/customers/:customer_id/control_systems/:control_system_id/edit2',
    under: 'app.control_system',
    title: 'System Information',
    resolve: edited,
    view: editor,
  },
  'app.control_system_new': {
    url: '/customers/:customer_id/control_system_new',
    under: 'app.customers.customersummary',
    title: 'System Information',
    allow: (me) => me.canAddSystems(),
    resolve: edited,
    view: () => import('./edit/new-system.vue'),
  },
  'app.control_system_new2': {
    url: '/customers/:customer_id/control_system_new_2',
    under: 'app.customers.customersummary',
    title: 'System Information',
    // Needs the same right as app.control_system_new, but opens the shared editor instead of a
    // page of its own.
    allow: (me) => me.canAddSystems(),
    resolve: edited,
    view: editor,
  },
  'app.control_system.panel_statistics': {
    url: '/panelstatistics',
    title: 'System Analytics',
    allow: (me) => me.canViewSystemAnalytics(),
    resolve: viewed,
    view: () => import('./statistics/panel-statistics.vue'),
  },
  'app.control_system.automation': {
    url: '/automation',
    title: 'Automation List',
    // Both rights are needed: seeing the programming alone doesn't open the list.
    allow: (me) => me.canViewProgramming() && me.canViewAutomation(),
    resolve: viewed,
    view: () => import('./automation/automation.vue'),
  },
});
