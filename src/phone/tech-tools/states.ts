import { defineStates } from '@/common/router/states';
import type { SystemParams } from '@/common/systems/entering';

export const techToolsStates = defineStates({
  'tech-tools': { url: '/tech-tools', title: 'Tech Tools' },
  'dealer.tools': { url: '/tools', title: 'Tools' },
  'dealer.customer.controlsystem.tech-tools': {
    url: '/tech-tools/:panel_id',
    title: 'Tech Tools',
    resolve: { panel: async (params: SystemParams) => (await import('../system-resolves')).checkPanel(params) },
  },
  'dealer.customer.controlsystem.tech-tools.systemtests': { url: '/com-test', title: 'System Tests' },
  'dealer.customer.controlsystem.tech-tools.comTest': { url: '/com-test', title: 'Communication Test' },
  'dealer.customer.controlsystem.tech-tools.sensorTest': {
    url: '/sensor-test',
    title: 'Sensor Test',
    params: { test_type: 'sensor_test', walk_test_type: 'S' },
  },
  'dealer.customer.controlsystem.tech-tools.wirelessTest': {
    url: '/sensor-test',
    title: 'Wireless Test',
    params: { test_type: 'wireless_test', walk_test_type: 'W' },
  },
  'dealer.customer.controlsystem.tech-tools.pirTest': {
    url: '/pir-test',
    title: 'PIR Test',
    params: { test_type: 'pir_test', walk_test_type: 'P' },
  },
  'dealer.customer.controlsystem.tech-tools.zWaveTest': {
    url: '/z-wave-test',
    title: 'Z-Wave Test',
    params: { test_type: 'zwave_test' },
  },
  'dealer.customer.controlsystem.tech-tools.zWaveOptimize': {
    url: '/z-wave-optimize',
    title: 'Z-Wave Optimization',
    params: { test_type: 'zwave_optimize' },
  },
  'dealer.customer.controlsystem.tech-tools.systemAnalytics': { url: '/system-analytics', title: 'System Analytics' },
});
