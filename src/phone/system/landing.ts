import type { PeripheralCounts, TroubleFlags } from '@/common/api/reporting';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { log } from '@/common/lib/log';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { ODataService } from '@/common/reports/odata-service';
import { UserService } from '@/common/session/user-service';
import { useControlSystemEditor } from '@/common/systems/editor/editor';
import type { LoadedPanel } from '@/common/systems/control-system-model';
import { alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';
import { computed, reactive, ref, shallowRef } from 'vue';
import { doorsOf } from './doors';

export const versionOf = ({ software_version, software_version_modifier, software_date }: LoadedPanel): string =>
  `${software_version ?? ''}${software_version_modifier ?? ''}${software_date ? ` (${software_date})` : ''}`;

interface Notice {
  readonly text: string;
  readonly kind: 'busy' | 'positive' | 'warning';
  readonly canCancel?: true;
}
/** What is told of a template on its way to the panel. */
const NOTICES: Readonly<Record<string, Notice>> = {
  new: { text: 'Auto Programming Initiated', kind: 'busy' },
  scheduled: { text: 'Auto Programming Scheduled', kind: 'busy' },
  running: { text: 'Auto Programming In Progress', kind: 'busy', canCancel: true },
  retry: { text: 'Auto Programming Retrying', kind: 'busy', canCancel: true },
  complete: { text: 'Auto Programming Completed', kind: 'positive' },
  fail: { text: 'Auto Programming Failed', kind: 'warning' },
};
const CANCELED: Notice = { text: 'Auto Programming Canceled', kind: 'warning' };

/** Without it the page only says less. */
const optional = <T>(reading: Promise<T>, show: (answer: T) => void) =>
  reading.then(show, (failure) => log.debug(failure));

/** A system seen at one glance, and the ways into its areas. */
export function useSystemLanding() {
  const editor = useControlSystemEditor();
  const { controlSystem } = editor;
  const dealerId = UserService.dealer_id!;
  const panelMapData = shallowRef<TroubleFlags>();
  const systemPeripheralsCounts = shallowRef<PeripheralCounts>();
  const autoProgrammingCanceled = ref(false);

  void optional(DashboardDataService.getMapDataForPanel(dealerId, controlSystem.panels[0].id!), (flags) => {
    panelMapData.value = flags;
  });
  void optional(ODataService.getSystemPeripheralsCounts(dealerId, controlSystem.id!), (counts) => {
    systemPeripheralsCounts.value = counts;
  });

  async function abortAutoProgramming(): Promise<void> {
    const { SchedulerJobGroupId } = editor.autoProgStatus;
    try {
      const abort = JobSchedulerService.abortJobGroup(SchedulerJobGroupId!);
      await Popups.busy(abort, 'Attempting to Cancel Auto Programming Request...');
    } catch (json) {
      alerts.push({ type: 'error', text: 'Error Canceling Auto Programming', json });
      return;
    }
    autoProgrammingCanceled.value = true;
    editor.checkAutoProgStatus().catch(log.debug);
  }

  return reactive({
    controlSystem,
    panelMapData,
    systemPeripheralsCounts,
    notice: computed(() => (autoProgrammingCanceled.value ? CANCELED : NOTICES[editor.autoProgStatus.Status])),
    doors: computed(() => doorsOf(controlSystem)),
    abortAutoProgramming,
  });
}
