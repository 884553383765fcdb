/*
 * Orders one programming change for many panels of a dealer and reads such orders back. An order
 * becomes a job group whose GroupData holds the change as JSON, with one scheduler job per panel.
 * For reading, groups come from the scheduler and are joined with the names of the dealer's
 * personnel, and a parsed change can be written into an empty panel.
 */
import type { GroupJob, JobGroup, JobGroupWithJobs } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import type { MassChange, TemplateData } from '@/common/api/templates';
import { DealerService } from '@/common/customers/dealer-service';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { applyImage, imageOf } from '@/common/templates/template-data';

type Enabled = TemplateData['enabled'];
type About = Required<Pick<MassChange, 'reason' | 'panel_hardware_class'>>;

/** A mass change, with the name of the person who ordered it, if known. */
export interface MassChangeGroup extends JobGroup {
  FirstName: string | null;
  LastName: string | null;
}

/** The list is useful even without names, so a failure is only logged. */
async function personnelOf(dealerId: Id) {
  try {
    // The await has to stay inside the try: a promise returned without it would reject past the
    // catch.
    return (await new DealerService({ dealer_id: dealerId }).getPersonnel(dealerId)).map(({ user }) => user);
  } catch (failure) {
    log.error(failure);
    return [];
  }
}
async function withNames(dealerId: Id, reading: Promise<readonly JobGroup[]>): Promise<MassChangeGroup[]> {
  // personnelOf turns its failures into an empty list, so only a failed reading of the groups is
  // passed on to the caller.
  const [groups, people] = await Promise.all([reading, personnelOf(dealerId)]);
  return groups.map((group) => {
    // No match falls back to the empty object, so both names become null. If an id occurs twice,
    // the last entry counts.
    const { first_name = null, last_name = null } = people.findLast(({ id }) => sameId(id, group.UserId)) ?? {};
    return { ...group, FirstName: first_name, LastName: last_name };
  });
}

/** One change of many panels of a dealer. The cloud programs them, each by a job of its own. */
export const MassProgrammingService = {
  JOB_GROUP_TYPE_NAME: 'MASS_PROG',
  JOB_TYPE_NAME: 'MASS_PROG',

  async massProgramPanels(
    dealerId: Id,
    panel: Panel,
    systemIds: readonly number[],
    enabled: Enabled,
    about: About,
  ): Promise<JobGroupWithJobs> {
    // The type names are read through `this`, so the method must be called on the service and not
    // detached from it.
    const [groupType, jobType] = await Promise.all([
      JobSchedulerService.getJobGroupTypeByName(this.JOB_GROUP_TYPE_NAME),
      JobSchedulerService.getJobTypeByName(this.JOB_TYPE_NAME),
    ]);
    const { RemoteJson: _, RemoteAction: __, ...job } = JobSchedulerService.getJobTemplate();
    // For systemIds [5001, 5003] this sends one group with two jobs that differ only in PanelId.
    // The change itself stands once, in the group.
    return JobSchedulerService.createJobGroup({
      ...JobSchedulerService.getJobGroupTemplate(),
      SchedulerJobGroupTypeId: groupType.Id,
      GroupData: JSON.stringify(this.getGroupData(panel, enabled, about)),
      DealerId: Number(dealerId),
      SchedulerJobs: systemIds.map((PanelId) => ({
        ...job,
        SchedulerJobTypeId: jobType.Id,
        PanelId,
        ReferenceDesc: jobType.JobTypeDesc,
      })),
    });
  },

  getGroupData: (panel: Panel, enabled: Enabled, { reason, panel_hardware_class }: About): MassChange => ({
    ...imageOf(panel, enabled),
    reason,
    panel_hardware_class,
  }),

  /** Writes a change into an empty panel, to show it. */
  applyGroupDataToPanel(panel: Panel, change: MassChange): Panel {
    applyImage(panel, change);
    // Replaces the paths that applyImage left and skips entries without a communication_path. If
    // Communications is no array, the paths stay as they are.
    if (Array.isArray(change.Communications))
      panel.communication_paths = change.Communications.flatMap(({ communication_path: path }) =>
        path ? [path as Item] : [],
      );
    return panel;
  },

  /** A list with the one group, or an empty list. */
  getMassProgrammingStatus: (dealerId: Id, groupId: Id): Promise<MassChangeGroup[]> =>
    withNames(dealerId, JobSchedulerService.getJobGroupReportData(groupId)),
  getMassProgrammingJobPanelsStatus: (groupId: Id): Promise<GroupJob[]> =>
    JobSchedulerService.getJobsListByJobGroupId(groupId),

  /** The newest first. */
  async getAllMassProgrammingForDealer(dealerId: Id): Promise<MassChangeGroup[]> {
    const { Id } = await JobSchedulerService.getJobGroupTypeByName(this.JOB_GROUP_TYPE_NAME);
    // Nothing is sorted here: withNames keeps the order in which the scheduler returns the groups.
    return withNames(dealerId, JobSchedulerService.getJobGroupsByDealerId(Id, dealerId));
  },
};
