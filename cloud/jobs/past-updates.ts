/*
 * Makes the past firmware updates of a new world, each as a finished group with a single job.
 * Ordinary systems come first and the unusual ones after them, and the place in this joined list
 * decides the Id, the user and the date. An unusual update is built like a successful one, and
 * then its own fields replace the usual ones. The job takes its status from the finished group, so
 * the two agree.
 */
import { MINUTE, DAY } from '@/common/lib/time-spans';
import type { JobGroup, JobGroupWithJobs } from '@/common/api/jobs';
import type { World } from '../core/world';
import { customers } from '../world/people/customers';
import { type Build, BUILDS, isInternational } from '../world/systems/firmware';
import { isCellular, type System, systems } from '../world/systems/systems';
import { canUpdate } from '../world/systems/updates';
import { JOB_TYPES, UPDATES } from './job-kinds';
import { ADA } from './past-mass-changes';

/**
 * Ids count up from here, above those of the past mass changes (109_001 and 109_002), which must
 * stay below this number.
 */
const FIRST = 109_011;
const DEALER = 741;
/** Who ordered them. By now these colleagues may have been deleted. */
const PEOPLE = [ADA, { UserId: 41_002, Email: 'operator@example.com' }, { UserId: 41_003, Email: 'tech@example.com' }];

/**
 * Version 214 without a modifier, dated 2024-03-05, becomes "214 (2024/03/05)".
 */
const textOf = ({ version, modifier, date }: Build) => `${version}${modifier ?? ''} (${date.replaceAll('-', '/')})`;

/** The firmware build of a panel, and the one before it. */
function step({ panels: [panel] }: System) {
  const { software_version: version, software_version_modifier: modifier, software_date: date } = panel;
  // International builds and the others are separate lines, so the build before this one is sought
  // only in the panel's own line.
  const side = BUILDS.filter((one) => isInternational(one.version) === isInternational(version ?? 0));
  const now = side.findIndex(
    (one) => one.version === version && one.modifier === modifier && (!date || one.date === date),
  );
  // An unknown build adds no versions, so the group then holds only the names.
  if (now < 0) return {};
  // The first build of a line has none before it and is given as its own predecessor. This relies
  // on `BUILDS` running from old to new.
  return { from_version: textOf(side[now - 1] ?? side[now]), to_version: textOf(side[now]) };
}

const failed = (message: string) =>
  JSON.stringify({ total: 1, complete: 0, failed: 1, details: { completion_percentage: 0, message } });

/** Updates that ended in other ways, the newest last. */
const UNUSUAL_UPDATES: readonly (readonly [panel: number, change: Partial<JobGroup>, namesOnly?: boolean])[] = [
  [5005, {}, true],
  [5004, { GroupData: undefined }],
  [5003, { GroupStatus: 'unknown', GroupOutput: null }],
  [5020, { GroupStatus: 'failed', GroupOutput: null }],
  [5017, { GroupStatus: 'failed', GroupOutput: failed('Panel is busy at the keypad') }],
];

/** The updates of the last year, one every three days, the oldest first. */
export function pastUpdates(world: World): JobGroupWithJobs[] {
  const all = world.of(systems);
  const usual = all.filter((system) => system.id > 6000 && system.id <= 6140 && canUpdate(system));
  const updated = [
    ...usual.map((system) => ({ system, change: {}, namesOnly: false })),
    ...UNUSUAL_UPDATES.flatMap(([id, change, namesOnly = false]) => {
      const system = all.get(id);
      // An empty list makes `flatMap` leave out a system that the world doesn't have.
      return system ? { system, change, namesOnly } : [];
    }),
  ];
  const type = JOB_TYPES.find(({ JobType }) => JobType === 'PANEL_UPDATE')!;
  return updated.map(({ system, change, namesOnly }, place) => {
    const { id: PanelId, name: control_system_name, customer_id } = system;
    const { UserId, Email } = PEOPLE[place % PEOPLE.length];
    // The last update began one day before the world, and each earlier one three days before the
    // next. Of five updates, the first began 1 + 4 * 3 = 13 days before.
    const begin = world.start - DAY - (updated.length - 1 - place) * 3 * DAY;
    const names = { customer_name: world.of(customers).get(customer_id)!.name, control_system_name };
    const common = { UserId, DealerId: DEALER, PanelId, ReferenceId: null, ReferenceDesc: null };
    // `change` must come last to win over the usual fields. Even an undefined `GroupData` replaces
    // the text made here.
    const group: JobGroup = {
      ...common,
      Id: FIRST + place,
      SchedulerJobGroupTypeId: UPDATES,
      Email,
      CustomerId: customer_id,
      GroupData: JSON.stringify(namesOnly ? names : { ...names, ...step(system) }),
      GroupStatus: 'success',
      GroupOutput: JSON.stringify({ total: 1, complete: 1, failed: 0, details: { completion_percentage: 100 } }),
      CreatedAt: new Date(begin).toISOString(),
      CompletedAt: new Date(begin + (isCellular(system.panels[0]) ? MINUTE : 30_000)).toISOString(),
      ...change,
    };
    // Groups say `failed` where jobs say `fail`. Other statuses, such as `unknown`, are passed on
    // as they are.
    const job = {
      ...common,
      Id: world.serial(),
      SchedulerJobGroupId: group.Id,
      SchedulerJobTypeId: type.Id,
      JobDesc: type.JobTypeDesc,
      JobStatus: group.GroupStatus === 'failed' ? 'fail' : group.GroupStatus,
      JobOutput: null,
      JobMessage: null,
      VlapiStatus: null,
    };
    return { ...group, SchedulerJobs: [job] };
  });
}
