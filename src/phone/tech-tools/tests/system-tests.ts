/*
 * Builds the rows of the test list from KINDS. Tests are left out if the panel can't be tested at
 * all, if Z-Wave isn't enabled for the system, or if no wireless motion test is possible. The rows
 * are computed from the test objects of PanelTestService, so results and locks change while the
 * list is open.
 */
import { PANEL_TEST_TYPES as TYPES, type PanelTestType } from '@/common/config/panel-tests';
import type { Id } from '@/common/api/odata';
import { log } from '@/common/lib/log';
import { whyNoTests } from '@/common/panel-tests/why-no-tests';
import { testResult } from '@/common/panel-tests/items';
import { PanelTestService } from '@/common/panel-tests/panel-test-service';
import { PanelCapabilitiesService } from '@/common/programming/capabilities';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import type { Item } from '@/common/programming/types';
import { useParams } from '@/common/router/router';
import { UserService } from '@/common/session/user-service';
import type { LoadedPanel } from '@/common/systems/control-system-model';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { computed, reactive, ref } from 'vue';
import { KINDS } from './kinds';

const Z_WAVE: readonly PanelTestType[] = [TYPES.ZWAVE_DIAGNOSTICS_TEST, TYPES.ZWAVE_OPTIMIZATION];

/** Whether the panel has wireless motion sensors that it can test. */
async function hasMotionTest(panel: LoadedPanel, panel_id: Id): Promise<boolean> {
  // Asked first, so that the zones aren't fetched for a panel without this test.
  if (!(await PanelCapabilitiesService.supportsPirWalkTest(panel))) return false;
  const { zone_informations } = await PanelProgrammingService.get('zone_informations', { panel_id });
  // One wireless zone is enough, and a panel without zones gives false.
  return (zone_informations as Item[]).some(({ wireless }) => wireless === 'Y');
}

/** The tests that the panel in the address supports. It runs only one at a time, so the others are locked meanwhile. */
export function useSystemTests() {
  const { panel_id } = useParams<{ panel_id: string }>();
  const { services_manager, panel } = ControlSystemsService.currentControlSystem;
  const { hardware_model, software_version } = panel!;
  const whyNone = whyNoTests({ panel_model: hardware_model!, panel_version: software_version! });

  // The test objects are fetched once and kept, as the rows compare them by identity with the
  // running one.
  const tests = whyNone
    ? []
    : KINDS.map((kind) => ({
        ...kind,
        test: PanelTestService.getPanelTest(UserService.dealer_id!, panel_id, kind.type, true),
      }));
  const hasZWave = services_manager?.zwave_node_edit_enabled === true;
  const hasMotion = ref(false);
  // Not awaited, so the other rows appear at once and the motion test joins them later. If the
  // question fails, it is logged and the row stays hidden.
  if (!whyNone) hasMotionTest(panel!, panel_id).then((has) => (hasMotion.value = has), log.debug);

  // Without Z-Wave, the two types in Z_WAVE are dropped and the communication test, for example,
  // stays.
  const isOffered = (type: PanelTestType) =>
    type === TYPES.PIR_WALK_TEST ? hasMotion.value : hasZWave || !Z_WAVE.includes(type);
  // Undefined if nothing runs, and then no row is locked. While the walk test runs, its own row
  // stays open and the others are locked.
  const running = computed(() => PanelTestService.runningTest(panel_id));
  const rows = computed(() =>
    tests
      .filter(({ type }) => isOffered(type))
      .map(({ test, ...kind }) => ({
        ...kind,
        result: testResult(test),
        isLocked: running.value !== undefined && running.value !== test,
      })),
  );
  return reactive({ whyNone, rows, running });
}
