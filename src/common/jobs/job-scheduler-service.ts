/*
 * Looks up, orders, aborts and lists jobs that the cloud runs in the background. Queries are built
 * as OData filters by small helpers, and most lists are then read page by page through
 * `OdataPageService`. Type names are resolved against two lists that are read on first need and
 * kept in fields of the service, so a caller turns a name into an Id before it places an order.
 * New orders start from the two templates and go through `placeOrder`, which also deals with
 * answers that get lost. The status checks work on the plain status text of a group or job.
 */
import type { Query } from '@/common/api/http';
import {
  type GroupJob,
  type GroupJobBody,
  type JobGroup,
  type JobGroupBody,
  type JobGroupType,
  type JobGroupWithJobs,
  type JobType,
  SchedulerJobGroup,
  SchedulerJobGroupAbort,
  SchedulerJobGroupOdata,
  SchedulerJobGroupTypes,
  SchedulerJobOdata,
  SchedulerJobTypes,
} from '@/common/api/jobs';
import { type Id, idText, quoted } from '@/common/api/odata';
import { service } from '@/common/lib/service';
import { singleFlight } from '@/common/lib/single-flight';
import { OdataPageService } from '@/common/reports/odata-page-service';
import { UserService } from '@/common/session/user-service';
import { placeOrder } from './place-order';

/**
 * The keys are the names used in this code, the values the words that a status is compared with.
 * They can differ: `COMPLETE` stands for 'completed'.
 */
const jobStatuses = {
  NEW: 'new',
  CREATED: 'created',
  ACQUIRED: 'acquired',
  STARTED: 'started',
  RUNNING: 'running',
  COMPLETE: 'completed',
  SUCCESS: 'success',
  FAILED: 'failed',
  FAIL: 'fail',
  ERROR: 'error',
  UNKNOWN: 'unknown',
} as const;

/** The statuses of a job that has not ended, pending or running. */
export const ACTIVE_STATUSES = ['NEW', 'CREATED', 'ACQUIRED', 'STARTED', 'RUNNING'] as const;

/**
 * Builds a check from keys of `jobStatuses`. The comparison is exact and heeds case, and a null or
 * undefined status matches no word, so every check built here answers false for it.
 */
const isOneOf =
  (...words: (keyof typeof jobStatuses)[]) =>
  (status: string | null | undefined): boolean =>
    words.some((word) => jobStatuses[word] === status);

const same = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();

/** The type with that name, else the first one whose name contains it. */
function findType<Type>(types: readonly Type[], nameOf: (type: Type) => string, name: string): Type {
  // The whole list is searched for an equal name before any partial match counts. With the types
  // "ARM_ALL" and "arm", the name "ARM" finds "arm", though "ARM_ALL" comes first and contains it.
  const found =
    types.find((type) => same(nameOf(type), name)) ??
    types.find((type) => nameOf(type).toLowerCase().includes(name.toLowerCase()));
  // Throwing here lets callers use the `Id` of the result without checking for undefined.
  if (!found) throw new Error(`The cloud does no jobs named "${name}"`);
  return found;
}

/**
 * Joins the pairs so that all of them must hold, as in `DealerId eq 9 and PanelId eq 7`. Without
 * pairs the filter would be an empty text, so callers that want everything pass `{}` instead.
 */
const where = (...conditions: (readonly [field: string, id: Id])[]): Query => ({
  $filter: conditions.map(([field, id]) => `${field} eq ${idText(id)}`).join(' and '),
});
/**
 * The descending Id puts the newest groups on the first page. Both readers of a dealer's groups
 * rely on this when they stop before the last page.
 */
const newestOf = (jobGroupTypeId: Id, dealerId: Id): Query => ({
  ...where(['SchedulerJobGroupTypeId', jobGroupTypeId], ['DealerId', dealerId]),
  $orderby: 'Id desc',
});
const groupsWhere = (options: Query) => OdataPageService.getAllPages(SchedulerJobGroupOdata.get(options));
const jobsWhere = (options: Query) => OdataPageService.getAllPages(SchedulerJobOdata.get(options));

/**
 * Groups of jobs: long work, and work on many panels, which the cloud does in the background. This service does not
 * watch them. Callers read a group again and check its status with the functions below.
 */
class Scheduler {
  /** Read only once, as they don't change while the application is open. */
  jobGroupTypes: JobGroupType[] = [];
  jobTypes: JobType[] = [];

  readonly jobStatuses = jobStatuses;
  readonly isUnknownStatus = isOneOf('UNKNOWN');
  /**
   * These two also count as running, so test for pending first where the difference matters.
   */
  readonly isPendingStatus = isOneOf('ACQUIRED', 'NEW');
  /** Includes pending jobs. */
  readonly isRunningStatus = isOneOf(...ACTIVE_STATUSES);
  /**
   * Success has two words, 'completed' and 'success'; a comparison with just one of them would
   * miss groups that ended with the other.
   */
  readonly isCompleteStatus = isOneOf('COMPLETE', 'SUCCESS');
  readonly isFailedStatus = isOneOf('FAILED', 'ERROR', 'FAIL');

  /**
   * An empty list counts as not yet read, so the next call asks again. The read puts its result
   * into the field rather than returning it, which is why it must be awaited before the field is
   * returned.
   */
  async getJobGroupTypes(): Promise<JobGroupType[]> {
    if (!this.jobGroupTypes.length) await readGroupTypes();
    return this.jobGroupTypes;
  }
  async getJobTypes(): Promise<JobType[]> {
    if (!this.jobTypes.length) await readJobTypes();
    return this.jobTypes;
  }
  async getJobGroupTypeByName(jobGroupType: string): Promise<JobGroupType> {
    return findType(await this.getJobGroupTypes(), ({ GroupType }) => GroupType, jobGroupType);
  }
  async getJobTypeByName(jobType: string): Promise<JobType> {
    return findType(await this.getJobTypes(), ({ JobType: name }) => name, jobType);
  }

  /**
   * Each call makes a new object with its own `SchedulerJobs` array, so a caller may change it
   * freely. The type Id is a default to override. `Email` also matters later: if an answer gets
   * lost, `placeOrder` accepts only a group with the same one.
   */
  getJobGroupTemplate(): JobGroupBody {
    return {
      SchedulerJobGroupTypeId: 1,
      Email: UserService.email,
      GroupOutput: null,
      ReferenceId: null,
      ReferenceDesc: null,
      SchedulerJobs: [],
    };
  }
  getJobTemplate(): GroupJobBody {
    return {
      SchedulerJobTypeId: 1,
      PanelId: null,
      RemoteJson: "{test: 'testing'}",
      RemoteAction: 'POST',
      ReferenceId: null,
      ReferenceDesc: 'Test Reference Description',
    };
  }

  /**
   * Resolves when the order is accepted, not when its jobs are done. A `LostOrder` failure means
   * that the group may exist all the same, so ordering again could do the work twice.
   */
  createJobGroup(jobGroupJson: JobGroupBody): Promise<JobGroupWithJobs> {
    return placeOrder(jobGroupJson);
  }
  async abortJobGroup(jobID: Id): Promise<void> {
    await SchedulerJobGroupAbort.save({}, { id: idText(jobID) });
  }

  async getJobGroup(jobGroupId: Id): Promise<JobGroupWithJobs> {
    return SchedulerJobGroup.get({ id: idText(jobGroupId) });
  }
  /** A list with that group, or with all groups that the user may see. */
  async getJobGroupReportData(jobGroupId?: Id): Promise<JobGroup[]> {
    // Compares with undefined instead of testing for truth, so an Id of 0 still filters and
    // doesn't list all groups.
    return groupsWhere(jobGroupId === undefined ? {} : where(['Id', jobGroupId]));
  }
  async getJobGroups(jobGroupTypeId?: Id): Promise<JobGroup[]> {
    return groupsWhere(jobGroupTypeId === undefined ? {} : where(['SchedulerJobGroupTypeId', jobGroupTypeId]));
  }
  async getJobGroupsByPanel(jobGroupTypeId: Id, panelId: Id): Promise<JobGroup[]> {
    return groupsWhere(where(['SchedulerJobGroupTypeId', jobGroupTypeId], ['PanelId', panelId]));
  }
  /** The groups of a dealer, the newest first. With `pages` 1 only the first page. */
  async getJobGroupsByDealerId(jobGroupTypeId: Id, dealerId: Id, pages?: number): Promise<readonly JobGroup[]> {
    const options = newestOf(jobGroupTypeId, dealerId);
    // The count isn't a limit: 2 or more reads all pages, just as leaving it out does.
    if (pages === undefined || pages > 1) return groupsWhere(options);
    return (await SchedulerJobGroupOdata.get(options)).value;
  }
  /** The dealer's groups that have not ended. Reads pages, the newest first, until one has no such group. */
  async getRunningJobGroupsByDealerId(jobGroupTypeId: Id, dealerId: Id): Promise<JobGroup[]> {
    const isRunning = ({ GroupStatus }: JobGroup) => this.isRunningStatus(GroupStatus);
    const first = SchedulerJobGroupOdata.get(newestOf(jobGroupTypeId, dealerId));
    // Passes the request for the first page together with the test that decides whether reading
    // goes on.
    const groups = await OdataPageService.getAllPages(first, undefined, (page) => page.some(isRunning));
    // The pages read also hold ended groups. With a first page of one running and one completed
    // group and a second page of failed ones, only the running group is left.
    return groups.filter(isRunning);
  }

  async getJobsListByPanel(jobTypeList: readonly string[], panelId: Id): Promise<GroupJob[]> {
    // The list needs at least one name, as the names form the bracketed part of the filter. The
    // brackets are needed because `and` binds tighter than `or` in OData: without them the panel
    // would restrict only the last type.
    const types = jobTypeList.map((name) => `SchedulerJobType/JobType eq ${quoted(name)}`);
    return jobsWhere({ $filter: `(${types.join(' or ')}) and PanelId eq ${idText(panelId)}` });
  }
  async getJobListByDealerId(jobTypeID: Id, dealerId: Id): Promise<GroupJob[]> {
    return jobsWhere(where(['SchedulerJobTypeId', jobTypeID], ['DealerId', dealerId]));
  }
  async getJobsListByJobGroupId(jobGroupId: Id): Promise<GroupJob[]> {
    return jobsWhere(where(['SchedulerJobGroupId', jobGroupId]));
  }
}

export const JobSchedulerService = service(Scheduler);

/**
 * Declared after the class that calls it, which works because the getters run only once the module
 * has loaded. It stores the list in the service, where `getJobGroupTypes` picks it up.
 */
const readGroupTypes = singleFlight(
  () => 'all',
  async () => {
    JobSchedulerService.jobGroupTypes = await SchedulerJobGroupTypes.query();
  },
);
const readJobTypes = singleFlight(
  () => 'all',
  async () => {
    JobSchedulerService.jobTypes = await SchedulerJobTypes.query();
  },
);
