import type { GroupJobBody, JobGroupBody, JobGroupType, JobType } from '@/common/api/jobs';
import { refuse } from '../core/errors';
import type { Work } from './job-groups';
import type { Call } from '../access/service';
import type { System } from '../world/systems/systems';

/**
 * One kind of job: checks an order, and returns what is to be done. `job-rights.ts` says who may order it. Each file in
 * `cloud/jobsApiUrl/kinds` exports `kinds`, a record of these functions by the names of the job types.
 */
export type Kind = (
  call: Call,
  job: Partial<GroupJobBody>,
  system: System | undefined,
  group: Partial<JobGroupBody>,
) => Work;

/** Reads a record that is stored as a text in a field of another one. */
export function recordIn<Order extends object>(order: Order, field: keyof Order & string): Record<string, unknown> {
  try {
    const record: unknown = JSON.parse(String(order[field]));
    if (typeof record === 'object' && record) return record as Record<string, unknown>;
  } catch {
    // Refused below.
  }
  throw refuse(422, { [field]: ['is no record'] });
}

/** All kinds of jobs: name, type of the group, and description. */
const KINDS: readonly (readonly [job: string, group: string, description: string])[] = [
  ['PANEL_UPDATE', 'PANEL_UPDATE', 'Remote Panel Update'],
  ['MONITORED_VLAPIV2', 'NO_OVERWATCH', 'Monitored Request'],
  ['BATCH_CREDENTIAL_IMPORT', 'BATCH_IMPORT', 'Card Import'],
  ['BATCH_USER_CODE_IMPORT', 'BATCH_IMPORT', 'User Code Import'],
  ['MASS_PROG', 'MASS_PROG', 'Mass Programming'],
  ['GENERATE_CUSTOMER_ENGAGEMENT_EMAILS', 'CAMPAIGN_EMAILS', 'Customer Engagement Emails'],
  ['AUTO_PROGRAMMING', 'AUTO_PROGRAMMING', 'Automatic Programming'],
  ['CREATE_TEMP_APP_USER', 'TEMP_APP_USER', 'Temporary App User'],
];

/** Changes that are copied to several panels. For each there is a job to add, to update and to delete. */
const COPIED: readonly (readonly [job: string, group: string, description: string])[] = [
  ['ZQ_SCHEDULE', 'ZQ_SCHEDULE', 'Schedule'],
  ['ARM_SCHEDULE', 'ZN_SCHEDULE', 'Arming Schedule'],
  ['OUT_SCHEDULE', 'ZN_SCHEDULE', 'Output Schedule'],
  ['FAV_SCHEDULE', 'ZN_SCHEDULE', 'Favorite Schedule'],
  ['ZQ_USER', 'ZQ_USER', 'User Code'],
  ['ZN_USER', 'ZN_USER', 'User Code'],
];
const COMMANDS = { ADD: 'Add', UPDATE: 'Update', DELETE: 'Delete' };

const ALL = [
  ...KINDS,
  ...Object.entries(COMMANDS).flatMap(([command, word]) =>
    COPIED.map(
      ([job, group, description]) => [`${command}_${job}_V2`, `${command}_${group}`, `${word} ${description}`] as const,
    ),
  ),
];

export const GROUP_TYPES: readonly JobGroupType[] = [...new Set(ALL.map(([, group]) => group))].map(
  (GroupType, place) => ({ Id: 118_001 + place, GroupType }),
);
export const JOB_TYPES: readonly (JobType & { readonly GroupType: string })[] = ALL.map(
  ([name, GroupType, JobTypeDesc], place) => ({ Id: 119_001 + place, JobType: name, JobTypeDesc, GroupType }),
);

const groupTypeOf = (name: string) => GROUP_TYPES.find(({ GroupType }) => GroupType === name)!.Id;
/** The type of the groups that update firmware. */
export const UPDATES = groupTypeOf('PANEL_UPDATE');
/** The type of the groups that give many panels the same settings. */
export const MASS_CHANGES = groupTypeOf('MASS_PROG');
