import { hasStatus } from '@/common/api/http';
import type { GroupJob, JobGroupWithJobs } from '@/common/api/jobs';
import { PROPS } from '@/common/config/props';
import { followToEnd, readEnded } from '@/common/jobs/follow-to-end';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { type Alert, alerts } from '@/common/ui/alerts';
import { nameIn } from '../item-keys';
import { systemNames } from '../system-names';
import { itemOfJob } from './copy-jobs';
import { type UntoldCopy, untoldCopies } from './untold-copies';

const reasonOf = ({ JobMessage, JobOutput }: GroupJob) => JobMessage || JobOutput || 'No reason was given';

/** Undefined while a job is running, and null if the cloud does not know the group any more. */
async function read(groupId: number): Promise<JobGroupWithJobs | null | undefined> {
  try {
    return await readEnded(groupId);
  } catch (failure) {
    if (hasStatus(failure, 404)) return null;
    throw failure;
  }
}

function follow({ groupId, what }: UntoldCopy): void {
  const untold = untoldCopies();
  // A message counts as read when the user closes it. Until then it comes again.
  const tell = (type: Alert['type'], text: string) =>
    alerts.push({ type, title: what, text, stays: true, closed: () => untold.drop(groupId) });

  async function tellEnd(group?: JobGroupWithJobs | null): Promise<void> {
    if (!group) return void tell('warning', 'It is not known whether this was done on every system');
    const failed = group.SchedulerJobs.filter(({ JobStatus }) => JobSchedulerService.isFailedStatus(JobStatus));
    if (!failed.length) return untold.drop(groupId);
    const names = await systemNames(group.CustomerId);
    const systems = failed.map((job) => `${names.get(job.PanelId!) ?? job.PanelId} (${reasonOf(job)})`);
    tell('error', `Not done on ${systems.join(', ')}`);
  }

  const pause = () => PROPS.multiPanelWatcherInterval;
  void followToEnd({ name: `copies ${groupId}`, pause, read: () => read(groupId) }, tellEnd);
}

/**
 * Follows a group of jobs, of which `job` is one. At its end, a message names the systems that did not accept the
 * change, with the reasons. Without a `name`, it tells what the job knows of the item.
 */
export function followCopies(
  groupId: number,
  job: Parameters<typeof itemOfJob>[0] & Pick<GroupJob, 'JobDesc'>,
  name?: string,
): void {
  const item = itemOfJob(job);
  const told = name ? [name] : [item.number, nameIn(item)];
  const known = untoldCopies()
    .all()
    .find((one) => one.groupId === groupId); // it may have been given a better name
  const copy = known ?? { groupId, what: [job.JobDesc, ...told].filter(Boolean).join(' ') };
  untoldCopies().add(copy);
  follow(copy);
}

/** To be called when a user has signed in or come back: goes on with what was still on its way when they left. */
export const followUntold = (): void => untoldCopies().all().forEach(follow);
