/*
 * Collects what the analytics screen shows about the current system's panel: fixed facts, live
 * measurements and the state of the request. One reactive page object holds it all. The request
 * hands this object to PanelDataService, and the getters derive their tables from its
 * realTimeStats, so they follow new values by themselves. If statistics are impossible for the
 * panel, the user is told why and taken back without the panel being asked.
 */
import { control_system_comm_type, control_system_hardware_model, versionOf } from '@/common/filters/systems';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { voltageType, whyNoStatistics } from '@/common/statistics/why-no-statistics';
import { PanelDataService } from '@/common/statistics/panel-statistics-service';
import type { RealTimeStats } from '@/common/statistics/real-time';
import { momentText } from '@/common/statistics/times';
import type { LoadedPanel } from '@/common/systems/control-system-model';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { openDialog, Popups } from '@/common/ui/popups';
import { useReading } from '@/common/ui/reading';
import { reactive } from 'vue';
import HourlySignal from './hourly-signal.vue';

type Facts = Record<string, string>;
/**
 * Undefined stays undefined, so that known can drop the row. A measured 0 becomes "0 V", which is
 * not empty and therefore stays.
 */
const withUnit = (value: number | undefined, unit: string) => (value === undefined ? undefined : `${value} ${unit}`);
/** Leaves out unknown values. */
const known = (facts: Record<string, string | null | undefined>): Facts =>
  Object.fromEntries(Object.entries(facts).filter((fact): fact is [string, string] => Boolean(fact[1])));

/**
 * The rows up to the connection type are present even if their value is empty. Those inside known
 * disappear when there is no value, for example the cell signal before the panel has answered.
 */
function factsOf(panel: LoadedPanel, stats: RealTimeStats): Facts {
  const system = ControlSystemsService.currentControlSystem;
  return {
    Customer: UserService.customerInfo?.name ?? '',
    Account: `${panel.account_prefix}-${panel.account_number}`,
    'System Name': system.name ?? '',
    Type: control_system_hardware_model(panel.hardware_model, panel.hardware_model_name) ?? '',
    'Software Version': versionOf(panel),
    'Last App Connection': momentText(panel.last_connected_at ?? ''),
    'Connection Type': control_system_comm_type(panel.comm_type),
    ...known({
      'Cellular Module': panel.cell_modem_model,
      'Module Firmware': panel.cell_modem_firmware,
      Network: system.requiresDeviceId() ? panel.sim?.carrier : undefined,
      'Current Cell Signal': withUnit(stats.current_cell_signal, 'dBm'),
    }),
  };
}

/**
 * The label of the voltage row depends on the model, hence the computed key. Retries of 0 are
 * turned into the text "0" first, as known would drop a bare zero.
 */
const measurementsOf = ({ hardware_model }: LoadedPanel, stats: RealTimeStats): Facts =>
  known({
    'Worst Cell Signal': withUnit(stats.weakest_cell_signal, 'dBm'),
    'Best Cell Signal': withUnit(stats.strongest_cell_signal, 'dBm'),
    'Retries-Cellular': stats.cell_retries?.toString(),
    'Retries-Network': stats.network_retries?.toString(),
    [voltageType(hardware_model)]: withUnit(stats.ac_voltage, 'V'),
    'Battery Voltage': withUnit(stats.dc_voltage, 'V'),
  });

/** The panel's current measurements. It is asked when the screen opens, and whenever the user refreshes them. */
export function useSystemAnalytics() {
  // Needs a current system with a loaded panel. It is read once, so the page stays with this
  // panel.
  const panel = ControlSystemsService.currentControlSystem.panel!;
  const panel_id = panel.id!;
  const states = useStates();

  const page = reactive({
    realTimeStats: {} as RealTimeStats,
    realTimeStatsLoading: false,
    /** Whether the panel has answered. */
    isThereData: false,
    get facts(): Facts {
      return factsOf(panel, page.realTimeStats);
    },
    get measurements(): Facts {
      return measurementsOf(panel, page.realTimeStats);
    },
    /** Whether the panel has answered without any measurement. */
    get isBare(): boolean {
      // The time of the answer is no measurement, so an answer with nothing but created_at is
      // bare. Before any answer the values are empty too, and every is true for an empty list, so
      // isThereData has to be checked as well.
      const { created_at: _, ...values } = page.realTimeStats;
      return page.isThereData && Object.values(values).every((value) => value === undefined);
    },
    refreshAnalyticsData,
    showHourlySignalModal: () => void openDialog(HourlySignal, { panel_id }),
  });

  const report = useReading(
    'report',
    async () => {
      // The flag is cleared first and set again after the message went through, so a failed
      // refresh doesn't count as an answer.
      Object.assign(page, { isThereData: false, realTimeStatsLoading: true });
      await PanelDataService.sendTelvorMessage(panel_id, page, false);
      page.isThereData = true;
    },
    { isLater: true },
  );
  /** If the user closes the message, the button shows that the panel is still being asked. */
  async function refreshAnalyticsData(): Promise<void> {
    // A second tap while the panel is being asked does nothing.
    if (!page.realTimeStatsLoading) await Popups.busy(report.read(), 'Refreshing Analytics data...', () => {});
  }

  // Waits until the message is closed, as going back at once would take the user away from the
  // screen it explains.
  async function sayNoAndLeave(why: string): Promise<void> {
    await Popups.tell('No Statistics Available', why);
    states.back();
  }

  // The page is returned in either case, so the view has something to render while the message is
  // open.
  const why = whyNoStatistics(panel);
  void (why ? sayNoAndLeave(why) : refreshAnalyticsData());
  return page;
}
