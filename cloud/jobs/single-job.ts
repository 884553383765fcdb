import type { JobGroup } from '@/common/api/jobs';
import type { System } from '../world/systems/systems';
import { jobGroups, type Work } from './job-groups';
import { GROUP_TYPES, JOB_TYPES } from './job-kinds';
import type { Call } from '../access/service';

/** Starts long work for a route of its own, as a group with one job. `PanelId` is null if no panel is needed. */
export function startSingleJob(
  { world, caller }: Pick<Call['var'], 'world' | 'caller'>,
  kind: string,
  system: System,
  work: Work,
  PanelId: number | null = system.id,
): JobGroup {
  const type = JOB_TYPES.find(({ JobType }) => JobType === kind)!;
  const nothing = { ReferenceId: null, ReferenceDesc: null };
  const group = {
    ...nothing,
    SchedulerJobGroupTypeId: GROUP_TYPES.find(({ GroupType }) => GroupType === type.GroupType)!.Id,
    Email: caller.login.email,
    UserId: caller.login.id,
    DealerId: caller.customer(system.customer_id).dealer_id,
    CustomerId: system.customer_id,
    PanelId: system.id,
  };
  return world
    .of(jobGroups)
    .add(group, [{ work, fields: { ...nothing, SchedulerJobTypeId: type.Id, PanelId, JobDesc: type.JobTypeDesc } }]);
}
