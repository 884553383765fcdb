import { PANEL_TEST_TYPES as TYPES, type PanelTestType, WALK_TEST_TYPE } from '@/common/config/panel-tests';
import type { CommPath, PanelTest } from '@/common/panel-tests/panel-test';
import {
  mdiAccessPointNetwork,
  mdiMotionSensor,
  mdiRadioTower,
  mdiWalk,
  mdiWifi,
  mdiZWave,
} from '@quasar/extras/mdi-v7';

interface Kind {
  readonly title: string;
  readonly icon: string;
  readonly items: 'paths' | 'zones' | 'devices';
  /** The message if there is nothing to test. */
  readonly nothing: string;
  readonly start: (test: PanelTest) => Promise<unknown>;
  readonly notStarted: string;
  readonly end: (test: PanelTest) => Promise<unknown>;
}

/** Only one path is tested at a time. */
const pathOf = ({ commPaths }: PanelTest): CommPath => (commPaths[0].testing ? 'N' : 'C');

const end = (test: PanelTest) => test.endTest();
const ZONES = { items: 'zones', nothing: 'No wireless zones have been added' } as const;
const DEVICES = { items: 'devices', nothing: 'No Z-Wave devices have been added', end } as const;
const walk = (kind: 'STANDARD' | 'WIRELESS') => ({
  start: (test: PanelTest) => test.startWalkTest(WALK_TEST_TYPE[kind], true),
  notStarted: 'Error starting walk test.',
  end: (test: PanelTest) => test.endTest(false, WALK_TEST_TYPE[kind]),
});

export const KINDS: Readonly<Record<PanelTestType, Kind>> = {
  [TYPES.COMM_TEST]: {
    title: 'Communication Test',
    icon: mdiRadioTower,
    items: 'paths',
    nothing: 'This panel has neither a network nor a cellular path',
    start: (test) => test.startCommTest(pathOf(test), true),
    notStarted: 'Error starting communication test.',
    end: (test) => test.endTest(pathOf(test)),
  },
  [TYPES.SENSOR_TEST]: {
    title: 'Standard Walk Test',
    icon: mdiWalk,
    items: 'zones',
    nothing: 'No zones have been added',
    ...walk('STANDARD'),
  },
  [TYPES.WIRELESS_TEST]: { title: 'Wireless Test', icon: mdiWifi, ...ZONES, ...walk('WIRELESS') },
  [TYPES.ZWAVE_DIAGNOSTICS_TEST]: {
    title: 'Z-Wave Test',
    icon: mdiZWave,
    ...DEVICES,
    start: (test) => test.startZWaveTest(true),
    notStarted: 'Error starting Z-Wave test.',
  },
  [TYPES.ZWAVE_OPTIMIZATION]: {
    title: 'Z-Wave Optimization',
    icon: mdiAccessPointNetwork,
    ...DEVICES,
    start: (test) => test.startZWaveOptimize(true),
    notStarted: 'Error starting Z-Wave optimization.',
  },
  [TYPES.PIR_WALK_TEST]: {
    title: 'Wireless PIR Test',
    icon: mdiMotionSensor,
    ...ZONES,
    start: (test) => test.startWalkTest(WALK_TEST_TYPE.PIR),
    notStarted: 'Error starting Wireless PIR Walk Test.',
    end,
  },
};
