import type { MapRow } from '@/common/api/report-rows';
import { lastRun } from '@/common/lib/last-run';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { UserService } from '@/common/session/user-service';
import { showFailure } from '@/common/ui/failures';
import { useThrottleFn } from '@vueuse/core';
import { shallowReactive } from 'vue';

/**
 * The least time in ms between two updates of the screen. Updating it for each of hundreds of answers would be too
 * slow.
 */
const REDRAW = 500;

/**
 * All systems of the dealer. New ones are shown as they arrive, as long as `mayGrow` says that this moves no row in
 * view.
 */
export function useSystems(mayGrow: () => boolean) {
  const dealerId = UserService.dealer_id!;
  const begin = lastRun();
  const systems = shallowReactive({
    /** "updating" reads the systems again, and shows the former ones meanwhile. */
    is: 'loading' as 'loading' | 'updating' | 'failed' | 'whole',
    rows: [] as readonly MapRow[],
    /** How many systems have arrived, shown or not. */
    count: 0,
  });

  async function load(): Promise<void> {
    const isLate = begin();
    let latest: readonly MapRow[] = [];
    const show = (rows: readonly MapRow[]) => Object.assign(systems, { rows, count: rows.length });
    const draw = useThrottleFn(
      () => {
        if (isLate() || systems.is !== 'loading') return;
        if (mayGrow()) show(latest);
        else systems.count = latest.length;
      },
      REDRAW,
      true,
    );
    systems.is = 'loading';
    try {
      const reading = DashboardDataService.getDealerMapData(dealerId, false, (rows) => {
        latest = rows;
        void draw();
      });
      if (latest.length) show(latest).is = 'updating';
      const all = await reading;
      if (!isLate()) show(all).is = 'whole';
    } catch (failure) {
      if (isLate()) return;
      showFailure(failure, 'The list of systems could not be loaded');
      systems.is = 'failed';
      if (latest.length > systems.rows.length) show(latest);
    }
  }

  return { systems, load };
}
