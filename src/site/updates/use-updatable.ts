/*
 * Builds the list of systems that can be updated, for any judge that the caller prepares. One
 * reading fetches the running jobs and the judge side by side, then the dealer's systems, and
 * keeps the rows that the judge returns. `total` and `read` serve only the progress text. The rows
 * are filtered by `UpdateRun.taken` on top, so a system leaves the list when a run includes it,
 * without a new reading.
 */
import type { CustomerListRow } from '@/common/api/report-rows';
import { DealerODataAPI } from '@/common/api/reporting';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { log } from '@/common/lib/log';
import { withCommas } from '@/common/lib/numbers';
import { countOf } from '@/common/reports/dealer-lists';
import { UserService } from '@/common/session/user-service';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { PANEL_UPDATE } from '@/common/updates/order-update';
import { computed, reactive, ref } from 'vue';
import { type Updatable, UpdateRun } from './update-run';

type Judge<Row> = (system: CustomerListRow) => Row | undefined;

/** The dealer's systems that can be updated, without those that are being updated already. */
export function useUpdatable<Row extends Updatable>(prepare: () => Judge<Row> | Promise<Judge<Row>>) {
  const dealer = UserService.dealerInfo!;
  const total = ref<number>();
  const read = ref(0);
  // Without this, panels of an ended run would stay hidden even after their updates are over. A
  // run that is still sending keeps its panels.
  UpdateRun.forget();

  async function updating(): Promise<Set<number | null>> {
    const { Id } = await JobSchedulerService.getJobGroupTypeByName(PANEL_UPDATE);
    const groups = await JobSchedulerService.getRunningJobGroupsByDealerId(Id, dealer.id!);
    return new Set(groups.map(({ PanelId }) => PanelId));
  }
  const reading = useReading('systems', async () => {
    read.value = 0;
    // Nothing waits for this count. If it fails during the first reading, the progress text stays
    // empty.
    countOf(DealerODataAPI.getDetailedCustomers, dealer.id!).then((all) => (total.value = all), log.debug);
    const [busy, judge] = await Promise.all([
      named('Error retrieving currently updating systems', updating()),
      prepare(),
    ]);
    // Read after the running updates. An update that ends in between would else be listed with its old firmware.
    const list = dealer.getDealerCustomerList((rows) => (read.value = rows.length));
    const systems = await named('Error retrieving systems list', list);
    total.value = systems.length;
    // The running jobs are checked before the judge, so a panel that is being updated is left out
    // however old its firmware is.
    return systems.flatMap(({ customer }) => (busy.has(customer.panel_id) ? [] : (judge(customer) ?? [])));
  });

  return reactive({
    reading,
    isReading: computed(() => !reading.value && !reading.hasFailed),
    total,
    /** Like "350 of 1,014", while the systems are being read. */
    progress: computed(() => (total.value ? `${withCommas(read.value)} of ${withCommas(total.value)}` : '')),
    rows: computed(() => {
      // Taken out once, because the getter builds a new set each time it is read.
      const { taken } = UpdateRun;
      return (reading.value ?? []).filter(({ PanelId }) => !taken.has(PanelId));
    }),
  });
}
