/*
 * Declares the states of the tech tools and their tests. The state for a panel holds the right to
 * enter and the check of the panel in the address, and the test states are named below it. Some
 * tests share a view and differ in their params, which carry the kind of test.
 */
import { defineStates } from '@/common/router/states';
import type { SystemParams } from '@/common/systems/entering';

/**
 * KINDS builds the names of six test states from their last parts, and linksOf refers to two
 * states here by name, so renaming one means changing it there too.
 */
export const techToolsStates = defineStates({
  'tech-tools': { url: '/tech-tools', title: 'Tech Tools' },
  'dealer.tools': { url: '/tools', title: 'Tools' },
  'dealer.customer.controlsystem.tech-tools': {
    url: '/tech-tools/:panel_id',
    title: 'Tech Tools',
    // Also hides the Tech Tools link on the system's page, which asks isForUser about this state.
    allow: (me) => me.canUtilizeTechTools(),
    resolve: { panel: async (params: SystemParams) => (await import('../system-resolves')).checkPanel(params) },
    view: () => import('./tech-tools.vue'),
  },
  'dealer.customer.controlsystem.tech-tools.systemtests': {
    url: '/com-test',
    title: 'System Tests',
    view: () => import('./tests/system-tests.vue'),
  },
  'dealer.customer.controlsystem.tech-tools.comTest': {
    url: '/com-test',
    title: 'Communication Test',
    view: () => import('./tests/communication-test.vue'),
  },
  'dealer.customer.controlsystem.tech-tools.sensorTest': {
    url: '/sensor-test',
    title: 'Standard Walk Test',
    params: { test_type: 'sensor_test', walk_test_type: 'S' },
    view: () => import('./tests/walk-test.vue'),
  },
  'dealer.customer.controlsystem.tech-tools.wirelessTest': {
    url: '/sensor-test',
    title: 'Wireless Test',
    params: { test_type: 'wireless_test', walk_test_type: 'W' },
    // The same view as the standard walk test. The params are what sets the two apart: W here, S
    // there.
    view: () => import('./tests/walk-test.vue'),
  },
  'dealer.customer.controlsystem.tech-tools.pirTest': {
    url: '/pir-test',
    title: 'Wireless PIR Test',
    params: { test_type: 'pir_test', walk_test_type: 'P' },
    view: () => import('./tests/motion-test.vue'),
  },
  'dealer.customer.controlsystem.tech-tools.zWaveTest': {
    url: '/z-wave-test',
    title: 'Z-Wave Test',
    params: { test_type: 'zwave_test' },
    view: () => import('./tests/z-wave-test.vue'),
  },
  'dealer.customer.controlsystem.tech-tools.zWaveOptimize': {
    url: '/z-wave-optimize',
    title: 'Z-Wave Optimization',
    params: { test_type: 'zwave_optimize' },
    // Shares its view with the Z-Wave test, so a change to that view affects both. Here test_type
    // is zwave_optimize.
    view: () => import('./tests/z-wave-test.vue'),
  },
  'dealer.customer.controlsystem.tech-tools.systemAnalytics': {
    url: '/system-analytics',
    title: 'System Analytics',
    // A right of its own, apart from the one for the tech tools: without it this screen is closed
    // while Tech Tools can stay open.
    allow: (me) => me.canViewSystemAnalytics(),
    view: () => import('./analytics/system-analytics.vue'),
  },
});
