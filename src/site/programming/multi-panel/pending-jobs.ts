import type { GroupJob } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import { titlecase } from '@/common/filters/text';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { findItem } from '@/common/programming/compare';
import { itemsOf } from '@/common/programming/concepts';
import { ITEM_KEYS } from '@/common/programming/item-keys';
import { type CopyJob, itemOfJob } from '@/common/programming/multi-panel/copy-jobs';
import { MultiPanelService } from '@/common/programming/multi-panel/multi-panel-service';
import { followCopies } from '@/common/programming/multi-panel/outcome';
import type { Panel } from '@/common/programming/panel';
import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue';
import { useProgrammingSession } from '../session/session';

const KINDS = { Arming: 'schedule', Output: 'output_schedule', Favorite: 'favorite_schedule' } as const;
type Kind = (typeof KINDS)[keyof typeof KINDS];

const LISTS = Object.keys(ITEM_KEYS) as (keyof typeof ITEM_KEYS)[];
/** The list to which a job adds an item. */
function listOf({ RemoteJson }: GroupJob): (typeof LISTS)[number] | undefined {
  const [key] = Object.keys(JSON.parse(RemoteJson ?? '{}') as object);
  return LISTS.find((list) => ITEM_KEYS[list] === key);
}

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
    list: listOf(job),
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
/** Counts the orders, as the list may be open again by then. */
const orders = ref(0);
export function noteOrdered(panel: Panel, job: CopyJob): void {
  ordered.set(panel, (ordered.get(panel) ?? new Set()).add(job));
  orders.value++;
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

  /** Ended jobs, which stay on the screen until their changes have been read. */
  const arriving = new Set<PendingJob>();
  /** Whether the list already has the new item. Other lists of the screen may still be read. */
  const hasArrived = (job: PendingJob) =>
    arriving.has(job) && job.list && findItem(itemsOf(panel, job.list), 'number', job.number) !== undefined;

  function keep(now: readonly PendingJob[]): void {
    jobs.value = now;
    known.set(names[0], now);
  }
  async function show(active: readonly GroupJob[]): Promise<void> {
    const running = active.map(read);
    const over = jobs.value.filter(({ id }) => !running.some((job) => job.id === id));
    const news = over.filter((job) => !arriving.has(job));
    for (const job of news) arriving.add(job);
    keep([...running, ...over]);
    if (!news.length) return;
    try {
      await ended();
    } finally {
      if (!isLate()) keep(jobs.value.filter((job) => !news.includes(job)));
    }
  }

  async function begin(): Promise<void> {
    const active = await MultiPanelService.getActiveJobsForPanelConcept(panelId, names);
    if (isLate()) return;
    const wasOrdered = names.filter((name) => ordered.get(panel)?.delete(name)).length > 0;
    if (wasOrdered && !active.length && !jobs.value.length) ended();
    void show(active);
    for (const job of active) followCopies(job.SchedulerJobGroupId, job);
    if (active.length) MultiPanelService.startMultiPanelWatcher(panelId, names);
  }

  MultiPanelService.initialize();
  watch(() => MultiPanelService.activeJobs, show);
  onScopeDispose(() => MultiPanelService.stopMultiPanelWatcher());
  const tryBegin = () => begin().catch((failure) => log.debug('The jobs of this panel could not be read', failure));
  watch(orders, tryBegin, { immediate: true });

  return reactive({
    jobs,
    /** New items, which the panel doesn't have yet. The list shows them as rows of their own. */
    added: computed(() => jobs.value.filter((job) => job.isNew && !hasArrived(job))),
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
