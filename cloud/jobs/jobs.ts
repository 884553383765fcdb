import type { JobDetails } from '@/common/api/jobs';
import { log } from '@/common/lib/log';
import { lastCommand, stateOf, systems } from '../world/systems/systems';
import { refuse } from '../core/errors';
import { makeSwitch, switches } from '../core/switches';
import type { World } from '../core/world';

export interface Job {
  readonly uuid: string;
  /** The panel for which the job works. Only who may see the panel may see the job. */
  readonly panelId: number;
  status: 'new' | 'running' | 'success' | 'error';
  details?: JobDetails;
  endedAt?: number;
}

/** Thrown by the work of a job to make it fail, with the reason. */
export class JobFailure extends Error {
  readonly details: JobDetails;
  constructor(details: JobDetails) {
    super(details.message);
    this.details = details;
  }
}

/** How the next job of a panel should end, as set on the console. */
interface NextEnd {
  readonly result: 'success' | 'error' | 'never';
  readonly code?: string;
  readonly message?: string;
  /** In seconds. */
  readonly wait?: number;
}

const TIMED_OUT: NextEnd = { result: 'error', code: '7', message: 'Connection timed out', wait: 12 };
/** How every job of these panels ends: one panel is slow, and one is always busy. */
const USUAL_ENDS: Readonly<Record<number, NextEnd>> = {
  5016: { result: 'success', wait: 20 },
  5017: { result: 'error', code: '-1', message: 'Panel is busy at the keypad', wait: 2 },
};

/** The answer after an unexpected error of the cloud. Its details are only for the cloud's developer. */
const UNEXPECTED_FAILURE: JobDetails = { code: '-1', message: 'The cloud could not finish this. Please try again.' };

/** The jobs that reach a panel. They take some seconds, take effect only at their end, and can fail. */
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

  /** A finished job for an answer that the cloud gives by itself, without the panel. */
  answer(panelId: number, details: JobDetails): { job: Job } {
    const job: Job = { uuid: crypto.randomUUID(), panelId, status: 'success', details };
    this.#jobs.set(job.uuid, job);
    return { job };
  }

  /**
   * Starts a job, which does its `work` at the end. If that throws a `JobFailure`, the job fails. `command` is stored
   * in the panel's record as its last one; without it the panel isn't needed. Until the end the job reports its
   * `steps`, one after another.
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
        job.details = failure instanceof JobFailure ? failure.details : UNEXPECTED_FAILURE;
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
  'Sets how the next job of a panel ends.',
  { id: 'number', result: ['success', 'error', 'never'], code: 'text', message: 'text', wait: 'number' },
  (world, { id, result = 'success', ...end }) => {
    if (!world.of(systems).get(id)) throw refuse(404, 'There is no such panel.');
    world.of(jobs).endNext(id!, { result, ...end });
  },
);
