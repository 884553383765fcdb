/*
 * Loads the dealer's systems and offers those that the caller's judge accepts as reactive rows,
 * with a state and a progress text. The first load starts at once, and `load` can be called again.
 * Running updates and the judge are fetched side by side, and only then the systems. Panels with a
 * running job are dropped while loading; those taken by `UpdateRun` are filtered out when the rows
 * are computed.
 */
import type { CustomerListRow } from '@/common/api/report-rows';
import { DealerODataAPI } from '@/common/api/reporting';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { countOf } from '@/common/reports/dealer-lists';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { PANEL_UPDATE } from '@/common/updates/order-update';
import { computed, reactive, ref, shallowRef } from 'vue';
import { type Listed, UpdateRun } from './update-run';

/**
 * Returns the row to list, or undefined to leave the system out.
 */
type Judge<Row> = (system: CustomerListRow) => Row | undefined;

const count = (rows: number) => rows.toLocaleString('en');

/** Those of the dealer's systems that are to be updated. What is being updated is not offered again. */
export function useListed<Row extends Listed>(prepare: () => Judge<Row> | Promise<Judge<Row>>) {
  const dealer = UserService.dealerInfo!;
  const state = ref<'busy' | 'failed' | 'done'>('busy');
  const total = ref<number>();
  const read = ref(0);
  const found = shallowRef<readonly Row[]>([]);
  // Lets go of the panels of an ended run, since the running jobs are read afresh below. A run
  // that is still sending is left alone.
  UpdateRun.forget();

  const begin = lastRun();
  async function load(): Promise<void> {
    // Guards against overlapping loads: one that has been overtaken sets neither rows nor state
    // and shows no alert.
    const isLate = begin();
    // Shows the alert and throws again, so that the catch below can still set the state. `prepare`
    // is not wrapped in it, so its failure raises no alert here.
    async function told<T>(text: string, work: Promise<T>): Promise<T> {
      try {
        return await work;
      } catch (json) {
        if (!isLate()) alerts.push({ type: 'error', text, json });
        throw json;
      }
    }
    async function updating(): Promise<Set<number | null>> {
      const { Id } = await JobSchedulerService.getJobGroupTypeByName(PANEL_UPDATE);
      const groups = await JobSchedulerService.getRunningJobGroupsByDealerId(Id, dealer.id!);
      return new Set(groups.map(({ PanelId }) => PanelId));
    }

    state.value = 'busy';
    read.value = 0;
    // Not awaited, because the count only serves the progress text, and a failure is merely
    // logged. The length of the list sets the total later.
    countOf(DealerODataAPI.getDetailedCustomers, dealer.id!).then((all) => (total.value = all), log.debug);
    try {
      const [busy, judge] = await Promise.all([
        told('Error retrieving currently updating systems', updating()),
        prepare(),
      ]);
      // Only now: an update that ended meanwhile must not be found with the firmware from before.
      const list = dealer.getDealerCustomerList((rows) => (read.value = rows.length));
      const systems = await told('Error retrieving systems list', list);
      if (isLate()) return;
      total.value = systems.length;
      // An empty array removes a system from the result. That happens to panels with a running
      // job, which are not judged at all, and to those for which the judge returns undefined.
      found.value = systems.flatMap(({ customer }) => (busy.has(customer.panel_id) ? [] : (judge(customer) ?? [])));
      state.value = 'done';
    } catch (failure) {
      log.debug(failure);
      if (!isLate()) state.value = 'failed';
    }
  }
  void load();

  const taken = computed(() => UpdateRun.taken);

  return reactive({
    state,
    total,
    /** "350 of 1,014", while they are read. */
    progress: computed(() => (total.value ? `${count(read.value)} of ${count(total.value)}` : '')),
    rows: computed(() => found.value.filter(({ PanelId }) => !taken.value.has(PanelId))),
    load,
  });
}
