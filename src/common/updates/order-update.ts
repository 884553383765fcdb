import type { JobGroupBody, JobGroupWithJobs } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import type { PanelFirmware } from '@/common/api/updates';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { holdPage } from '@/common/lib/hold-page';

/** The cloud's name for the job and for its group. */
export const PANEL_UPDATE = 'PANEL_UPDATE';

/** Makes the cloud update a panel's firmware. Resolves when the cloud has accepted the order. */
export const orderUpdate = (
  panelId: Id,
  firmware: PanelFirmware,
  group: Pick<JobGroupBody, 'GroupClass' | 'GroupData'>,
): Promise<JobGroupWithJobs> =>
  holdPage(async () => {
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
  });
