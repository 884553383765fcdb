import type { PeripheralCounts, TroubleFlags } from '@/common/api/report-rows';
import { type Trouble, TROUBLES } from '@/common/customers/troubles';
import { control_system_comm_type, control_system_hardware_model, versionOf } from '@/common/filters/systems';
import { layer } from '@/common/lib/layer';
import { log } from '@/common/lib/log';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { ODataService } from '@/common/reports/odata-service';
import { UserService } from '@/common/session/user-service';
import type { LoadedPanel } from '@/common/systems/control-system-model';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { useSystemPage } from '@/common/systems/editor/screen';
import { reactive, watch } from 'vue';
import { type Door, doorsOf, hasPanel } from './doors';
import { usePhoneLayer } from './phone-layer';

function factsOf(panel: LoadedPanel): Record<string, string | null> {
  const { hardware_model, hardware_model_name, programming_type = '', serial_number, comm_type } = panel;
  if (!panel.id) return { 'System Type': null };
  const type = {
    'System Type': control_system_hardware_model(hardware_model || programming_type, hardware_model_name),
  };
  if (!hasPanel(panel)) return type;
  return {
    ...type,
    'Serial Number': serial_number,
    'Connection Type': control_system_comm_type(comm_type),
    'Software Version': versionOf(panel),
  };
}

/** Without it the page only says less. */
const optional = <T>(reading: Promise<T>, show: (answer: T) => void) =>
  void reading.then(show, (failure) => log.debug(failure));

/** A system seen at one glance, and the ways into its areas. */
export function useSystemLanding() {
  const editor = useSystemPage();

  const members = reactive({
    panelMapData: undefined as TroubleFlags | undefined,
    systemPeripheralsCounts: undefined as PeripheralCounts | undefined,
    get facts(): Record<string, string | null> {
      return factsOf(editor.panel);
    },
    get isPreProgrammed(): boolean {
      return hasPanel(editor.panel) && editor.panel.online !== true;
    },
    get troubles(): Trouble[] {
      return TROUBLES.filter(({ flag }) => members.panelMapData?.[flag]);
    },
    get doors(): Door[] {
      return doorsOf(editor.controlSystem);
    },
  });

  const dealerId = UserService.dealer_id!;
  function readBeside(): void {
    const { id } = editor.controlSystem; // its panel has the same
    if (hasPanel(editor.panel))
      optional(DashboardDataService.getMapDataForPanel(dealerId, id!), (flags) => (members.panelMapData = flags));
    optional(
      ODataService.getSystemPeripheralsCounts(dealerId, id!),
      (counts) => (members.systemPeripheralsCounts = counts),
    );
  }
  readBeside();
  watch(() => ControlSystemsService.changes, readBeside);

  return layer(usePhoneLayer(editor), members);
}
