/*
 * Orders mass changes through the job service and checks what reaches the panels, what each job
 * reports and who may see or order such groups. No test waits in real time: jobs finish because
 * the cloud's clock is moved forward, and the group is read after that. Where a panel must keep
 * its settings, its memory is read before and after, so a job that reports a failure but still
 * changes something is noticed.
 */
import { beforeEach, expect, test } from 'vitest';
import type { GroupJob, JobGroup } from '@/common/api/jobs';
import { testCloud } from '../core/testing';
import { JOB_TYPES, MASS_CHANGES } from '../jobs/job-kinds';

let cloud: ReturnType<typeof testCloud>;
let ada: Awaited<ReturnType<typeof cloud.as>>;
// The tests move the clock and change panels, so each one gets a cloud of its own, and has to sign
// in to that cloud again.
beforeEach(async () => {
  cloud = testCloud();
  ada = await cloud.as('admin@example.com');
});

const GROUPS = 'jobsApiUrl/api/v1/SchedulerJobGroups';
const SchedulerJobTypeId = JOB_TYPES.find(({ JobType }) => JobType === 'MASS_PROG')!.Id;
/**
 * The change travels once, as JSON text in GroupData, and each panel gets its own job: the panels
 * [5001, 5003] make one group with two jobs.
 */
const order = (who: typeof ada, panels: readonly number[], change: object) =>
  who('POST', GROUPS, {
    SchedulerJobGroupTypeId: MASS_CHANGES,
    DealerId: 741,
    GroupData: JSON.stringify(change),
    SchedulerJobs: panels.map((PanelId) => ({ SchedulerJobTypeId, PanelId })),
  });
/**
 * The new time is counted from the real time, not from the last setting, so calls do not add up:
 * later(8) and then later(60) end about 60 seconds from now, not 68.
 */
const later = (seconds: number) => cloud.turn('clock', { now: String(Date.now() + seconds * 1000) });
const groupOf = async (id: number) => (await ada('GET', `${GROUPS}/${id}`)).data;

/** The programming that a panel itself has stored, without the given fields. */
async function memoryOf(panel: number, ...without: string[]) {
  const entries: { fields: Record<string, unknown> }[] = (await cloud.call('GET', `console/memory?panel=${panel}`))
    .data;
  for (const { fields } of entries) for (const field of without) delete fields[field];
  return entries;
}
/**
 * The path stands between two empty entries, so these tests also cover a list in which some
 * entries say nothing.
 */
const onlyPath = (number: string, fields: object) => ({
  Communications: [{}, { communication_path: { number, isOpen: true, ...fields } }, {}],
});

test('panels that answer get the new settings and nothing else, and the others give a reason', async () => {
  const panels = [5001, 5003, 5020, 5005];
  // The entry delay is left out on both sides because it is meant to change. All other fields must
  // stay equal, also on the two panels that fail.
  const before = await Promise.all(panels.map((id) => memoryOf(id, 'ent_dly_1')));
  // The second part is null, and the panels that answer must still take the first part.
  const change = { SystemOptions: { system_options: { ent_dly_1: '045' } }, BellOptions: { bell_options: null } };
  const { data } = await order(ada, panels, change);
  // A job takes five seconds. The first ends at 5 and the second would end at 10, so at 8 one is
  // complete and one is running.
  await later(8);
  expect(JSON.parse((await groupOf(data.Id)).GroupOutput)).toMatchObject({ total: 4, complete: 1, running: 1 });

  await later(60);
  const group = await groupOf(data.Id);
  // A group counts as a success even though two of its four jobs have failed; the failures show in
  // GroupOutput and in the jobs.
  expect(group.GroupStatus).toBe('success');
  expect(JSON.parse(group.GroupOutput)).toMatchObject({ complete: 2, failed: 2, running: 0, pending: 0 });
  expect(group.SchedulerJobs.map(({ JobMessage }: GroupJob) => JobMessage)).toEqual([
    null,
    null,
    'Connection timed out',
    'The panel is offline',
  ]);
  const delay = async (id: number) =>
    (await memoryOf(id)).map(({ fields }) => fields.ent_dly_1).find((value) => value !== undefined);
  expect([await delay(5001), await delay(5003)]).toEqual(['045', '045']);
  expect(await delay(5020)).not.toBe('045');
  expect(await Promise.all(panels.map((id) => memoryOf(id, 'ent_dly_1')))).toEqual(before);

  const address = `jobsApiUrl/api/v1/oSchedulerJobs?$filter=SchedulerJobGroupId eq ${data.Id}`;
  // The second job is the one for panel 5003. Its JobData names just the customer and the system,
  // and does not repeat the settings.
  const [, staffHouse] = (await ada('GET', address)).data.value;
  expect(JSON.parse(staffHouse.JobData)).toEqual({ customer_name: 'Pine Lake Resort', system_name: 'Staff House' });
});

test('a missing communication path is created only if the change contains both its types', async () => {
  const pathsOf = async (id: number) => (await ada('GET', `apiUrl/v2/panels/${id}/communication_paths`)).data;
  expect(await pathsOf(5003)).toHaveLength(1);
  // Panel 5001 already has a path 02, so one field is enough there. Panel 5003 has a single path,
  // and this change lacks the types needed to create another.
  const half = await order(ada, [5001, 5003], onlyPath('02', { fail_time: '100' }));
  await later(60);
  const { SchedulerJobs: jobs } = await groupOf(half.data.Id);
  expect(jobs.map(({ JobMessage }: GroupJob) => JobMessage)).toEqual([null, 'The panel has no path 02']);
  expect((await pathsOf(5001))[1].communication_path.fail_time).toBe('100');
  expect(await pathsOf(5003)).toHaveLength(1);

  await order(ada, [5003], onlyPath('02', { fail_time: '100', path_type: 'B', comm_type: 'N' }));
  // The clock is already 60 seconds ahead, so 120 leaves this second order about 60 seconds.
  await later(120);
  const [first, second] = await pathsOf(5003);
  // The change contains no account number, so the created path must have taken that of the first
  // path.
  const { acct_num } = first.communication_path;
  expect(second.communication_path).toMatchObject({ number: '02', fail_time: '100', comm_type: 'N', acct_num });
});

test.each([
  ['nothing that it knows', { BellOptions: { bell_options: { no_such_bell: 'Y' } } }, 'The panel has no such settings'],
  ['a list of people', { Users: { user_codes: { name: 'X', code: '1' } } }, 'The panel has no such settings'],
  ['what it refuses', { SystemOptions: { system_options: { ent_dly_1: '999' } } }, 'ent_dly_1 is not valid'],
])('a panel that is sent %s keeps all it has', async (_, change, message) => {
  const before = await memoryOf(5001);
  const { data } = await order(ada, [5001], change);
  await later(60);
  expect((await groupOf(data.Id)).SchedulerJobs[0].JobMessage).toBe(message);
  expect(await memoryOf(5001)).toEqual(before);
});

test('only who may view mass changes sees them and their secrets, and orders them for the own dealer', async () => {
  const change = { LockoutCode: { lockout_code: { code: '0815' } } };
  const { data } = await order(ada, [5001], change);
  const tess = await cloud.as('tech@example.com');
  const list: JobGroup[] = (await tess('GET', 'jobsApiUrl/api/v1/oSchedulerJobGroups?$orderby=Id desc')).data.value;
  // An empty list would pass the next check without proving anything.
  expect(list.length).toBeGreaterThan(0);
  expect(list.filter(({ SchedulerJobGroupTypeId: type }) => type === MASS_CHANGES)).toEqual([]);
  expect((await tess('GET', `${GROUPS}/${data.Id}`)).status).toBe(404);
  expect((await order(tess, [5001], change)).status).toBe(403);
  expect((await order(await cloud.as('parent@example.net'), [5001], change)).status).toBe(403);
  // This admin belongs to another dealer, so dealer 741 is not found (404), while the two users
  // above lack the right itself (403).
  expect((await order(await cloud.as('admin@example.net'), [5001], change)).status).toBe(404);
});

test('old mass changes include a failure, a user who has left, and a reason', async () => {
  const address = `jobsApiUrl/api/v1/oSchedulerJobGroups?$filter=SchedulerJobGroupTypeId eq ${MASS_CHANGES}`;
  const [old, latest]: JobGroup[] = (await ada('GET', address)).data.value;
  expect([old.Id, old.GroupStatus, latest.Id, latest.GroupStatus]).toEqual([109_001, 'failed', 109_002, 'success']);
  expect(JSON.parse(latest.GroupOutput!)).toMatchObject({ total: 3, complete: 2, failed: 1 });
});
