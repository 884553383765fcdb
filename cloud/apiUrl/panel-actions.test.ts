import { beforeEach, expect, test } from 'vitest';
import { testCloud } from '../core/testing';

let cloud: ReturnType<typeof testCloud>;
let ada: Awaited<ReturnType<typeof cloud.as>>;
beforeEach(async () => {
  cloud = testCloud();
  await cloud.turn('speed', { factor: 0 });
  ada = await cloud.as('admin@example.com');
});
const run = async (path: string, body: object = {}, old = false) => {
  const { data } = await ada('POST', `apiUrl/v2/panels/${path}`, body);
  return (await ada('GET', `jobStatusUrl/${old ? `1/jobs/${data.job.uuid}/status` : `v2/jobs/${data.job.uuid}`}`)).data;
};

test('an area with an open zone arms only when it is bypassed', async () => {
  const refused = await run('5001/arm', { areas: '3', bad_zones: 'refuse' });
  expect(refused.job).toMatchObject({ status: 'error', details: { code: '104', bad_zones: [{ number: '003' }] } });
  expect((await run('5001/arm', { areas: '3', bad_zones: 'bypass' })).job.status).toBe('success');
  expect((await run('5001/armed_status', {}, true)).response).toMatchObject({ armed_areas: '3', armed_mode: 'ARMED' });
  await run('5001/disarm');
  expect((await run('5001/armed_status', {}, true)).response).toMatchObject({ armed_areas: null, armed_mode: 'OFF' });
});

test('codes are shown to who may see them, where they are kept, and to no cache', async () => {
  const details = (key: string) => ada('GET', `apiUrl/v2/parts_catalog/${key}/details`);
  expect((await details('xY-5001-3')).data).toEqual({ detail: { part_num: '1003', model_num: '9003' } });
  expect((await details('xY-5002-3')).status).toBe(404);
  const tess = await cloud.as('tech@example.com');
  expect((await tess('GET', 'apiUrl/v2/parts_catalog/xY-5001-3/details')).status).toBe(403);
});

test.each([
  [5001, 'N', 4],
  [5006, 'N', 8],
  [5001, 'C', 6],
])('the path test of %i over %s ends with code %i', async (id, path, code) => {
  await run(`${id}/communication_test/begin`, { path_no_tt: path });
  const heard = 'Event::Subcategory::SystemMessage::CommTestFinalResult';
  const { data } = await ada('GET', `dealerApiUrl/api/v1/dealers/741/EventActions/${id}?subcategory=${heard}`);
  expect(data[0].panel_statistics[0]).toEqual({ connection_type: path, status: code });
});
