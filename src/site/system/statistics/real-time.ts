import type { Id } from '@/common/api/odata';
import { log } from '@/common/lib/log';
import { PanelDataService } from '@/common/statistics/panel-statistics-service';
import type { RealTimeStats } from '@/common/statistics/real-time';
import { openDialog } from '@/common/ui/popups';
import { getCurrentScope, reactive } from 'vue';
import RealTimeDialog from './real-time-dialog.vue';

/** Has the panel report now, and shows what it said to whoever is still here. */
export function useRealTime(panel_id: Id, hardware_model: string | null) {
  const scope = getCurrentScope()!;
  const screen = reactive({
    realTimeStats: {} as RealTimeStats,
    realTimeStatsLoading: false,
    openStatusModal(): void {
      if (scope.active) void openDialog(RealTimeDialog, { stats: screen.realTimeStats, hardware_model });
    },
    async refreshStatistics(): Promise<void> {
      screen.realTimeStatsLoading = true;
      try {
        await scope.run(() => PanelDataService.sendTelvorMessage(panel_id, screen));
      } catch (failure) {
        log.debug('The panel did not report, as was told', failure);
      }
    },
  });
  return screen;
}
