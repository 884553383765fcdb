import type { Id, ODataOption, Page } from './odata';
import type { BadZone } from './panels';
import { get, post, resource } from './resource';

export interface JobDetails {
  readonly message?: string;
  readonly code?: string;
  readonly object_id?: number;
  readonly bad_zones?: readonly BadZone[];
  readonly [more: string]: unknown;
}

/** The cloud's answer to a call that has to reach a panel: a job, which `JobService` follows to its end. */
export interface JobAnswer {
  readonly job: { readonly uuid: string; readonly status: string; readonly details?: JobDetails };
}

/** The answer of the older interface. */
export interface OldJobAnswer {
  readonly status: string;
  readonly response?: object;
}

export const JobsAPIV2 = resource({
  base: 'jobStatusUrl',
  path: '/v2/jobs/:job_number/',
  actions: {
    show: get<JobAnswer>(),
  },
});

export const JobsAPIV1 = resource({
  base: 'jobStatusUrl',
  path: '/1/jobs/:job_number/status',
  actions: {
    show: get<OldJobAnswer>(),
  },
});

export interface JobGroupType {
  Id: number;
  GroupType: string;
}
export interface JobType {
  Id: number;
  JobType: string;
  JobTypeDesc: string;
}

/** The order for one job of a group, usually for one panel. */
export interface GroupJobBody {
  SchedulerJobTypeId: number;
  PanelId: number | null;
  DealerId?: Id;
  /** For jobs that make a call in the sender's name: the call. */
  RemoteServer?: string;
  RemoteUrl?: string;
  RemoteAction?: string;
  RemoteJson?: string;
  ReferenceId?: number | null;
  ReferenceDesc?: Id | null;
  JobDesc?: string;
  /** A file in Base64. */
  JobData?: string;
  SelectedItem?: Id;
}

/** The order for a group of jobs. */
export interface JobGroupBody {
  SchedulerJobGroupTypeId: number;
  Email: string | undefined;
  GroupOutput?: null;
  ReferenceId?: number | null;
  ReferenceDesc?: string | null;
  PanelId?: number;
  DealerId?: Id;
  /** Data of the feature that has ordered the group, as JSON. */
  GroupData?: string;
  GroupClass?: string;
  SchedulerJobs: GroupJobBody[];
}

/** The progress of a file import and the result of each row: the `JobOutput` of its job, as JSON. */
interface ImportReport<Result> {
  /** The outcome in one line. Missing until the import has ended. */
  message?: string;
  results: Result[];
}
interface ImportResult {
  /** True if the row was imported. */
  status: boolean;
  result: string;
}
export interface CardImportReport extends ImportReport<ImportResult & { credential_number: string }> {
  credentials_percent: number;
  credentials_added: number;
  credentials_failed: number;
}
export interface UserImportReport extends ImportReport<ImportResult & { row_number: number; user_name: string }> {
  user_code_percent: number;
  user_codes_added: number;
  user_codes_failed: number;
}

export interface GroupJob extends Omit<GroupJobBody, 'DealerId'> {
  Id: number;
  SchedulerJobGroupId: number;
  DealerId: number;
  UserId: number;
  JobStatus: string;
  /** JSON, or plain words that say why the job failed. */
  JobOutput: string | null;
  JobMessage: string | null;
  /** JSON: `details` with `completion_percentage`. */
  VlapiStatus: string | null;
}

export interface JobGroup extends Omit<JobGroupBody, 'DealerId' | 'GroupOutput' | 'PanelId' | 'SchedulerJobs'> {
  Id: number;
  PanelId: number | null;
  CustomerId: number | null;
  DealerId: number;
  UserId: number;
  GroupStatus: string;
  /** JSON: `details` with `completion_percentage` and `message`, and the numbers of jobs by status. */
  GroupOutput: string | null;
  CreatedAt: string;
  CompletedAt: string | null;
}
/** The numbers of a group's jobs by status: its `GroupOutput`, as JSON. */
export interface GroupReport {
  total: number;
  pending: number;
  running: number;
  complete: number;
  failed: number;
  details: { completion_percentage: number; message?: string };
}
/** The customer and the system that a job of a mass change is for: its `JobData`, as JSON. */
export interface MassChangeTarget {
  customer_name: string;
  system_name: string;
}
export interface JobGroupWithJobs extends JobGroup {
  SchedulerJobs: GroupJob[];
}

export const SchedulerJobGroup = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/SchedulerJobGroups/:id',
  actions: {
    get: get<JobGroupWithJobs, 'page_size' | ODataOption>(),
    save: post<JobGroupWithJobs, JobGroupBody>(),
  },
});

/** No caller yet. */
export const SchedulerJobGroupsRunning = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/SchedulerJobGroups/Running',
});

export const SchedulerJobGroupAbort = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/SchedulerJobGroups/:id/Abort',
  actions: {
    save: post(),
  },
});

export const SchedulerJobGroupTypes = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/SchedulerJobGroupTypes/:id',
  actions: {
    query: get<JobGroupType[]>(undefined, { list: true }),
  },
});

export const SchedulerJobTypes = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/SchedulerJobTypes/:id',
  actions: {
    query: get<JobType[]>(undefined, { list: true }),
  },
});

export const SchedulerJobGroupOdata = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/oSchedulerJobGroups',
  actions: {
    get: get<Page<JobGroup>>(),
  },
});

export const SchedulerJobOdata = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/oSchedulerJobs',
  actions: {
    get: get<Page<GroupJob>>(),
  },
});
