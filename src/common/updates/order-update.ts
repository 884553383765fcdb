import type { JobGroupBody, JobGroupWithJobs } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import type { PanelFirmware } from '@/common/api/updates';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';

/** What the cloud's jobs call it, and their groups. */
export const PANEL_UPDATE = 'PANEL_UPDATE';

/** Has the cloud put the firmware into a panel. Resolves when it has taken the order. */
export async function orderUpdate(
  panelId: Id,
  firmware: PanelFirmware,
  group: Pick<JobGroupBody, 'GroupClass' | 'GroupData'>,
): Promise<JobGroupWithJobs> {
  const [groupType, jobType] = await Promise.all([
    JobSchedulerService.getJobGroupTypeByName(PANEL_UPDATE),
    JobSchedulerService.getJobTypeByName(PANEL_UPDATE),
  ]);
  const PanelId = Number(panelId);
  const job = {
    ...JobSchedulerService.getJobTemplate(),
    SchedulerJobTypeId: jobType.Id,
    PanelId,
    SelectedItem: JSON.stringify(firmware),
  };
  return JobSchedulerService.createJobGroup({
    ...JobSchedulerService.getJobGroupTemplate(),
    ...group,
    SchedulerJobGroupTypeId: groupType.Id,
    PanelId,
    SchedulerJobs: [job],
  });
}
