import type { JobGroupWithJobs } from '@/common/api/jobs';
import { log } from '@/common/lib/log';
import { service } from '@/common/lib/service';
import { wait } from '@/common/lib/wait';
import { UserService } from '@/common/session/user-service';
import { markRaw } from 'vue';
import { JobSchedulerService } from './job-scheduler-service';

/** The number of times in a row that reading the state may fail. */
const MOST_FAILED_READS = 30;

/** Work in the cloud that is being followed to its end, on whatever screen the user is. */
class Followed {
  work = new Map<string, object>();
  signedOut(): void {
    this.work.clear();
  }
}
const followed = service(Followed);

interface Work<Result> {
  /** Only one call at a time follows the work with this name. */
  readonly name: string;
  /** The milliseconds until the next read. */
  readonly pause: () => number;
  /** Undefined while the work is running. */
  readonly read: () => Promise<Result | undefined>;
}

async function untilOver<Result>(
  { pause, read }: Work<Result>,
  isFollowed: () => boolean,
): Promise<Result | undefined> {
  for (let missed = 0; missed < MOST_FAILED_READS;) {
    await wait(pause());
    if (!isFollowed()) return undefined;
    try {
      const result = await read();
      if (result !== undefined) return result;
      missed = 0;
    } catch (failure) {
      missed++;
      log.debug('The state of the work could not be read', failure);
    }
  }
  return undefined;
}

/**
 * Follows work in the cloud until it ends. `tellEnd` gets the result, or undefined if it could not be read for some
 * time. It is not called if the session ends before, or `unfollow` is called.
 */
export async function followToEnd<Result>(work: Work<Result>, tellEnd: (result?: Result) => unknown): Promise<void> {
  if (!UserService.auth_token) return;
  const mark = markRaw({});
  followed.work.set(work.name, mark);
  const isFollowed = () => followed.work.get(work.name) === mark;
  const result = await untilOver(work, isFollowed);
  if (!isFollowed()) return;
  followed.work.delete(work.name);
  await tellEnd(result);
}
/** For screens that show the progress themselves. */
export const unfollow = (name: string): boolean => followed.work.delete(name);

/** A group of jobs, or undefined while one of them is running. */
export async function readEnded(groupId: number): Promise<JobGroupWithJobs | undefined> {
  const group = await JobSchedulerService.getJobGroup(groupId);
  const isAtWork = group.SchedulerJobs.some(({ JobStatus }) => JobSchedulerService.isRunningStatus(JobStatus));
  return isAtWork ? undefined : group;
}
