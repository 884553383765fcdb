/*
 * Declares the phone's states for a system and its nearest screens. Views and the code that loads
 * the system are imported dynamically, so they are fetched when a state needs them. The parent
 * state is abstract: it has an address part and a resolve, but no screen of its own.
 */
import { defineStates } from '@/common/router/states';
import type { loadSystem } from '../system-resolves';

// The code that reads a system is loaded with its first screen.
type SystemParams = Parameters<typeof loadSystem>[0];
/**
 * The import of loadSystem above is for its type alone and vanishes at run time, so it doesn't
 * pull the module into the first bundle.
 */
const loaded = { init: async (params: SystemParams) => (await import('../system-resolves')).loadSystem(params) };

export const systemStates = defineStates({
  'edit-gps': { url: '/edit-gps', title: 'Edit GPS' },
  'dealer.customer.controlsystem': {
    url: '/controlsystem/:control_system_id',
    abstract: true,
    resolve: loaded,
  },
  'dealer.customer.controlsystem.controlSystemEdit': {
    url: '/edit',
    title: 'Edit System',
    view: () => import('./edit/system-edit.vue'),
    resolve: loaded,
  },
  'dealer.customer.controlsystem.controlSystemLanding': {
    url: '/summary',
    title: 'System',
    view: () => import('./landing.vue'),
  },
  'dealer.customer.controlsystem.onDemandMonitoring': { url: '/on-demand-monitoring', title: 'On-Demand Monitoring' },
  'dealer.customer.controlsystem.sensorActivity': { url: '/sensor-activity', title: 'Sensor Activity' },
  'dealer.customer.controlsystem.techNotes': {
    url: '/notes',
    title: 'Notes',
    // The same right decides about the link, as linksOf asks isForUser about this state.
    allow: (me) => me.canViewSystemNotesImages(),
    view: () => import('./tech-notes.vue'),
  },
});
