/*
 * Asks a panel for a fresh report on demand and offers a dialog for the result. The screen object
 * is both what the page gets and what the service is handed along with the request, so the two
 * share its state. Leaving the page suppresses the dialog and the message, but does not cancel the
 * request here.
 */
import type { Id } from '@/common/api/odata';
import { lastRun } from '@/common/lib/last-run';
import { PanelDataService } from '@/common/statistics/panel-statistics-service';
import type { RealTimeStats } from '@/common/statistics/real-time';
import { alerts } from '@/common/ui/alerts';
import { openDialog } from '@/common/ui/popups';
import { useReading } from '@/common/ui/reading';
import { reactive } from 'vue';
import RealTimeDialog from './real-time-dialog.vue';

/** Makes the panel send a report now, and shows it if the user is still on the page. */
export function useRealTime(panel_id: Id, hardware_model: string | null) {
  const isLeft = lastRun()();
  const report = useReading(
    'report',
    async () => {
      // screen is declared further down; that works because this runs only after refreshStatistics
      // has called read.
      const { refreshed_panel_statistic } = await PanelDataService.sendTelvorMessage(panel_id, screen);
      const text = 'Real Time System Analytics Data is currently unavailable.';
      if (!refreshed_panel_statistic && !isLeft()) alerts.push({ type: 'info', text });
    },
    { isLater: true },
  );
  const screen = reactive({
    realTimeStats: {} as RealTimeStats,
    realTimeStatsLoading: false,
    openStatusModal(): void {
      if (!isLeft()) void openDialog(RealTimeDialog, { stats: screen.realTimeStats, hardware_model });
    },
    refreshStatistics(): Promise<void> {
      screen.realTimeStatsLoading = true;
      return report.read();
    },
  });
  return screen;
}
