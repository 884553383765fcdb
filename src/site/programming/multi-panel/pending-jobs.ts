import type { GroupJob } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import { titlecase } from '@/common/filters/text';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import type { CopyJob } from '@/common/programming/multi-panel/copy-jobs';
import { MultiPanelService } from '@/common/programming/multi-panel/multi-panel-service';
import { followCopies } from '@/common/programming/multi-panel/outcome';
import { itemOfJob } from '@/common/programming/multi-panel/pending-jobs';
import type { Panel } from '@/common/programming/panel';
import { computed, onScopeDispose, reactive, shallowRef, watch } from 'vue';
import { useProgrammingSession } from '../session/session';

const KINDS = { Arming: 'schedule', Output: 'output_schedule', Favorite: 'favorite_schedule' } as const;
type Kind = (typeof KINDS)[keyof typeof KINDS];

function read(job: GroupJob) {
  const { Id: id, JobStatus, JobDesc = '' } = job;
  const { number, name } = itemOfJob(job);
  const word = (Object.keys(KINDS) as (keyof typeof KINDS)[]).find((one) => JobDesc.includes(one));
  return {
    id,
    number,
    name: String((name ?? '') as string).toUpperCase(),
    label: `Job Status: ${titlecase(JobStatus)}`,
    isNew: JobDesc.includes('Add'),
    /** The kind of schedule, for panels that have three kinds. */
    kind: word && KINDS[word],
  };
}
type PendingJob = ReturnType<typeof read>;

/**
 * The jobs that were running when a list of the session was last shown. Those that have ended since then have changed
 * the panel.
 */
const seen = new WeakMap<Panel, Map<CopyJob, readonly PendingJob[]>>();

/** The jobs that were ordered here since the list was last shown. A quick one may end before the list asks for it. */
const ordered = new WeakMap<Panel, Set<CopyJob>>();
export function noteOrdered(panel: Panel, job: CopyJob): void {
  ordered.set(panel, (ordered.get(panel) ?? new Set()).add(job));
}

/**
 * The jobs that bring changes for several systems to this panel. Calls `ended` when one has ended, to read the list
 * again. This also works if the job has ended while another screen of the session was open.
 */
export function usePendingJobs(names: readonly CopyJob[], ended: () => unknown) {
  const { panel } = useProgrammingSession();
  const panelId = panel.panel_id!;
  const isLate = lastRun()();
  const known = seen.get(panel) ?? new Map<CopyJob, readonly PendingJob[]>();
  seen.set(panel, known);
  const jobs = shallowRef(known.get(names[0]) ?? []);

  function show(active: readonly GroupJob[]): void {
    const before = jobs.value;
    jobs.value = active.map(read);
    known.set(names[0], jobs.value);
    if (before.some(({ id }) => !jobs.value.some((job) => job.id === id))) ended();
  }

  async function begin(): Promise<void> {
    const active = await MultiPanelService.getActiveJobsForPanelConcept(panelId, names);
    if (isLate()) return;
    const wasOrdered = names.filter((name) => ordered.get(panel)?.delete(name)).length > 0;
    if (wasOrdered && !active.length && !jobs.value.length) ended();
    show(active);
    for (const { SchedulerJobGroupId } of active) followCopies(SchedulerJobGroupId);
    if (active.length) MultiPanelService.startMultiPanelWatcher(panelId, names);
  }

  MultiPanelService.initialize();
  watch(() => MultiPanelService.activeJobs, show);
  onScopeDispose(() => MultiPanelService.stopMultiPanelWatcher());
  begin().catch((failure) => log.debug('The jobs of this panel could not be read', failure));

  return reactive({
    jobs,
    /** New items, which the panel doesn't have yet. The list shows them as rows of their own. */
    added: computed(() => jobs.value.filter(({ isNew }) => isNew)),
    notice: computed(() => {
      const count = jobs.value.length;
      if (!count) return '';
      const what = count === 1 ? '1 scheduled job is' : `${count} scheduled jobs are`;
      return `${what} currently running. This page will refresh automatically when complete.`;
    }),
    of: (number: Id | undefined, kind?: Kind) =>
      jobs.value.find((job) => !job.isNew && sameId(job.number, number) && (!kind || job.kind === kind)),
  });
}
