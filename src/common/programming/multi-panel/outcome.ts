import { wait } from '@/common/lib/wait';
import type { GroupJob, JobGroupWithJobs } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import { ControlSystemODataAPI } from '@/common/api/reporting';
import { PROPS } from '@/common/config/props';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { log } from '@/common/lib/log';
import { service } from '@/common/lib/service';
import { OdataPageService } from '@/common/reports/odata-page-service';
import { alerts } from '@/common/ui/alerts';

/** The number of times in a row that reading a group may fail. */
const MOST_FAILED_READS = 12;

/** The groups of jobs that are being followed to their end, on whatever screen the user is. */
class Followed {
  groups = new Set<number>();
  signedOut(): void {
    this.groups.clear();
  }
}
const followed = service(Followed);

async function namesOf(customer_id: Id | null): Promise<Map<number, string>> {
  if (!customer_id) return new Map();
  const first = ControlSystemODataAPI.getPanelsForMultiPanelUser({ customer_id, $select: 'id,name' });
  return new Map((await OdataPageService.getAllPages(first)).map(({ id, name }) => [id, name]));
}

const reasonOf = ({ JobMessage, JobOutput }: GroupJob) => JobMessage || JobOutput || 'No reason was given';

async function tellFailed({ SchedulerJobs, CustomerId }: JobGroupWithJobs): Promise<void> {
  const failed = SchedulerJobs.filter(({ JobStatus }) => JobSchedulerService.isFailedStatus(JobStatus));
  if (!failed.length) return;
  const names = await namesOf(CustomerId).catch(() => new Map<number, string>());
  const systems = failed.map((job) => `${names.get(job.PanelId!) ?? job.PanelId} (${reasonOf(job)})`);
  alerts.push({ type: 'error', title: 'The change did not reach', text: systems.join(', '), stays: true });
}

async function follow(id: number): Promise<void> {
  for (let missed = 0; missed < MOST_FAILED_READS;) {
    await wait(PROPS.multiPanelWatcherInterval);
    if (!followed.groups.has(id)) return;
    try {
      const group = await JobSchedulerService.getJobGroup(id);
      missed = 0;
      const isOver = !group.SchedulerJobs.some(({ JobStatus }) => JobSchedulerService.isRunningStatus(JobStatus));
      if (isOver) return await tellFailed(group);
    } catch (failure) {
      missed++;
      log.debug('The state of the copies could not be read', failure);
    }
  }
  alerts.push({ type: 'warning', text: 'It is not known whether the change has reached every system.' });
}

/**
 * Follows a group of jobs. At its end, a message names the systems that did not accept the change, with the reasons.
 */
export function followCopies(groupId: number): void {
  if (followed.groups.has(groupId)) return;
  followed.groups.add(groupId);
  void follow(groupId).finally(() => followed.groups.delete(groupId));
}
