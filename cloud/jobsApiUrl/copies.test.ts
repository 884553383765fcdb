/*
 * Orders changes of users and schedules for several panels at once in a simulated cloud, and
 * compares what arrives on the panels. `copy` orders one group with a job per panel, `ends` moves
 * the clock on and returns one outcome per job, and `itemsOf` reads the items back through the
 * other API. The cloud and the login of `ada` are rebuilt before each test, so nothing carries
 * over. A job takes effect some seconds after its order, so a test must let time pass before it
 * reads what changed.
 */
import { beforeEach, expect, test } from 'vitest';
import type { GroupJob, JobGroupType, JobType } from '@/common/api/jobs';
import { testCloud } from '../core/testing';

let cloud: ReturnType<typeof testCloud>;
let ada: Awaited<ReturnType<typeof cloud.as>>;
/**
 * Milliseconds that the cloud's clock has been set in front of the real one.
 */
let ahead: number;
beforeEach(async () => {
  ahead = 0;
  cloud = testCloud();
  ada = await cloud.as('admin@example.com');
});

type Sender = typeof ada;

/** Orders one change for several panels. */
async function copy(who: Sender, jobType: string, panels: readonly number[], job: object) {
  const groups: JobGroupType[] = (await who('GET', 'jobsApiUrl/api/v1/SchedulerJobGroupTypes')).data;
  const types: JobType[] = (await who('GET', 'jobsApiUrl/api/v1/SchedulerJobTypes')).data;
  // Group types have no version and no separate names for the three schedules of smaller panels:
  // `ADD_OUT_SCHEDULE_V2` belongs to `ADD_ZN_SCHEDULE`, while `ADD_ZQ_USER_V2` just loses its
  // ending.
  const group = jobType.replace(/_V2$/, '').replace(/ARM|OUT|FAV/, 'ZN');
  const SchedulerJobTypeId = types.find(({ JobType: name }) => name === jobType)!.Id;
  return who('POST', 'jobsApiUrl/api/v1/SchedulerJobGroups', {
    SchedulerJobGroupTypeId: groups.find(({ GroupType }) => GroupType === group)!.Id,
    PanelId: panels[0],
    SchedulerJobs: panels.map((PanelId) => ({ SchedulerJobTypeId, PanelId, ...job })),
  });
}
/**
 * The record travels as text inside the job, under the name of a single item such as `user_code`.
 */
const sent = (key: string, record: object) => ({ RemoteJson: JSON.stringify({ [key]: record }) });

/**
 * The distance adds up: the first call sets the clock 60 seconds ahead, the second 120. With a
 * fixed distance, a second call would hardly move it.
 */
const aMinuteLater = () => cloud.turn('clock', { now: String(Date.now() + (ahead += 60_000)) });

/** How each job ended, after enough time for all of them. */
async function ends({ data }: Awaited<ReturnType<typeof copy>>) {
  await aMinuteLater();
  const group = await ada('GET', `jobsApiUrl/api/v1/SchedulerJobGroups/${data.Id}`);
  // A failed job has a message, which says more than its status. A job without one gives the
  // status, such as `success`.
  return group.data.SchedulerJobs.map(({ JobStatus, JobMessage }: GroupJob) => JobMessage ?? JobStatus);
}
/**
 * Entries come wrapped, as in `{ user_code: {…} }`, and `Object.values` unwraps them whatever the
 * concept is called.
 */
const itemsOf = async (panel: number, concept: string) =>
  (await ada('GET', `apiUrl/v2/panels/${panel}/${concept}?page_size=1000`)).data.map(Object.values).flat();

test('a new user gets the next free number of each panel, and no job contains the code', async () => {
  const user = { name: 'NEW TENANT', code: '77001', user_pin: '4711', profile1: '001' };
  const ordered = await copy(ada, 'ADD_ZQ_USER_V2', [5001, 5003, 5005], sent('user_code', user));
  const active = (await ada('GET', 'jobsApiUrl/api/v1/oSchedulerJobs?$filter=PanelId eq 5001')).data.value;
  expect(active.at(-1)).toMatchObject({ JobDesc: 'Add User Code', JobStatus: 'acquired' });
  // `code` and `user_pin` are gone, the harmless fields stay. The job itself must still know the
  // code, or the additions below would fail.
  expect(JSON.parse(active.at(-1).RemoteJson)).toEqual({ user_code: { name: 'NEW TENANT', profile1: '001' } });
  expect(JSON.stringify([ordered.data, active])).not.toMatch(/77001|4711/);

  expect(await ends(ordered)).toEqual(['success', 'success', 'The panel is offline']);
  const number = async (panel: number) =>
    (await itemsOf(panel, 'user_codes')).find(({ name }: { name: string }) => name === user.name)?.number;
  // On the first panel, number 25 was taken at the keypad.
  expect([await number(5001), await number(5003), await number(5005)]).toEqual(['0026', '0005', undefined]);
  // Panel 5001 has had the code 77001 since the first order, so another name doesn't help there,
  // while 5002 takes it.
  const again = await copy(ada, 'ADD_ZQ_USER_V2', [5002, 5001], sent('user_code', { ...user, name: 'SAME CODE' }));
  expect(await ends(again)).toEqual(['success', 'code is in use']);
});

test('a change or deletion applies to the user with that number, whoever it is on each panel', async () => {
  const change = sent('user_code', { name: 'RENAMED', code: '' });
  // Panel 5003 has no user 7. The job must fail there instead of creating one.
  const renamed = await copy(ada, 'UPDATE_ZQ_USER_V2', [5001, 5003], { ...change, SelectedItem: 7 });
  expect(await ends(renamed)).toEqual(['success', 'There is no number 7 on this panel']);
  // Position 6 holds number 7 because the numbers from 1 to 7 have no gap on this panel.
  expect((await itemsOf(5001, 'user_codes'))[6]).toMatchObject({ number: '0007', name: 'RENAMED' });
  const codes = await ada('GET', 'apiUrl/v2/parts_catalog/ab-5001-7/details');
  expect(codes.data.detail).toEqual({ part_num: '1007', model_num: '9007' });

  // The number may also come as text. Deleting user 2 leaves a gap, as the users behind it keep
  // their numbers.
  await ends(await copy(ada, 'DELETE_ZQ_USER_V2', [5001, 5003], { SelectedItem: '2' }));
  const numbers = async (panel: number) =>
    (await itemsOf(panel, 'user_codes')).slice(0, 2).map(({ number }: { number: string }) => number);
  expect([await numbers(5001), await numbers(5003)]).toEqual([
    ['0001', '0003'],
    ['0001', '0003'],
  ]);
});

test.each([
  ['ADD_ZQ_SCHEDULE_V2', 5003, 'time_schedules', { name: 'LATE SHIFT', mon_open: '2000-01-03T22:00:00Z' }],
  ['UPDATE_ARM_SCHEDULE_V2', 5006, 'schedules', { mon_open: '2000-01-03T06:15:00Z' }],
  ['ADD_OUT_SCHEDULE_V2', 5006, 'output_schedules', { number: '3', mon_on: '2000-01-01T06:15:00Z' }],
  ['ADD_FAV_SCHEDULE_V2', 5006, 'favorite_schedules', { number: '3', mon_a_time: '2000-01-01T06:15:00Z' }],
])('%s writes to panel %i', async (type, panel, concept, record) => {
  // Cutting the last letter turns `time_schedules` into `time_schedule`, the key that the job
  // expects. Only a change names an existing item.
  const job = { ...sent(concept.slice(0, -1), record), ...(type.startsWith('UPDATE') && { SelectedItem: 1 }) };
  expect(await ends(await copy(ada, type, [panel], job))).toEqual(['success']);
  // Has the cloud read the schedules from the panel again, which takes time as well, so the clock
  // moves a second time.
  await ada('POST', `apiUrl/v2/panels/${panel}/${concept}/refresh`);
  await aMinuteLater();
  expect(await itemsOf(panel, concept)).toContainEqual(expect.objectContaining(record));
});

test('a new user can have the code of somebody whose deletion was ordered before', async () => {
  const user = (name: string) => sent('user_code', { name, code: '77001', profile1: '001' });
  await ends(await copy(ada, 'ADD_ZQ_USER_V2', [5003], user('ANN LEE')));
  const { number } = (await itemsOf(5003, 'user_codes')).find(({ name }: { name: string }) => name === 'ANN LEE');
  // Nobody waits for this deletion, and 5003 is the last of its three panels. The addition ordered
  // next must still run after it, or it would end with `code is in use`.
  await copy(ada, 'DELETE_ZQ_USER_V2', [5001, 5004, 5003], { SelectedItem: number });
  expect(await ends(await copy(ada, 'ADD_ZQ_USER_V2', [5003], user('NINA')))).toEqual(['success']);
});

test('a panel with old firmware refuses a schedule that follows the sun', async () => {
  const sunrise = { mon_open_use_twilight_scheduling: true, mon_open_twilight_period: 'sunrise' };
  const job = sent('time_schedule', { name: 'DAYLIGHT', ...sunrise });
  // Each panel judges the same record for itself when its job runs, so one refusal doesn't stop
  // the other panel.
  expect(await ends(await copy(ada, 'ADD_ZQ_SCHEDULE_V2', [5001, 5004], job))).toEqual([
    'success',
    'mon_open_use_twilight_scheduling needs a newer firmware',
  ]);
});

test('copying to a panel needs the right to edit it there, and a parent dealer can not do it', async () => {
  const user = sent('user_code', { name: 'MINE', code: '77001' });
  const status = async (email: string, panel: number) =>
    (await copy(await cloud.as(email), 'ADD_ZQ_USER_V2', [panel], user)).status;
  expect(await status('books@example.com', 5001)).toBe(403);
  expect(await status('admin@example.net', 5001)).toBe(404);
  expect(await status('parent@example.net', 5001)).toBe(403);
  // An update without `SelectedItem` is refused when it is ordered, before there is any job:
  // `Number(undefined)` is NaN, which is no number of a user.
  expect((await copy(ada, 'UPDATE_ZQ_USER_V2', [5001], user)).status).toBe(422);
});
