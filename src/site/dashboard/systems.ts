import type { MapRow } from '@/common/api/report-rows';
import { lastRun } from '@/common/lib/last-run';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { UserService } from '@/common/session/user-service';
import { tell } from '@/common/ui/failures';
import { useThrottleFn } from '@vueuse/core';
import { shallowReactive } from 'vue';

/** Drawing each answer of hundreds would take longer than reading them. */
const REDRAW = 500;

/**
 * All systems of the dealer. They are shown while they come, as long as `mayGrow` says that this moves nothing that is
 * being looked at.
 */
export function useSystems(mayGrow: () => boolean) {
  const dealerId = UserService.dealer_id!;
  const begin = lastRun();
  const systems = shallowReactive({
    /** While they are updated, all that were known before are there. */
    is: 'loading' as 'loading' | 'updating' | 'failed' | 'whole',
    rows: [] as readonly MapRow[],
    /** How many are there, shown or not. */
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
      tell(failure, 'The list of systems could not be loaded');
      systems.is = 'failed';
      if (latest.length > systems.rows.length) show(latest);
    }
  }

  return { systems, load };
}
