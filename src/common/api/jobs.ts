import { get, type Open, post, resource } from './resource';

export interface JobDetails {
  readonly message?: string;
  readonly code?: string;
  readonly object_id?: number;
  readonly bad_zones?: readonly unknown[];
  readonly [more: string]: unknown;
}

/** The cloud's answer to whatever has to reach a panel: a task of its own, to be followed to its end. */
export interface JobAnswer {
  readonly job: { readonly uuid: string; readonly status: string; readonly details?: JobDetails };
}

/** The answer of the older interface. */
export interface OldJobAnswer {
  readonly status: string;
  readonly response?: Record<string, unknown>;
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

export const SchedulerJobGroup = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/SchedulerJobGroups/:id',
  actions: {
    get: get(),
    save: post(),
  },
});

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
    query: get<Open[]>(undefined, { list: true }),
  },
});

export const SchedulerJobTypes = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/SchedulerJobTypes/:id',
  actions: {
    query: get<Open[]>(undefined, { list: true }),
  },
});

export const SchedulerJobGroupOdata = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/oSchedulerJobGroups',
  actions: {
    get: get(),
  },
});

export const SchedulerJobOdata = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/oSchedulerJobs',
  actions: {
    get: get(),
  },
});
