/*
 * Takes orders for groups of jobs, and lets callers read, list and abort them. `orderOf` turns
 * each ordered job into stored fields and work, using the function that `KINDS` has for its type.
 * The group is added to `jobGroups` only after all its jobs have passed, so one bad job refuses
 * the whole order. Reading and aborting one group go through `groupOf`, which applies the rules of
 * visibility before anything else happens.
 */
import type { GroupJobBody, JobGroup, JobGroupBody } from '@/common/api/jobs';
import { notFound, refuse } from '../core/errors';
import { jobGroups } from '../jobs/job-groups';
import { mustOrder } from '../jobs/job-rights';
import { GROUP_TYPES, JOB_TYPES, type Kind, MASS_CHANGES } from '../jobs/job-kinds';
import { listOf } from '../core/records';
import { answerList } from '../core/odata/answer';
import type { Caller } from '../access/caller';
import { bodyOf, type Call, routeGroup } from '../access/service';
import { systems } from '../world/systems/systems';

const service = routeGroup();

/**
 * Collects the `kinds` of the modules in that folder while loading, so a new file there needs no
 * entry here. A job type should be in one file only, as a later one replaces an earlier one.
 */
const KINDS: Record<string, Kind> = Object.assign(
  {},
  ...Object.values(import.meta.glob<Record<string, Kind>>('./kinds/*.ts', { eager: true, import: 'kinds' })),
);

service.get('/api/v1/SchedulerJobGroupTypes', (call) => call.json(GROUP_TYPES));
service.get('/api/v1/SchedulerJobTypes', (call) => call.json(JOB_TYPES));

/** A job as it was ordered and checked, with the work that it will do. */
function orderOf(call: Call, groupType: string, job: Partial<GroupJobBody>, group: Partial<JobGroupBody>) {
  const type = JOB_TYPES.find(({ Id }) => Id === job.SchedulerJobTypeId);
  // An unknown id is refused here too: its type is undefined, which equals no group type.
  if (type?.GroupType !== groupType) throw refuse(422, { SchedulerJobTypeId: ['is invalid'] });
  const kind = KINDS[type.JobType];
  if (!kind) throw refuse(501, 'This is not there yet.');
  const { caller } = call.var;
  const system = job.PanelId ? caller.system(job.PanelId) : undefined;
  // The dealer of the panel's customer counts if the job names a panel, otherwise the one that the
  // group names. The right to order is then checked for that dealer.
  const dealer = system ? caller.customer(system.customer_id).dealer_id : caller.dealer(group.DealerId).id;
  mustOrder(caller, groupType, dealer);
  const { PanelId = null, ReferenceId = null, ReferenceDesc = null } = job;
  const { RemoteServer, RemoteUrl, RemoteAction, RemoteJson, JobDesc, JobData, SelectedItem } = job;
  // The function checks the details of the order now and returns what is to be done later. It must
  // come after `mustOrder`, because it may already change something: a campaign is noted as sent
  // at this point.
  const work = kind(call, job, system, group);
  const remote = { RemoteServer, RemoteUrl, RemoteAction, RemoteJson };
  // `work.redacted` must stay the last entry of `fields`, so that it replaces `RemoteJson` or
  // `JobData` with a version that may be shown, for example a user without the code.
  return {
    system,
    work,
    fields: {
      SchedulerJobTypeId: type.Id,
      PanelId,
      ReferenceId,
      ReferenceDesc,
      ...remote,
      JobDesc: JobDesc ?? type.JobTypeDesc,
      JobData,
      SelectedItem,
      ...work.redacted,
    },
  };
}

service.post('/api/v1/SchedulerJobGroups', async (call) => {
  const { world, caller } = call.var;
  const body = await bodyOf<JobGroupBody>(call);
  const type = GROUP_TYPES.find(({ Id }) => Id === body.SchedulerJobGroupTypeId);
  if (!type) throw refuse(422, { SchedulerJobGroupTypeId: ['is invalid'] });
  if (!Array.isArray(body.SchedulerJobs) || !body.SchedulerJobs.length)
    throw refuse(422, { SchedulerJobs: ['is missing'] });

  const jobs = listOf(body.SchedulerJobs).map((job) => orderOf(call, type.GroupType, job, body));
  const customers = jobs.flatMap(({ system }) => (system ? [caller.customer(system.customer_id)] : []));
  // If the order names no dealer, the first panel decides.
  const dealer = caller.dealer(body.DealerId ?? customers[0]?.dealer_id);
  // A group has one dealer, by which its visibility is decided, so panels of two dealers can't
  // share a group.
  if (customers.some(({ dealer_id }) => dealer_id !== dealer.id)) throw notFound();
  const { GroupData, GroupClass, ReferenceId = null, ReferenceDesc = null } = body;
  // The user comes from the login and not from the body, since `isOpen` gives people access to the
  // jobs that they ordered.
  const group = {
    SchedulerJobGroupTypeId: type.Id,
    Email: caller.login.email,
    UserId: caller.login.id,
    DealerId: dealer.id,
    CustomerId: body.PanelId ? caller.system(body.PanelId).customer_id : null,
    PanelId: body.PanelId ?? null,
    ReferenceId,
    ReferenceDesc,
    GroupData,
    GroupClass,
  };
  return call.json(world.of(jobGroups).add(group, jobs));
});

/** Who may view systems, or the dashboard of updates, can see all jobs of the dealer. */
const mustSeeJobs = (caller: Caller) => caller.mustAny('canViewSystems', 'canViewRemoteUpdateDashboard');
/** Users who must claim systems see only the jobs of claimed systems, and those that they have ordered. */
const isOpen = (caller: Caller, { DealerId, PanelId, UserId }: Pick<JobGroup, 'DealerId' | 'PanelId' | 'UserId'>) =>
  caller.sees(DealerId) && (!PanelId || UserId === caller.login.id || caller.opens(PanelId));
/** Changes for many panels may contain keys and lockout codes, so they need another right. */
const isFor = (caller: Caller, group: JobGroup) =>
  isOpen(caller, group) &&
  (group.SchedulerJobGroupTypeId !== MASS_CHANGES || caller.may('canViewMassProgramming', group.DealerId));

function groupOf(call: Call) {
  const group = call.var.world.of(jobGroups).get(call.req.param('id'));
  // A hidden group gets the same answer as a missing one, so the answer doesn't tell that it
  // exists.
  if (!group || !isFor(call.var.caller, group)) throw notFound();
  return group;
}

service.get('/api/v1/SchedulerJobGroups/:id', (call) => {
  const group = groupOf(call);
  // Whoever ordered the group can follow it without a right to view jobs.
  if (group.UserId !== call.var.caller.login.id) mustSeeJobs(call.var.caller);
  return call.json(group);
});
/** Whoever may order such a job may also abort it. */
service.post('/api/v1/SchedulerJobGroups/:id/Abort', (call) => {
  const { world, caller } = call.var;
  const groups = world.of(jobGroups);
  const { Id, DealerId, SchedulerJobGroupTypeId, SchedulerJobs } = groupOf(call);
  mustOrder(caller, GROUP_TYPES.find((type) => type.Id === SchedulerJobGroupTypeId)!.GroupType, DealerId);
  // The caller must have access to the panels of all jobs. Those that no longer exist are skipped,
  // otherwise one removed panel would block the abort for good.
  for (const { PanelId } of SchedulerJobs) if (world.of(systems).get(PanelId)) caller.system(PanelId);
  groups.abort(Id);
  // Reads the group again, to answer with its state after the abort.
  return call.json(groups.get(Id)!);
});

function listed(call: Call, rows: readonly object[]) {
  // Unlike a single group, a list needs the right even if all its rows are the caller's own.
  mustSeeJobs(call.var.caller);
  return call.json(answerList(rows, { url: call.req.url, now: call.var.world.clock.now() }));
}

service.get('/api/v1/oSchedulerJobGroups', (call) => {
  const { world, caller } = call.var;
  const groups = world.of(jobGroups).groups();
  return listed(
    call,
    groups.filter((group) => isFor(caller, group)),
  );
});
service.get('/api/v1/oSchedulerJobs', (call) => {
  const { world, caller } = call.var;
  const jobs = world.of(jobGroups).jobs();
  const own = jobs.filter((job) => isOpen(caller, job));
  const typeOf = (id: number) => JOB_TYPES.find(({ Id }) => Id === id);
  // The type is a function, so it is looked up only for rows where something calls it.
  return listed(
    call,
    own.map((job) => ({ ...job, SchedulerJobType: () => typeOf(job.SchedulerJobTypeId) })),
  );
});

export default service;
