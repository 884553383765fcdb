import type { GroupJob, JobGroupWithJobs } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import { ControlSystemODataAPI } from '@/common/api/reporting';
import { PROPS } from '@/common/config/props';
import { followToEnd, readEnded } from '@/common/jobs/follow-to-end';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { OdataPageService } from '@/common/reports/odata-page-service';
import { alerts } from '@/common/ui/alerts';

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

/**
 * Follows a group of jobs. At its end, a message names the systems that did not accept the change, with the reasons.
 */
export function followCopies(groupId: number): void {
  const text = 'It is not known whether the change has reached every system.';
  const pause = () => PROPS.multiPanelWatcherInterval;
  const copies = { name: `copies ${groupId}`, pause, read: () => readEnded(groupId) };
  void followToEnd(copies, (group) => (group ? tellFailed(group) : alerts.push({ type: 'warning', text })));
}
