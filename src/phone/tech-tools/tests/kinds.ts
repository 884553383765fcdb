/*
 * Ties each panel test to the state that runs it and to its icon. The system tests screen builds
 * its rows from this table, so a new test needs an entry here and a state of the same name.
 */
import { PANEL_TEST_TYPES as TYPES } from '@/common/config/panel-tests';
import {
  mdiAccessPointNetwork,
  mdiMotionSensor,
  mdiTransmissionTower,
  mdiWalk,
  mdiWifi,
  mdiZWave,
} from '@quasar/extras/mdi-v7';

/**
 * The generic parameter and const keep the exact name as the type, not just string, so
 * state('comTest') can be checked against the known states.
 */
const state = <N extends string>(name: N) => `dealer.customer.controlsystem.tech-tools.${name}` as const;

/** In the order in which they are listed. */
export const KINDS = [
  { type: TYPES.COMM_TEST, state: state('comTest'), icon: mdiTransmissionTower },
  { type: TYPES.SENSOR_TEST, state: state('sensorTest'), icon: mdiWalk },
  { type: TYPES.WIRELESS_TEST, state: state('wirelessTest'), icon: mdiWifi },
  { type: TYPES.ZWAVE_DIAGNOSTICS_TEST, state: state('zWaveTest'), icon: mdiZWave },
  { type: TYPES.ZWAVE_OPTIMIZATION, state: state('zWaveOptimize'), icon: mdiAccessPointNetwork },
  { type: TYPES.PIR_WALK_TEST, state: state('pirTest'), icon: mdiMotionSensor },
];
