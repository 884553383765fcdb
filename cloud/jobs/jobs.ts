import type { JobDetails } from '@/common/api/jobs';
import { log } from '@/common/lib/log';
import { lastCommand, stateOf, systems } from '../world/systems/systems';
import { refuse } from '../core/errors';
import { makeSwitch, switches } from '../core/switches';
import type { World } from '../core/world';

export interface Job {
  readonly uuid: string;
  /** Whose panel it is for: only who may see the panel may see the job. */
  readonly panelId: number;
  status: 'new' | 'running' | 'success' | 'error';
  details?: JobDetails;
  endedAt?: number;
}

/** How a job ends: its details, or a reason why it failed. */
export class JobFailure extends Error {
  readonly details: JobDetails;
  constructor(details: JobDetails) {
    super(details.message);
    this.details = details;
  }
}

/** How the next job of a panel ends, as the console wants it. */
interface NextEnd {
  readonly result: 'success' | 'error' | 'never';
  readonly code?: string;
  readonly message?: string;
  /** Seconds. */
  readonly wait?: number;
}

const TIMED_OUT: NextEnd = { result: 'error', code: '7', message: 'Connection timed out', wait: 12 };
/** How every job of these panels ends: one is slow, one is always being used. */
const USUAL_ENDS: Readonly<Record<number, NextEnd>> = {
  5016: { result: 'success', wait: 20 },
  5017: { result: 'error', code: '-1', message: 'Panel is busy at the keypad', wait: 2 },
};

/** A fault of the cloud: its inner words are for its developer alone. */
const TRIPPED: JobDetails = { code: '-1', message: 'The cloud could not finish this. Please try again.' };

/** The tasks that reach a panel: they take some seconds, take effect only at their end, and can fail. */
export class Jobs {
  readonly #jobs = new Map<string, Job>();
  readonly #ends = new Map<number, NextEnd>();
  readonly #world: World;

  constructor(world: World) {
    this.#world = world;
  }

  get(uuid: string): Job | undefined {
    return this.#jobs.get(uuid);
  }

  endNext(panelId: number, end: NextEnd): void {
    this.#ends.set(panelId, end);
  }

  /** What the cloud tells by itself, whatever the panel does. */
  answer(panelId: number, details: JobDetails): { job: Job } {
    const job: Job = { uuid: crypto.randomUUID(), panelId, status: 'success', details };
    this.#jobs.set(job.uuid, job);
    return { job };
  }

  /**
   * `work` is done at the end; what it throws as a `JobFailure` is how the job fails. The `command` stays on the panel's
   * record as its last one; without one the panel was not asked for anything. Meanwhile it tells its `steps` in turn.
   */
  start(
    panelId: number,
    seconds: number,
    work: () => JobDetails | void,
    command?: string,
    steps: readonly string[] = [],
  ): { job: Job } {
    const { clock } = this.#world;
    const job: Job = { uuid: crypto.randomUUID(), panelId, status: 'new' };
    this.#jobs.set(job.uuid, job);
    const system = this.#world.of(systems).get(panelId);
    const usualEnd = system && stateOf(system) === 'silent' ? TIMED_OUT : USUAL_ENDS[panelId];
    const end = this.#ends.get(panelId) ?? usualEnd;
    this.#ends.delete(panelId);
    clock.after(Math.min(1, seconds / 2), () => {
      job.status = 'running';
    });
    for (const [place, message] of steps.entries())
      clock.after((seconds * place) / steps.length, () => {
        if (job.endedAt === undefined) job.details = { message };
      });
    if (end?.result === 'never') return { job: { ...job } };
    clock.after(end?.wait ?? seconds, () => {
      job.endedAt = clock.now();
      try {
        if (end?.result === 'error')
          throw new JobFailure({ code: end.code ?? '-1', message: end.message ?? 'The panel refused.' });
        job.details = work() ?? undefined;
        job.status = 'success';
      } catch (failure) {
        job.status = 'error';
        job.details = failure instanceof JobFailure ? failure.details : TRIPPED;
        if (!(failure instanceof JobFailure)) log.error('A job tripped.', failure);
      }
      const panel = this.#world.of(systems).get(panelId)?.panels[0];
      if (command && panel) Object.assign(panel, lastCommand(command, job.status, job.endedAt));
    });
    return { job: { ...job } };
  }
}

export const jobs = (world: World) => new Jobs(world);

switches.jobs = makeSwitch(
  'How the next job of a panel ends.',
  { id: 'number', result: ['success', 'error', 'never'], code: 'text', message: 'text', wait: 'number' },
  (world, { id, result = 'success', ...end }) => {
    if (!world.of(systems).get(id)) throw refuse(404, 'There is no such panel.');
    world.of(jobs).endNext(id!, { result, ...end });
  },
);
