/*
 * Runs one of two Z-Wave jobs, chosen by the test type in the address, on top of useTest, which
 * starts, ends and cancels it. The device list is read on its own, and each reading is handed to
 * the test as copies, so marks are counted on the test's devices and not on the list.
 */
import { PANEL_TEST_TYPES as TYPES } from '@/common/config/panel-tests';
import type { PanelTest } from '@/common/panel-tests/panel-test';
import { useParams } from '@/common/router/router';
import { computed, reactive, watch } from 'vue';
import { useDevices } from '../../programming/z-wave/use-devices';
import { useTest } from './use-test';

/**
 * With 9 marked devices hasMost is false, with 10 it is true.
 */
const MOST = 10;

/**
 * Holds only what differs between the two; end and cancel are the same for both and are added in
 * useZWaveTest.
 */
const ORDERS = {
  [TYPES.ZWAVE_DIAGNOSTICS_TEST]: {
    start: (test: PanelTest) => test.startZWaveTest(true),
    starting: 'Starting Z-Wave Test...',
    notStarted: 'Error starting Z-Wave test.',
    ending: 'Ending Z-Wave Test...',
  },
  [TYPES.ZWAVE_OPTIMIZATION]: {
    start: (test: PanelTest) => test.startZWaveOptimize(true),
    starting: 'Starting Z-Wave optimization...',
    notStarted: 'Error starting Z-Wave optimization.',
    ending: 'Ending Z-Wave Optimization...',
  },
};

/** The Z-Wave test and the Z-Wave optimization. A test includes the marked devices, an optimization all of them. */
export function useZWaveTest() {
  const { panel_id, test_type } = useParams<{ panel_id: string; test_type: keyof typeof ORDERS }>();
  const run = useTest(test_type, {
    ...ORDERS[test_type],
    end: (test) => test.endTest(),
    cancel: (test) => test.cancelTest(),
  });
  const list = useDevices(panel_id, 'Error getting Z-Wave device list');
  watch(
    () => list.reading.value,
    (devices) => devices && run.test.takeDevices(devices.map((device) => ({ ...device }))),
  );
  // The panel tests what it has now. A colleague may have changed that since the list was read.
  watch(
    () => run.isRunning,
    (isRunning) => isRunning && void list.reading.read(),
  );
  const isOptimization = test_type === TYPES.ZWAVE_OPTIMIZATION;
  const marked = computed(() => run.test.devices.filter(({ testing }) => testing).length);
  // An optimization is ready once a device is listed, while a test also needs a mark: 5 devices
  // with none marked are enough only for the optimization.
  return reactive({
    run,
    list,
    isOptimization,
    marked,
    hasMost: computed(() => marked.value >= MOST),
    isReady: computed(() => (isOptimization ? run.test.devices.length : marked.value) > 0),
  });
}
