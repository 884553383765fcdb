import type { Query } from '@/common/api/http';
import { JobService, type OnProgress } from '@/common/api/job-service';
import type { JobAnswer } from '@/common/api/jobs';
import { withProgress } from '@/common/api/notices';
import type { Id } from '@/common/api/odata';
import { PanelODataAPI } from '@/common/api/reporting';
import { type CarrierQuestion, type DeviceInformation, VerizonV2API, VerizonV2ConnectionsAPI } from '@/common/api/sims';
import {
  type PanelStatistic,
  PanelStatisticsV2API,
  RefreshPanelStatisticsV2API,
  type RefreshedStatistic,
  SendTelvorMessageV2API,
} from '@/common/api/statistics';
import { carrier_codes } from '@/common/filters/systems';
import { service } from '@/common/lib/service';
import { OdataPageService } from '@/common/reports/odata-page-service';
import { named } from '@/common/ui/failures';
import { baseStationIn, carrierError, decodeBaseStation } from './carrier';
import { DAILY_CHARTS, type DailyPoint, isEmpty, pointsOf, type Series } from './daily';
import { daysOf, type HourlyDay, type HourlyPoint, hoursOf } from './hourly';
import { type RealTimeStats, realTimeStatsOf } from './real-time';
import { momentText } from './times';

/** A screen with the reports of the last two months. It must have the three maps, empty, before the call. */
interface DailyScreen {
  jsonSignalData: Series;
  jsonRetryData: Series;
  jsonHardwareData: Series;
  /** The time of the latest report. */
  lastDataDate: string;
  /** Set to false if there is nothing to show. `noStatisticsMessage` then says so. */
  panelStatisticsData: boolean;
  noStatisticsMessage: string;
  devicesIsBusy: boolean;
  changeChart(title: string, series: DailyPoint[], widget: string): void;
}

/** A screen that can ask the panel for a report. */
interface RealTimeScreen {
  /** Replaced completely by each answer, so that no old value is shown with a new time. */
  realTimeStats: RealTimeStats;
  realTimeStatsLoading?: boolean;
  /** Shows the values. Not called if the user has left the screen, as the panel may take minutes. */
  openStatusModal?(): void;
}

/** A screen that asks the carrier about the panel's SIM. */
export interface CarrierScreen {
  carrierCellStatus: string;
  carrierLastConnection: string;
  carrierConnectionStatus: string;
  carrierErrorMessage: string;
  /** The running call. */
  carrierApiCallStatus: string;
  baseStationBsid: string;
  baseStationSid?: number;
  baseStationNid?: number;
  baseStationCid?: number;
  baseStationSectorId?: number;
}

export interface AnalyticsScreen extends DailyScreen, RealTimeScreen, CarrierScreen {}

type DailyAnswer = { panel_statistic: PanelStatistic }[];
type RefreshedAnswer = { refreshed_panel_statistic?: RefreshedStatistic | null };

/** Oldest first. */
const inOrder = (answer: DailyAnswer): DailyAnswer =>
  answer.toSorted(
    (one, other) => Date.parse(one.panel_statistic.reported_at) - Date.parse(other.panel_statistic.reported_at),
  );

function showDaily(answer: DailyAnswer, screen: DailyScreen): DailyAnswer {
  const sorted = inOrder(answer);
  const reports = sorted.map(({ panel_statistic }) => panel_statistic);
  const newest = reports.findLast((report) => !isEmpty(report));
  if (newest) screen.lastDataDate = momentText(newest.reported_at, 'UTC'); // like the times in the charts
  for (const chart of DAILY_CHARTS) {
    const points = pointsOf(chart, reports);
    if (points.length) screen[chart.map][chart.key] = points;
  }
  const first = DAILY_CHARTS.find(({ map, key }) => screen[map][key]);
  if (!first) {
    screen.panelStatisticsData = false;
    screen.noStatisticsMessage = `System Analytics ${answer.length ? 'Data' : 'data'} for this panel is currently unavailable.`;
    throw answer;
  }
  screen.changeChart(first.title, screen[first.map][first.key]!, first.widget);
  return sorted;
}

function showDevice(device: DeviceInformation | null | undefined, screen: CarrierScreen): void {
  if (!device) {
    screen.carrierErrorMessage = 'Sim is Inactive or Sim Identifier is Not Valid.';
    return;
  }
  const { carrier_information, last_connection_date, connected } = device;
  screen.carrierCellStatus = carrier_codes(carrier_information.carrier_information.state, 'Verizon', 'status') ?? '';
  screen.carrierLastConnection = momentText(last_connection_date);
  screen.carrierConnectionStatus = String(carrier_codes(connected, 'Verizon', 'connected') ?? '');
}

/** Identifies a SIM for its carrier, by "ICCID" or "MEID". */
const question = (device_identifier: string, device_identifier_kind: string): CarrierQuestion => ({
  device_identifier,
  device_identifier_kind,
});

/** The same time of day in a number of days. */
function inDays(days: number): string {
  const then = new Date();
  then.setDate(then.getDate() + days);
  return then.toISOString();
}

const hourlyRows = (panel_id: Id, query: Query) =>
  OdataPageService.getAllPages(PanelODataAPI.getPanelStatistics({ panel_id, $orderby: 'reported_at desc', ...query }));

/** Reads the measurements of a panel. */
class PanelData {
  /** The panel of the last call. */
  panel_id: Id = 0;

  /** Reads the reports of two months as series for charts. Rejects with the answer if there is nothing to draw. */
  async getPanelStatistics(panel_id: Id, screen: DailyScreen, onProgress?: OnProgress): Promise<DailyAnswer> {
    this.panel_id = panel_id;
    try {
      const reading = withProgress(PanelStatisticsV2API.getPanelStatistics({ panel_id }), onProgress);
      const answer = await named('Error Retrieving System Analytics Data', reading);
      return showDaily(answer, screen);
    } finally {
      screen.devicesIsBusy = false;
    }
  }

  /** The hourly signal of the last 30 days. Newest day first. */
  async getHourlyData(panel_id: Id): Promise<HourlyDay[]> {
    this.panel_id = panel_id;
    const period = `reported_at gt ${inDays(-30)} and reported_at lt ${inDays(1)}`;
    return daysOf(await hourlyRows(panel_id, { $filter: `cell_tower_id ne null and ${period}` }));
  }

  /** The last 24 hours, newest first. */
  async getYesterdaysHourlyData(panel_id: Id): Promise<HourlyPoint[]> {
    this.panel_id = panel_id;
    const $filter = `cell_tower_id ne null and reported_at lt ${inDays(1)}`;
    return hoursOf(await hourlyRows(panel_id, { $filter, $top: '24' }));
  }

  /** Makes the panel send a report now, and shows its values. */
  async sendTelvorMessage(
    panel_id: Id,
    screen: RealTimeScreen,
    displayModal = true,
    onProgress?: OnProgress,
  ): Promise<RefreshedAnswer> {
    this.panel_id = panel_id;
    const report = async () => {
      const order = await SendTelvorMessageV2API.sendTelvorMessage({ panel_id, daily_report: { to: 'R' } });
      const done = await this.handleJob(order, onProgress);
      if (!done.job.details?.object_id) throw done;
      return done.job.details.object_id;
    };
    try {
      const object_id = await named('Error Retrieving Real-Time Analytics Data', report());
      return await this.refreshPanelStatistics(object_id, screen, displayModal);
    } finally {
      screen.realTimeStatsLoading = false;
    }
  }

  /** Follows the panel's job to its end. */
  async handleJob(answer: Partial<JobAnswer>, onProgress?: OnProgress): Promise<JobAnswer> {
    const { job } = answer;
    if (!job || job.status === 'error') throw answer;
    if (!job.uuid?.trim()) throw 'NO_JOB_ID_AVAILABLE';
    return JobService.process(job.uuid, onProgress);
  }

  /** Reads the panel's new report. It may be empty. */
  async refreshPanelStatistics(
    object_id: Id,
    screen: RealTimeScreen,
    displayModal = true,
    onProgress?: OnProgress,
  ): Promise<RefreshedAnswer> {
    const reading = withProgress(RefreshPanelStatisticsV2API.refreshPanelStatistics({ object_id }), onProgress);
    const answer = await named('Error While Retrieving Real-Time Analytics Data', reading);
    if (!answer.refreshed_panel_statistic) return answer;
    screen.realTimeStats = realTimeStatsOf(answer.refreshed_panel_statistic);
    if (displayModal) screen.openStatusModal?.();
    return answer;
  }

  /** Reads the status of the SIM at its carrier. */
  async getDeviceInformation(identifier: string, kind: string, screen: CarrierScreen) {
    try {
      const answer = await VerizonV2API.get_device_information(question(identifier, kind));
      showDevice(answer.device_information, screen);
      return answer;
    } catch (failure) {
      screen.carrierErrorMessage = carrierError(failure);
      throw failure;
    }
  }

  /** The base station that last served the SIM. Days are "yyyy-MM-dd". */
  async getDeviceConnections(
    identifier: string,
    kind: string,
    start_date: string,
    end_date: string,
    screen: CarrierScreen,
  ) {
    try {
      const asked = { ...question(identifier, kind), start_date, end_date };
      const answer = await VerizonV2ConnectionsAPI.get_device_connections(asked);
      const found = baseStationIn(answer.device_connection_history?.device_connection_event ?? []);
      if (found) Object.assign(screen, { baseStationBsid: found, ...decodeBaseStation(found) });
      return answer;
    } catch (failure) {
      screen.carrierErrorMessage = [screen.carrierErrorMessage, carrierError(failure)].filter(Boolean).join('  ');
      throw failure;
    } finally {
      screen.carrierApiCallStatus = '';
    }
  }
}

export const PanelDataService = service(PanelData);
