import { wait } from '@/common/lib/wait';
import { PROPS } from '@/common/config/props';
import { log } from '@/common/lib/log';
import { dropPrefetched, isUnanswered, transport } from './http';
import { type JobAnswer, type JobDetails, JobsAPIV1, JobsAPIV2, type OldJobAnswer } from './jobs';

/** The progress of a job. Calls without a job report in the same form, with "n/a" as `job_uuid`. */
export interface Progress {
  readonly job_uuid: string;
  readonly status: string;
  readonly poll_count: number;
  readonly details?: JobDetails;
  /** The page just read. */
  readonly page?: number;
  /** What was read so far. */
  readonly data?: readonly unknown[];
}
export type OnProgress = (notice: Progress) => void;

/** For calls without a job. */
export const plainNotice = (status: 'success' | 'error' | 'paging', more?: Partial<Progress>): Progress => ({
  job_uuid: 'n/a',
  status,
  poll_count: 0,
  ...more,
});

export const JOB_SERVICE_TIMEOUT = 'The panel did not answer in time. Try again in a few minutes.';

/** A job that had to reach a panel has failed. Contains the answer, with the panel's own message in `job.details`. */
export class JobFailure extends Error {
  override name = 'JobFailure';
  declare readonly job?: JobAnswer['job'];

  constructor(answer: object) {
    super((answer as Partial<JobAnswer>).job?.details?.message || 'No reason was given');
    Object.assign(this, answer);
  }
}

interface State {
  /** Undefined if the answer has no job. */
  readonly status?: string;
  readonly details?: JobDetails;
}

async function follow<Answer extends object>(
  jobUUID: string,
  ask: () => Promise<Answer>,
  read: (answer: Answer) => State | undefined,
  onProgress?: OnProgress,
  maxCount: number = PROPS.pollMaxTimes,
): Promise<Answer> {
  const notify = (poll_count: number, status: string, details?: JobDetails) =>
    onProgress?.({ job_uuid: jobUUID, status, poll_count, ...(details && { details }) });

  let heard: State = {};
  for (let count = 0; ; count++) {
    let answer: Answer | undefined;
    try {
      answer = await ask();
      log.debug('Success JobService:', answer);
    } catch (failure) {
      log.debug('Error JobService:', failure);
      // The job goes on even if this question for its status has failed.
      if (!isUnanswered(failure) || count >= maxCount) {
        notify(count, 'error');
        throw failure;
      }
    }
    if (answer) {
      const state = read(answer);
      if (!state) {
        notify(count, 'Unknown');
        throw new JobFailure(answer);
      }
      heard = state;
      if (state.status === 'success' || state.status === 'error') {
        dropPrefetched();
        notify(count, state.status, state.details);
      }
      if (state.status === 'success') return answer;
      if (state.status === 'error') throw new JobFailure(answer);
    }
    const { status = '', details } = heard;
    if (count >= maxCount) {
      notify(count + 1, 'error', details);
      throw new Error(JOB_SERVICE_TIMEOUT);
    }
    await wait(PROPS.pollWaitTime);
    notify(count + 1, status, details);
  }
}

const question = (job_number: string) => ({ job_number, auth_token: transport.auth_token });

export const JobService = {
  /**
   * Follows a job to its end, even if some questions for its status get no answer. Rejects with a `JobFailure`, with
   * the failure of a call, or with the text of `JOB_SERVICE_TIMEOUT`. `onProgress` is called for the last time before
   * the promise settles.
   */
  process: (jobUUID: string, onProgress?: OnProgress, maxCount?: number) =>
    follow<JobAnswer>(
      jobUUID,
      () => JobsAPIV2.show(question(jobUUID)),
      ({ job }) => job,
      onProgress,
      maxCount,
    ),

  /** Like `process`, for a job of the older interface. */
  processV1: (jobUUID: string, onProgress?: OnProgress, maxCount?: number) =>
    follow<OldJobAnswer>(
      jobUUID,
      () => JobsAPIV1.show(question(jobUUID)),
      ({ status }) => (status ? { status } : undefined),
      onProgress,
      maxCount,
    ),
};
