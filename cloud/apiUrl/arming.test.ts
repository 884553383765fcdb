/*
 * Drives the arming routes over HTTP and checks which areas and which mode are then told. Each
 * test gets a fresh cloud and a signed-in administrator, so nothing armed in one test is seen by
 * the next. An order gives back a job, whose result is read from the job status routes by its
 * uuid.
 */
import { beforeEach, expect, test } from 'vitest';
import { testCloud } from '../core/testing';

let cloud: ReturnType<typeof testCloud>;
let ada: Awaited<ReturnType<typeof cloud.as>>;
beforeEach(async () => {
  cloud = testCloud();
  // With a factor of 0 the tests can read a job's result straight after the order, without a wait.
  await cloud.turn('speed', { factor: 0 });
  ada = await cloud.as('admin@example.com');
});

const order = (path: string, body: object = {}) => ada('POST', `apiUrl/v2/panels/${path}`, body);
async function run(path: string, body?: object) {
  const { uuid } = (await order(path, body)).data.job;
  return (await ada('GET', `jobStatusUrl/v2/jobs/${uuid}`)).data.job;
}
/**
 * Returns the HTTP code itself when the request is refused, so a test can expect either 404 or a
 * status object.
 */
async function status(panel: number, cached = false) {
  const { status: code, data } = await order(`${panel}/armed_status`, { cached });
  return code === 200 ? (await ada('GET', `jobStatusUrl/1/jobs/${data.job.uuid}/status`)).data.response : code;
}

test('an area with an open zone arms only when that is accepted', async () => {
  const refused = await run('5001/arm', { areas: '3', bad_zones: 'refuse' });
  expect(refused).toMatchObject({ status: 'error', details: { code: '104', bad_zones: [{ number: '003' }] } });
  expect((await run('5001/arm', { areas: '3,1', bad_zones: 'bypass' })).status).toBe('success');
  expect(await status(5001)).toMatchObject({ armed_areas: '1,3', armed_mode: 'ARMED' });
  await run('5001/disarm', { areas: '1' });
  expect(await status(5001)).toMatchObject({ armed_areas: '3' });
});

test.each([
  [5013, '1', 'PERIMETER'],
  [5013, '1,2', 'ALL'],
  [5006, '1,2', 'SLEEP'],
  [5006, '1,2,3', 'AWAY'],
  [5009, '1', 'HOME'],
  [5022, '1,2', 'ARMED'],
])('panel %i with the areas %s armed says %s', async (panel, areas, armed_mode) => {
  await run(`${panel}/arm`, { areas });
  expect(await status(panel, true)).toMatchObject({ armed_areas: areas, armed_mode });
});

test('after a whole system was disarmed, the cloud’s own answer still says armed for a moment', async () => {
  // There is no cached answer until the panel has reported once, which the next, uncached call
  // makes it do.
  expect(await status(5008, true)).toBe(404);
  expect(await status(5008)).toMatchObject({ armed_mode: 'OFF', area_statuses: [{ name: 'PERIMETER' }, {}, {}] });
  await run('5008/arm', { areas: '1' });

  await cloud.turn('speed', { factor: 1 });
  const begin = Date.now();
  const pass = (seconds: number) => cloud.turn('clock', { now: String(begin + seconds * 1000) });
  await order('5008/disarm');
  // The areas are cleared by the job, but the cloud hears of it only `STATUS_DELAY`, 3 seconds,
  // later. So 4 seconds after the order it still says HOME, and after 6 it says OFF.
  await pass(4);
  expect(await status(5008, true)).toMatchObject({ armed_mode: 'HOME' });
  await pass(6);
  expect(await status(5008, true)).toMatchObject({ armed_areas: null, armed_mode: 'OFF' });
});
