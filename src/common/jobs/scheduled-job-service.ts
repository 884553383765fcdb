/*
 * Turns a change of one door's realtime status into a job group with a single job, a PUT to that
 * door's address on the panel. The names of the group type and job type are resolved to Ids first,
 * then the templates are filled in and the order is handed to `JobSchedulerService`.
 */
import type { JobGroupWithJobs } from '@/common/api/jobs';
import type { DoorEntry } from '@/common/api/systems';
import { PROPS } from '@/common/config/props';
import { GYBusService } from '@/common/lib/bus-addresses';
import { JobSchedulerService } from './job-scheduler-service';

type Door = Pick<DoorEntry, 'number' | 'hy_number'>;

const JOB_GROUP_TYPE_NAME = 'NO_OVERWATCH';
const JOB_TYPE_NAME = 'MONITORED_VLAPIV2';
const WHAT = 'Device Realtime Status Update';

/**
 * True for addresses such as 501 or 961. A missing `hy_number` becomes 0 or NaN, neither of which
 * is in the list.
 */
const isOnSecondBus = ({ hy_number }: Door) => GYBusService.GYBusNumbers.includes(Number(hy_number));

/** Small changes of a panel, which the cloud makes in the background in the user's name. */
export const ScheduledJobService = {
  /** Sets whether the door reports at once when it is opened. */
  async enableDeviceRealtimeStatus(panelId: number, door: Door, door_rts: 'Y' | 'N' = 'Y'): Promise<JobGroupWithJobs> {
    const { number } = door;
    // Spreading `false` adds nothing, so only doors on the second bus get `disp_areas`.
    const device_information = { number, door_rts, ...(isOnSecondBus(door) && { disp_areas: '' }) };
    // If either name is not found, this rejects before anything is ordered.
    const [groupType, jobType] = await Promise.all([
      JobSchedulerService.getJobGroupTypeByName(JOB_GROUP_TYPE_NAME),
      JobSchedulerService.getJobTypeByName(JOB_TYPE_NAME),
    ]);
    return JobSchedulerService.createJobGroup({
      ...JobSchedulerService.getJobGroupTemplate(),
      SchedulerJobGroupTypeId: groupType.Id,
      GroupClass: 'MEDIUM',
      PanelId: panelId,
      GroupData: JSON.stringify({ GroupDesc: WHAT }),
      SchedulerJobs: [
        {
          ...JobSchedulerService.getJobTemplate(),
          SchedulerJobTypeId: jobType.Id,
          JobDesc: `${WHAT} - ${door_rts}`,
          PanelId: panelId,
          RemoteServer: PROPS.apiUrl,
          RemoteUrl: `/v2/panels/${panelId}/device_informations/${number}`,
          RemoteAction: 'PUT',
          RemoteJson: JSON.stringify({ device_information }),
        },
      ],
    });
  },
  // Resolves once the order is accepted; the door itself may change later.
  async disableDeviceRealtimeStatus(panelId: number, door: Door): Promise<void> {
    await ScheduledJobService.enableDeviceRealtimeStatus(panelId, door, 'N');
  },
};
