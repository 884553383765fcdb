import type { GroupJob, GroupReport, JobDetails, JobGroup, JobGroupWithJobs } from '@/common/api/jobs';
import { type Job, JobFailure, jobs } from './jobs';
import { Table, type World } from '../core/world';
import { pastMassChanges } from './past-mass-changes';
import { pastUpdates } from './past-updates';

/** What a job does at its end, and how many seconds it takes until then. */
export interface Work {
  readonly seconds: number;
  /** If this throws a `JobFailure`, the job fails. */
  readonly effect: () => JobDetails | void;
  /** The job waits until this is true, and can be aborted until then. */
  readonly canBegin?: () => boolean;
  /** Work that is done step by step before the end. It stays, however the job ends. */
  readonly steps?: readonly (() => void)[];
  /** The progress in percent at which the job fails, if it should fail. */
  readonly getsTo?: number;
  /** The job's output while it runs, and also if it fails. Without this there is output only at its end. */
  readonly report?: () => object;
  /** Replaces fields of the order that nobody may read again. */
  readonly redacted?: Partial<JobFields>;
}

/** The stored fields of a job and of a group. Their progress is not stored, but follows from the jobs of the panels. */
type JobFields = Omit<
  GroupJob,
  'Id' | 'SchedulerJobGroupId' | 'DealerId' | 'UserId' | 'JobStatus' | 'JobOutput' | 'JobMessage' | 'VlapiStatus'
>;
type GroupFields = Omit<JobGroup, 'Id' | 'GroupStatus' | 'GroupOutput' | 'CreatedAt' | 'CompletedAt'>;

interface StoredJob {
  readonly Id: number;
  readonly fields: JobFields;
  readonly seconds: number;
  readonly getsTo?: number;
  readonly report?: Work['report'];
  startedAt: number;
  /** Undefined until the job begins. */
  task?: Job;
}
interface StoredGroup {
  readonly Id: number;
  readonly fields: GroupFields;
  readonly jobs: readonly StoredJob[];
  readonly createdAt: number;
  abortedAt?: number;
}

interface State {
  readonly status: 'new' | 'acquired' | 'running' | 'success' | 'fail';
  readonly percent: number;
  readonly endedAt?: number;
  readonly details?: JobDetails;
}

const STATUS_NAMES = { new: 'acquired', running: 'running', success: 'success', error: 'fail' } as const;
/** How often a waiting job checks whether it can begin, in milliseconds. */
const LOOKS = 5000;
const ABORTED = { message: 'Aborted' };
const timeOf = (at: number) => new Date(at).toISOString();

/**
 * Groups of jobs, for long work and for work on many panels. The jobs of a group begin one after another, and those of a
 * panel in the order in which they were ordered.
 */
class JobGroups {
  /** The groups that ended before the world began. */
  readonly #past: Table<JobGroupWithJobs, 'Id'>;
  readonly #groups: Table<StoredGroup, 'Id'>;
  readonly #world: World;
  /** When the last job begins that was ordered for a panel. */
  readonly #begins = new Map<number, number>();

  constructor(world: World) {
    const past = [...pastMassChanges(world), ...pastUpdates(world)];
    this.#past = new Table(0, past, 'Id');
    this.#groups = new Table(past.at(-1)!.Id + 1, [], 'Id');
    this.#world = world;
  }

  add(fields: GroupFields, ordered: readonly { readonly fields: JobFields; readonly work: Work }[]): JobGroupWithJobs {
    const { clock } = this.#world;
    const group = this.#groups.add({
      fields,
      createdAt: clock.now(),
      jobs: ordered.map((job) => ({
        Id: this.#world.serial(),
        fields: job.fields,
        seconds: job.work.seconds,
        getsTo: job.work.getsTo,
        report: job.work.report,
        startedAt: 0,
      })),
    });
    let begin = 0;
    for (const [place, { work, fields: job }] of ordered.entries()) {
      const panel = job.PanelId ?? 0;
      const due = Math.max(clock.now() + clock.lasting(begin), this.#begins.get(panel) ?? 0);
      if (panel) this.#begins.set(panel, due);
      clock.at(due, () => this.#start(group, group.jobs[place], work));
      begin += work.seconds;
    }
    return this.get(group.Id)!;
  }

  get(id: unknown): JobGroupWithJobs | undefined {
    const group = this.#groups.get(id);
    return group ? { ...this.#tell(group), SchedulerJobs: this.#tellJobs(group) } : this.#past.get(id);
  }

  /** Whether a panel is in an unfinished group of that type. */
  isAtWork(panelId: number, groupType: number): boolean {
    const isMeant = ({ fields, jobs: all }: StoredGroup) =>
      fields.SchedulerJobGroupTypeId === groupType && all.some((job) => job.fields.PanelId === panelId);
    return this.#groups.filter(isMeant).some((group) => !this.#tell(group).CompletedAt);
  }

  /** Ends a group. Work that has not ended by now never takes effect. */
  abort(id: unknown): void {
    const group = this.#groups.get(id);
    if (group && !this.#tell(group).CompletedAt) group.abortedAt = this.#world.clock.now();
  }

  groups(): JobGroup[] {
    const past = [...this.#past].map(({ SchedulerJobs: _jobs, ...group }) => group);
    return [...past, ...[...this.#groups].map((group) => this.#tell(group))];
  }
  jobs(): GroupJob[] {
    const past = [...this.#past].flatMap(({ SchedulerJobs }) => SchedulerJobs);
    return [...past, ...[...this.#groups].flatMap((group) => this.#tellJobs(group))];
  }

  #start(group: StoredGroup, job: StoredJob, work: Work): void {
    if (group.abortedAt) return;
    const { seconds, effect, canBegin, steps = [] } = work;
    const { clock } = this.#world;
    if (canBegin?.() === false) return clock.at(clock.now() + LOOKS, () => this.#start(group, job, work));
    const tasks = this.#world.of(jobs);
    const left = steps.values();
    const { uuid } = tasks.start(
      job.fields.PanelId ?? 0,
      seconds,
      () => {
        if (group.abortedAt) throw new JobFailure(ABORTED);
        for (const step of left) step();
        return effect();
      },
      job.fields.JobDesc ?? 'programming',
    ).job;
    job.startedAt = clock.now();
    const task = (job.task = tasks.get(uuid)!);
    const goOn = () => {
      if (group.abortedAt || task.endedAt !== undefined) return;
      const { value: step } = left.next();
      if (!step) return;
      clock.after(seconds / steps.length, goOn);
      step();
    };
    if (steps.length) clock.after(seconds / steps.length, goOn);
  }

  #stateOf({ abortedAt }: StoredGroup, { task, startedAt, seconds, getsTo = 100 }: StoredJob): State {
    const endedAt = task?.endedAt;
    if (abortedAt && !(endedAt && endedAt < abortedAt))
      return { status: 'fail', percent: 0, endedAt: abortedAt, details: ABORTED };
    if (!task) return { status: 'new', percent: 0 };
    const { clock } = this.#world;
    const part = (clock.now() - startedAt) / (clock.lasting(seconds) || 1);
    const percent = endedAt ? getsTo : Math.min(99, Math.floor(part * getsTo));
    return { status: STATUS_NAMES[task.status], percent, endedAt, details: task.details };
  }

  #tellJobs(group: StoredGroup): GroupJob[] {
    return group.jobs.map((job) => {
      const { status, percent, details } = this.#stateOf(group, job);
      const message = details?.message ?? null;
      const output = status === 'fail' || !details ? message : JSON.stringify(details);
      return {
        ...job.fields,
        Id: job.Id,
        SchedulerJobGroupId: group.Id,
        DealerId: group.fields.DealerId,
        UserId: group.fields.UserId,
        JobStatus: status,
        JobOutput: job.report ? JSON.stringify({ ...job.report(), message: details?.message }) : output,
        JobMessage: message,
        VlapiStatus: JSON.stringify({ details: { completion_percentage: percent } }),
      };
    });
  }

  #tell(group: StoredGroup): JobGroup {
    const states = group.jobs.map((job) => this.#stateOf(group, job));
    const count = (...words: State['status'][]) => states.filter(({ status }) => words.includes(status)).length;
    const [total, pending, complete] = [states.length, count('new', 'acquired'), count('success')];
    const hasEnded = states.every(({ endedAt }) => endedAt);
    const output: GroupReport = {
      total,
      pending,
      running: count('running'),
      complete,
      failed: count('fail'),
      details: {
        completion_percentage: Math.floor(states.reduce((sum, { percent }) => sum + percent, 0) / total),
        message: states.find(({ status }) => status === 'fail')?.details?.message ?? '',
      },
    };
    return {
      ...group.fields,
      Id: group.Id,
      GroupStatus: hasEnded ? (complete ? 'success' : 'failed') : pending === total ? 'new' : 'running',
      GroupOutput: pending === total ? null : JSON.stringify(output),
      CreatedAt: timeOf(group.createdAt),
      CompletedAt: hasEnded ? timeOf(Math.max(...states.map(({ endedAt }) => endedAt!))) : null,
    };
  }
}

export const jobGroups = (world: World) => new JobGroups(world);
