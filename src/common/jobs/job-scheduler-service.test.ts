/*
 * Orders groups of jobs in the test cloud, moves its clock on and reads back what became of the
 * groups and the panels. All requests of the API pass through one function that also notes them,
 * so that some tests can count what was asked. The helpers build on each other: an update reads
 * the offers for its panels and hands them to the general order, which looks up the kinds by name
 * and fills the templates. Each test begins with a reset cloud, fresh services and a signed-in
 * admin.
 */
import { testCloud } from '../../../cloud/core/testing';
import { HttpFailure, transport } from '@/common/api/http';
import type { GroupJobBody, JobGroupBody } from '@/common/api/jobs';
import { ControlSystemsV2API } from '@/common/api/systems';
import { AvailableUpdates } from '@/common/api/updates';
import { PROPS } from '@/common/config/props';
import { resetServices } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { beforeEach, expect, test } from 'vitest';
import { JobSchedulerService } from './job-scheduler-service';

const { fetch, as, turn } = testCloud();
const asked: string[] = [];
let passed = 0;
// Notes the method, the last part of the path and the filter if there is one, such as "GET
// SchedulerJobGroupTypes", and then lets the test cloud answer.
transport.send = (request) => {
  const { pathname, searchParams } = new URL(request.url);
  asked.push([request.method, pathname.split('/').at(-1), searchParams.get('$filter')].filter(Boolean).join(' '));
  return fetch(request);
};

async function signIn(email = 'admin@example.com') {
  const { user } = await as(email);
  UserService.login(email, user.authentication_token);
}
// The order matters: the login is made after the cloud and the services are reset, and the notes
// are emptied last, so that they hold only what the test itself asks for.
beforeEach(async () => {
  await turn('reset');
  resetServices();
  await signIn();
  asked.length = 0;
  passed = 0;
});

/** Lets a number of seconds pass in the cloud. */
const wait = (seconds: number) => turn('clock', { now: String(Date.now() + (passed += seconds * 1000)) });

/** Orders one job for each panel, as the features do. */
async function order(
  groupType: string,
  jobType: string,
  panels: number[],
  job: Partial<GroupJobBody> | ((place: number) => Partial<GroupJobBody>),
  group = {},
) {
  // Orders carry the ids of the kinds, not their names.
  const [{ Id: SchedulerJobGroupTypeId }, { Id: SchedulerJobTypeId }] = await Promise.all([
    JobSchedulerService.getJobGroupTypeByName(groupType),
    JobSchedulerService.getJobTypeByName(jobType),
  ]);
  // The group names the first panel as its own. What the caller passes comes after the template
  // and so replaces its values.
  const body: JobGroupBody = {
    ...JobSchedulerService.getJobGroupTemplate(),
    SchedulerJobGroupTypeId,
    PanelId: panels[0],
    ...group,
    SchedulerJobs: panels.map((PanelId, place) => ({
      ...JobSchedulerService.getJobTemplate(),
      SchedulerJobTypeId,
      PanelId,
      ...(typeof job === 'function' ? job(place) : job),
    })),
  };
  return JobSchedulerService.createJobGroup(body);
}
async function update(...panels: number[]) {
  // Each panel needs at least one offer, as the first is what gets ordered. The offers stay in the
  // order of the panels, so a job finds its own by its place.
  const offers = await Promise.all(panels.map((id) => AvailableUpdates.query({ id })));
  return order('PANEL_UPDATE', 'PANEL_UPDATE', panels, (place) => ({
    SelectedItem: JSON.stringify(offers[place][0].panel_firmware),
  }));
}
const firmwareOf = async (control_system_id: number) =>
  (await ControlSystemsV2API.show({ control_system_id })).control_system.panels[0].software_version;

test('a group works through its jobs, tells how far it is, and has changed the panels at its end', async () => {
  const { Id, GroupStatus, SchedulerJobs } = await update(5013, 5017);
  expect([GroupStatus, SchedulerJobs.map(({ JobStatus }) => JobStatus)]).toEqual(['new', ['new', 'new']]);

  await wait(15);
  const running = await JobSchedulerService.getJobGroup(Id);
  expect(running.SchedulerJobs.map(({ JobStatus }) => JobStatus)).toEqual(['running', 'new']);
  // A precision of -1 allows a difference of less than 5, so anything between 45 and 55 percent
  // will do.
  expect(JSON.parse(running.SchedulerJobs[0].VlapiStatus!).details.completion_percentage).toBeCloseTo(50, -1);
  expect(await firmwareOf(5013)).toBe('212');

  // Waits add up: the cloud's clock is now 15 + 60 = 75 seconds ahead.
  await wait(60);
  const ended = await JobSchedulerService.getJobGroup(Id);
  expect(ended).toMatchObject({ GroupStatus: 'success', DealerId: 741, Email: 'admin@example.com' });
  // One failed job does not make the group fail. Its status is "success" while the output counts 1
  // complete and 1 failed of 2.
  expect(ended.SchedulerJobs).toMatchObject([
    { JobStatus: 'success' },
    { JobStatus: 'fail', JobOutput: 'Panel is busy at the keypad' },
  ]);
  expect(JSON.parse(ended.GroupOutput!)).toMatchObject({ total: 2, complete: 1, failed: 1 });
  expect([await firmwareOf(5013), await firmwareOf(5017)]).toEqual(['214', '702']);
});

test('an order whose answer was lost is found, and not taken for the next one like it', async () => {
  const code = { user_code: { number: '0042', name: 'ANN', code: '4711' } };
  const add = () => order('ZQ_USER', 'ADD_ZQ_USER', [5001], { RemoteJson: JSON.stringify(code) });
  // The cloud carries the order out but answers with 504, so the caller can't tell from the answer
  // whether the group exists.
  const lose = () => turn('calls', { path: 'SchedulerJobGroups', method: 'POST', status: 504, done: true });
  const first = await add();
  await lose();
  const second = await add();
  await lose();
  const third = await add();
  // Consecutive ids rule out both mistakes: taking the older, equal group for the lost one would
  // repeat an id, and ordering again would leave a gap.
  expect([second.Id, third.Id]).toEqual([first.Id + 1, first.Id + 2]);
});

test('an aborted group changes nothing any more', async () => {
  const { Id } = await update(5013, 5001);
  await wait(10);
  await JobSchedulerService.abortJobGroup(Id);
  // Longer than the 75 seconds in which the two jobs of the first test ended, so an update that
  // was still going on would show in the firmware.
  await wait(120);
  const { GroupStatus, SchedulerJobs } = await JobSchedulerService.getJobGroup(Id);
  expect([GroupStatus, SchedulerJobs.map(({ JobOutput }) => JobOutput)]).toEqual(['failed', ['Aborted', 'Aborted']]);
  expect([await firmwareOf(5013), await firmwareOf(5001)]).toEqual(['212', '212']);
});

test('groups and jobs are found by kind, panel and dealer, the newest first', async () => {
  const first = await update(5013);
  const second = await update(5001);
  const { Id: type } = await JobSchedulerService.getJobGroupTypeByName('panel_update');
  const { Id: jobType } = await JobSchedulerService.getJobTypeByName('panel_update');
  const ids = (rows: readonly { Id: number }[]) => rows.map(({ Id }) => Id);
  const newest = await JobSchedulerService.getJobGroupsByDealerId(type, '741');
  // Only the first two are compared, as the dealer may have older groups of this kind.
  expect(ids(newest.slice(0, 2))).toEqual([second.Id, first.Id]);
  expect(ids(await JobSchedulerService.getJobGroupsByPanel(type, 5013))).toEqual([first.Id]);
  expect(ids(await JobSchedulerService.getJobGroupReportData(second.Id))).toEqual([second.Id]);
  // The apostrophe would end the text in a filter too early if it were not escaped.
  expect(ids(await JobSchedulerService.getJobsListByPanel(['PANEL_UPDATE', "IT'S"], 5001))).toEqual(
    ids(second.SchedulerJobs),
  );
  expect(await JobSchedulerService.getJobListByDealerId(jobType, 741)).toHaveLength(newest.length);
  expect(await JobSchedulerService.getJobsListByJobGroupId(first.Id)).toHaveLength(1);

  // For the admin of another dealer the group does not exist: reading it gives 404, not 403.
  await signIn('admin@example.net');
  expect(await JobSchedulerService.getJobGroups()).toEqual([]);
  await expect(JobSchedulerService.getJobGroup(first.Id)).rejects.toMatchObject({ status: 404 });
  await expect(JobSchedulerService.abortJobGroup(first.Id)).rejects.toBeInstanceOf(HttpFailure);
});

test('of the newest groups only the first page is read where that is enough', async () => {
  const { Id } = await JobSchedulerService.getJobGroupTypeByName('PANEL_UPDATE');
  const pages = [1, 2, undefined].map((count) => JobSchedulerService.getJobGroupsByDealerId(Id, 741, count));
  const [first, second, all] = (await Promise.all(pages)).map(({ length }) => length);
  // With a count of 1 there are 50 groups, and with 2 as many as without a limit.
  expect([first, second]).toEqual([50, all]);
});

test('groups that run are found on all pages that hold one, and no page is read beyond', async () => {
  const { Id } = await JobSchedulerService.getJobGroupTypeByName('PANEL_UPDATE');
  const units = Array.from({ length: 60 }, (_, place) => 6001 + place);
  const offers = await Promise.all(units.map((id) => AvailableUpdates.query({ id })));
  // Panels without an offer are left out, as ordering an update for them would fail in the helper.
  const updated = units.filter((_, place) => offers[place].length);
  // One after the other, so that the newest group belongs to the last panel and the expected list
  // is simply the reverse.
  for (const id of updated) await update(id);
  asked.length = 0;
  const running = await JobSchedulerService.getRunningJobGroupsByDealerId(Id, 741);
  expect(running.map(({ PanelId }) => PanelId)).toEqual(updated.toReversed());
  // More than 50 running groups can't fit on one page of 50, so reading just the first would miss
  // some.
  expect([updated.length > 50, asked.length]).toEqual([true, 3]);
});

test('a kind is found by its own name first, and asked for once', async () => {
  // With the list filled in beforehand no request is needed, which the empty notes confirm. The
  // longer name stands first on purpose: a search for any name that contains "mass_prog" would
  // stop there.
  JobSchedulerService.jobTypes = ['MASS_PROG_X', 'MASS_PROG', 'OTHER'].map((JobType, Id) => ({
    Id,
    JobType,
    JobTypeDesc: '',
  }));
  const find = async (name: string) => (await JobSchedulerService.getJobTypeByName(name)).JobType;
  expect([await find('mass_prog'), await find('the'), asked]).toEqual(['MASS_PROG', 'OTHER', []]);
  await expect(find('UNKNOWN')).rejects.toThrow('UNKNOWN');

  // Two calls at the same time and a later one for another name must share a single request.
  await Promise.all([1, 2].map(() => JobSchedulerService.getJobGroupTypeByName('MASS_PROG')));
  await JobSchedulerService.getJobGroupTypeByName('BATCH_IMPORT');
  expect(asked).toEqual(['GET SchedulerJobGroupTypes']);
});

test('a call in the name of the sender does what the sender may do, and nothing else', async () => {
  const door = (more: Partial<GroupJobBody> = {}) =>
    order('NO_OVERWATCH', 'MONITORED_VLAPIV2', [5001], {
      RemoteServer: PROPS.apiUrl,
      RemoteUrl: '/v2/panels/5001/device_informations/2',
      RemoteAction: 'PUT',
      RemoteJson: JSON.stringify({ device_information: { number: 2, name: 'SIDE DOOR', door_rts: 'Y' } }),
      ...more,
    });
  // Each entry spoils one field of an order that is accepted otherwise, so the refusal is due to
  // that field. The last is no JSON, as its key has no quotes and its text has single ones.
  for (const wrong of [
    { RemoteServer: 'http://elsewhere.example' },
    { RemoteUrl: '/v2/panels/7501/device_informations/2' },
    { RemoteUrl: '/v2/customers/2001' },
    { RemoteAction: 'DELETE' },
    { RemoteJson: "{test: 'testing'}" },
  ])
    await expect(door(wrong)).rejects.toMatchObject({ status: 422 });

  const { Id } = await door();
  await wait(5);
  expect(await JobSchedulerService.getJobGroup(Id)).toMatchObject({ GroupStatus: 'success' });
  const { control_system } = await ControlSystemsV2API.show({ control_system_id: 5001 });
  expect(control_system.panels[0].device_informations).toContainEqual(expect.objectContaining({ name: 'SIDE DOOR' }));
});

test.each([
  ['kvr.tech@example.org', 5013, 403],
  ['admin@example.com', 7501, 404],
  ['una@home.example.com', 5013, 404],
])('%s orders no update of panel %i', async (email, panel, status) => {
  // Replaces the admin's login from the setup. The refusal may come from reading the offers or
  // from the order, as the helper does both.
  await signIn(email);
  await expect(update(panel)).rejects.toMatchObject({ status });
});
