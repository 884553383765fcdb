import type { GroupJob, JobGroup } from '@/common/api/jobs';
import { PROPS } from '@/common/config/props';
import { followToEnd, readEnded, unfollow } from '@/common/jobs/follow-to-end';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import type { controlSystemModel } from '@/common/systems/control-system-model';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { type Alert, alerts } from '@/common/ui/alerts';
import { withReason } from '@/common/ui/failures';
import { PANEL_UPDATE } from './order-update';

/** Why an update has failed. Undefined if it has succeeded, or may have. */
export function whyFailed({ JobStatus, JobOutput }: GroupJob): string | undefined {
  if (JobSchedulerService.isCompleteStatus(JobStatus) || JobSchedulerService.isUnknownStatus(JobStatus)) return;
  return JobOutput || 'Error completing remote firmware update for system';
}

export const isAtWork = ({ GroupStatus }: JobGroup) => JobSchedulerService.isRunningStatus(GroupStatus);

const nameOf = (groupId: number) => `update ${groupId}`;
/** To be called by the page that shows the progress. */
export const showsUpdate = ({ Id }: JobGroup): boolean => unfollow(nameOf(Id));

/** For users who leave the page of an update while it is running: a message tells its end, wherever they are by then. */
export function tellEndLater({ Id }: JobGroup, { id, name }: controlSystemModel, comeBack: () => unknown): void {
  const tell = (alert: Alert) => alerts.push({ title: name ?? undefined, ...alert });
  const wayBack = { stays: true, action: { label: 'Show', run: comeBack } };
  // The pause is long, as an update can take half an hour.
  const update = { name: nameOf(Id), pause: () => 6 * PROPS.updateWatcherInterval, read: () => readEnded(Id) };
  void followToEnd(update, async (group) => {
    const job = group?.SchedulerJobs[0];
    if (!job || JobSchedulerService.isUnknownStatus(job.JobStatus))
      return tell({ type: 'warning', text: 'It is not known how the firmware update has ended', ...wayBack });
    await ControlSystemsService.noteChanged(id!);
    if (!whyFailed(job)) return tell({ type: 'success', text: 'The firmware update is complete', endsLongWork: true });
    return tell({ type: 'error', text: withReason('The firmware update has failed', job.JobOutput), ...wayBack });
  });
}

const searchOf = ({ id }: controlSystemModel) => `updates of ${id}`;
/** To be called by the page once it knows whether an update is running. */
export const endSearch = (system: controlSystemModel): boolean => unfollow(searchOf(system));

/** Like `tellEndLater`, if the page could not read whether an update is running. */
export function tellEndIfAny(system: controlSystemModel, comeBack: () => unknown): void {
  async function read(): Promise<JobGroup | 'none'> {
    const type = await JobSchedulerService.getJobGroupTypeByName(PANEL_UPDATE);
    const groups = await JobSchedulerService.getJobGroupsByPanel(type.Id, system.id!);
    return groups.find(isAtWork) ?? 'none';
  }
  const search = { name: searchOf(system), pause: () => PROPS.updateWatcherInterval, read };
  void followToEnd(search, (found = 'none') => {
    if (found !== 'none') tellEndLater(found, system, comeBack);
  });
}
