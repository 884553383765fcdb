/*
 * Gathers what a system's start page shows and offers. Facts, links and the state of the
 * connection are worked out from the shared editor whenever they are read, so they follow its
 * changes. Trouble flags and device counts are requested separately, and the page opens without
 * waiting for them. They are read once during setup and again whenever the count of system changes
 * moves on. Opening the page also enters the system in the list of recent ones.
 */
import type { PeripheralCounts, TroubleFlags } from '@/common/api/report-rows';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { RecentActivityService } from '@/common/customers/recent-activity';
import { type Trouble, TROUBLES } from '@/common/customers/troubles';
import { control_system_comm_type, control_system_hardware_model, versionOf } from '@/common/filters/systems';
import { extendScreen } from '@/common/lib/extend-screen';
import { log } from '@/common/lib/log';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { ODataService } from '@/common/reports/odata-service';
import { UserService } from '@/common/session/user-service';
import type { LoadedPanel } from '@/common/systems/control-system-model';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { useSystemPage } from '@/common/systems/editor/screen';
import { named } from '@/common/ui/failures';
import { reactive, watch } from 'vue';
import { type SystemLink, linksOf, hasPanel } from './system-links';
import { usePhoneLayer } from './phone-layer';

const RECENT = RecentActivityService.props.storageKeys.system;

/**
 * Gives one to four facts, depending on how far the panel has come. Without an id, there is only a
 * system type of null. With an id but no panel by hasPanel, the type stands alone, and otherwise
 * the serial number, connection and version join it.
 */
function factsOf(panel: LoadedPanel): Record<string, string | null> {
  const { hardware_model, hardware_model_name, programming_type = '', serial_number, comm_type } = panel;
  if (!panel.id) return { 'System Type': null };
  // An empty model also falls back to the programming type, which `??` would not do.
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

/** Shows additional data. If it can't be read, the page just shows less. */
const optional = <T>(reading: Promise<T>, show: (answer: T) => void) =>
  void reading.then(show, (failure) => log.debug(failure));

/** The overview of a system, with links to its areas. */
export function useSystemLanding() {
  const editor = useSystemPage();

  // The answers are written to this reactive object, not to the plain one inside it, so that the
  // page notices when they arrive.
  const members = reactive({
    panelMapData: undefined as TroubleFlags | undefined,
    systemPeripheralsCounts: undefined as PeripheralCounts | undefined,
    get facts(): Record<string, string | null> {
      return factsOf(editor.panel);
    },
    get isPreProgrammed(): boolean {
      // An unknown state counts as not online, so null or undefined also makes this true.
      return hasPanel(editor.panel) && editor.panel.online !== true;
    },
    /** Whether the panel can't be programmed yet, and this user may change that. */
    get mayConnect(): boolean {
      if (!hasPanel(editor.panel) || UserService.panelConnected) return false;
      return UserService.canEditSystems() && UserService.canEditProgramming();
    },
    /** A prepared panel also gets its programming. Asks for a missing serial number. */
    connect: () =>
      named('The first connection failed', InitialConnectionService.ensureConnectionReady(editor.panel.id!)),
    get troubles(): Trouble[] {
      // Until the flags have arrived, or if they can't be read, this list is empty. An empty list
      // therefore doesn't prove that the panel has no troubles.
      return TROUBLES.filter(({ flag }) => members.panelMapData?.[flag]);
    },
    get links(): SystemLink[] {
      return linksOf(editor.controlSystem);
    },
  });

  const dealerId = UserService.dealer_id!;
  function readBeside(): void {
    const { id } = editor.controlSystem; // also the id of the panel
    // Only the flags need a panel. The counts below are requested in either case. If a later
    // reading fails, the earlier values stay on the page.
    if (hasPanel(editor.panel))
      optional(DashboardDataService.getMapDataForPanel(dealerId, id!), (flags) => (members.panelMapData = flags));
    optional(
      ODataService.getSystemPeripheralsCounts(dealerId, id!),
      (counts) => (members.systemPeripheralsCounts = counts),
    );
  }
  // The watcher below runs only when the count changes, so the first reading has to be started
  // here.
  readBeside();
  watch(
    () => ControlSystemsService.changes,
    (changes) => changes && readBeside(), // 0 after a sign-out
  );

  // The ids are taken once, while the name is watched. A renamed system is thus noted again under
  // the same id.
  const { id, customer_id } = editor.controlSystem;
  const customer_name = UserService.customerInfo?.name ?? '';
  const noteOpened = (name?: string | null) =>
    RecentActivityService.updateList(RECENT, { id: id!, customer_id: customer_id!, customer_name, name: name ?? '' });
  // Without `immediate`, the system would be noted only after a change of its name, and not when
  // the page opens.
  watch(() => editor.controlSystem.name, noteOpened, { immediate: true }); // a colleague may rename it

  return extendScreen(usePhoneLayer(editor), members);
}
