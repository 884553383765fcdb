/*
 * Builds the history of mass changes that a new world starts with, in the form of job groups that
 * have already ended. Each entry names a user, a change, a start time and its panels, and
 * `toJobGroup` derives the counts, the report, the statuses and one job per panel from these. The
 * world must already hold its systems and customers, because names are looked up while the groups
 * are built. `world.serial()` is drawn for the Id of each job, while the groups have fixed Ids.
 */
import { HOUR } from '@/common/lib/time-spans';
import type { GroupReport, JobGroup, JobGroupWithJobs, MassChangeTarget } from '@/common/api/jobs';
import type { MassChange } from '@/common/api/templates';
import type { World } from '../core/world';
import { customers } from '../world/people/customers';
import { systems } from '../world/systems/systems';
import { JOB_TYPES, MASS_CHANGES } from './job-kinds';

const DEALER = 741;
export const ADA = { UserId: 41_001, Email: 'admin@example.com' };
/** A user who has left. No login has this id any more. */
const FORMER_USER = { UserId: 41_099, Email: 'left@example.com' };

/**
 * Spread first into each change, so that a change names only what differs. `LONGER_WAY`, for
 * example, replaces `SystemOptions` and `LockoutCode`.
 */
const NOTHING = {
  RemoteOptions: { remote_options: null },
  SystemOptions: { system_options: null },
  SystemReports: { system_reports: null },
  StatusList: { status_list: null },
  BellOptions: { bell_options: null },
  OutputOptions: { output_options: null },
  LockoutCode: { lockout_code: null },
  panel_id: null,
  panel_version: '214',
};
const SHARED = ['system_options', 'remote_options', 'system_reports', 'output_options', 'lockout_code'];

const CHECK_IN: MassChange = {
  ...NOTHING,
  panel_model: 'Twinvane',
  concepts: ['communication', ...SHARED],
  Communications: { communication_paths: null, communication: { chkin_min: '060' } },
  panel_hardware_class: 'SKYVANE',
};
const LONGER_WAY: MassChange = {
  ...NOTHING,
  panel_model: 'ZQ580',
  concepts: ['communication_paths', ...SHARED, 'bell_options', 'status_list'],
  Communications: Array.from({ length: 8 }, () => ({})),
  SystemOptions: { system_options: { ent_dly_1: '045' } },
  LockoutCode: { lockout_code: { code: '4711' } },
  reason: 'Longer way to the keypad',
  panel_hardware_class: 'ZQ',
};

type Made = Pick<JobGroup, 'Id' | 'UserId' | 'Email'> & {
  readonly change: MassChange;
  readonly begin: number;
  /** The panels, with the reason if one failed. */
  readonly panels: readonly (readonly [id: number, failure?: string])[];
};

function toJobGroup(world: World, { change, begin, panels, ...group }: Made): JobGroupWithJobs {
  // Panels that the world doesn't have are dropped before anything is counted. So the totals agree
  // with the jobs below, and the lookup of each system there can't fail.
  const all = panels.filter(([id]) => world.of(systems).get(id));
  const complete = all.filter(([, failure]) => !failure).length;
  // The report has room for one message, so the first failure in the order of the panels is taken.
  // Without a failure it is undefined, and `JSON.stringify` leaves it out.
  const message = all.find(([, failure]) => failure)?.[1];
  const report: GroupReport = {
    total: all.length,
    pending: 0,
    running: 0,
    complete,
    failed: all.length - complete,
    details: { completion_percentage: 100, message },
  };
  const nothing = { ReferenceId: null, ReferenceDesc: null };
  const type = JOB_TYPES.find(({ JobType }) => JobType === 'MASS_PROG')!;
  // One finished panel is enough for the group to count as a success: 5001 and 5003 succeed and
  // 5020 fails, which gives 2 complete, 1 failed and `success`. With 5009 alone nothing is
  // complete, so that group is `failed`. Each panel adds five seconds, so three panels end 15
  // seconds after `begin`.
  return {
    ...nothing,
    ...group,
    SchedulerJobGroupTypeId: MASS_CHANGES,
    DealerId: DEALER,
    CustomerId: null,
    PanelId: null,
    GroupData: JSON.stringify(change),
    GroupStatus: complete ? 'success' : 'failed',
    GroupOutput: JSON.stringify(report),
    CreatedAt: new Date(begin).toISOString(),
    CompletedAt: new Date(begin + all.length * 5000).toISOString(),
    SchedulerJobs: all.map(([PanelId, failure = null]) => {
      const { name: system_name, customer_id } = world.of(systems).get(PanelId)!;
      const target: MassChangeTarget = { customer_name: world.of(customers).get(customer_id)!.name, system_name };
      return {
        ...nothing,
        Id: world.serial(),
        SchedulerJobGroupId: group.Id,
        SchedulerJobTypeId: type.Id,
        DealerId: DEALER,
        UserId: group.UserId,
        PanelId,
        JobDesc: type.JobTypeDesc,
        JobData: JSON.stringify(target),
        JobStatus: failure ? 'fail' : 'success',
        JobOutput: failure,
        JobMessage: failure,
        VlapiStatus: null,
      };
    }),
  };
}

/** The mass changes that were made before the world began. */
export const pastMassChanges = (world: World): JobGroupWithJobs[] => [
  toJobGroup(world, {
    ...FORMER_USER,
    Id: 109_001,
    change: CHECK_IN,
    begin: world.start - 40 * 24 * HOUR,
    panels: [[5009, 'The panel is not connected']],
  }),
  toJobGroup(world, {
    ...ADA,
    Id: 109_002,
    change: LONGER_WAY,
    begin: new Date(world.start - 24 * HOUR).setHours(17, 0, 0, 0),
    panels: [[5001], [5003], [5020, 'Connection timed out']],
  }),
];
