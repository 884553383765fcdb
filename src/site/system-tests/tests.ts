import { PANEL_TEST_TYPES as TYPES, type PanelTestType } from '@/common/config/panel-tests';
import { log } from '@/common/lib/log';
import { needsUpdate } from '@/common/panel-tests/why-no-tests';
import { pathsOf } from '@/common/panel-tests/items';
import type { PanelTest } from '@/common/panel-tests/panel-test';
import { PanelTestService } from '@/common/panel-tests/panel-test-service';
import { PanelCapabilitiesService } from '@/common/programming/capabilities';
import { readAgain } from '@/common/programming/read';
import { UserService } from '@/common/session/user-service';
import { useReading } from '@/common/ui/reading';
import { ZWaveService } from '@/common/z-wave/z-wave-service';
import { computed, reactive, ref, watch } from 'vue';
import { useProgrammingSession } from '../programming/session/session';
import { KINDS } from './kinds';

/** The tests for the session's panel. A panel runs one test at a time, and that one is open. */
export function useTests() {
  const { panel, entry, controlSystem } = useProgrammingSession();
  const panelId = panel.panel_id!;
  const dealerId = UserService.dealer_id!;
  const tests = reactive(new Map<PanelTestType, PanelTest>());
  function add(...types: PanelTestType[]): void {
    for (const type of types) tests.set(type, PanelTestService.getPanelTest(dealerId, panelId, type, true));
  }

  async function readDevices(): Promise<void> {
    const devices = (await ZWaveService.getDevices(panelId)).map(({ zwave_setup }) => ({ ...zwave_setup }));
    for (const test of tests.values()) if (KINDS[test.testType].items === 'devices') test.takeDevices(devices);
  }
  async function addMotionTest(): Promise<void> {
    if (await PanelCapabilitiesService.supportsPirWalkTest(entry)) add(TYPES.PIR_WALK_TEST);
  }
  add(TYPES.COMM_TEST, TYPES.SENSOR_TEST, TYPES.WIRELESS_TEST);
  if (controlSystem.services_manager?.zwave_node_edit_enabled) {
    add(TYPES.ZWAVE_DIAGNOSTICS_TEST, TYPES.ZWAVE_OPTIMIZATION);
    useReading('Z-Wave devices', readDevices, { failed: 'Error getting Z-Wave device list' });
  }
  addMotionTest().catch(log.debug);
  /** The panel tests what it has now. A colleague may have changed that since the lists were read. */
  function readItems(test: PanelTest): void {
    const { items } = KINDS[test.testType];
    if (items === 'zones') readAgain(panel, 'zone_informations').catch(log.debug);
    if (items === 'devices') readDevices().catch(log.debug);
  }

  // Waits for the whole list, else missing zones would look as if they were deleted.
  const allZones = computed(() => (panel.rest.zone_informations ? undefined : panel.pristine.zone_informations));
  watch(
    [allZones, () => tests.size],
    () => {
      if (!allZones.value) return;
      for (const test of tests.values()) if (KINDS[test.testType].items === 'zones') test.takeZones(allZones.value);
    },
    { immediate: true },
  );
  const paths = pathsOf(panel);
  // A path that can't be tested any more must not stay selected.
  for (const path of tests.get(TYPES.COMM_TEST)!.commPaths) path.testing &&= paths.includes(path.connectionType);

  const running = computed(() => PanelTestService.runningTest(panelId));
  const chosen = ref<PanelTestType>(TYPES.COMM_TEST);
  watch(running, (test) => test && (chosen.value = test.testType), { immediate: true, flush: 'sync' });
  watch(running, (test) => test && readItems(test));

  return reactive({
    tests,
    paths,
    open: computed(() => tests.get(chosen.value)!),
    isRunning: computed(() => running.value !== undefined),
    choose: (type: PanelTestType) => (chosen.value = type),
    /** Why the test can't be run. Undefined if it can. */
    whyClosed({ testType, zones, devices }: PanelTest): string | undefined {
      const items = { paths, zones, devices }[KINDS[testType].items];
      return needsUpdate(panel) ?? (items.length ? undefined : KINDS[testType].nothing);
    },
  });
}
