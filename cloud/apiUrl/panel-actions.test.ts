/*
 * Checks what panel actions leave behind outside their own job: banners on the keypads, stored
 * user codes, and events of path and walk tests. Most tests start an action with `run`, then read
 * its effect from another service or from the test console. The world is new for each test, so
 * earlier banners and events can't mix in.
 */
import { beforeEach, expect, test } from 'vitest';
import { testCloud } from '../core/testing';

let cloud: ReturnType<typeof testCloud>;
let ada: Awaited<ReturnType<typeof cloud.as>>;
beforeEach(async () => {
  cloud = testCloud();
  await cloud.turn('speed', { factor: 0 });
  ada = await cloud.as('admin@example.com');
});
/**
 * Reads the job after the order, so a test goes on only once the job has been asked for its
 * result. It needs an accepted order, as it takes the uuid from the answer.
 */
const run = async (path: string, body: object = {}) => {
  const { data } = await ada('POST', `apiUrl/v2/panels/${path}`, body);
  return (await ada('GET', `jobStatusUrl/v2/jobs/${data.job.uuid}`)).data;
};

test('a banner stands on the keypads until it is cleared', async () => {
  const shown = async () => (await cloud.call('GET', 'console/keypads')).data;
  await run('5013/keypads/banner', { banner: 'banner_1' });
  expect(await shown()).toMatchObject([{ panel: 5013, keypad: 'all', text: 'banner_1' }]);
  await run('5013/keypads/banner/clear', { banner: 'banner_1', clear: 'clear' });
  expect(await shown()).toEqual([]);
});

test('only users with the right to see user codes get them, if the cloud stores them, and no cache does', async () => {
  const details = (key: string) => ada('GET', `apiUrl/v2/parts_catalog/${key}/details`);
  // The key ends in the panel and the user number, so this is user 3 of panel 5001.
  expect((await details('xY-5001-3')).data).toEqual({ detail: { part_num: '1003', model_num: '9003' } });
  // The same user number on 5002 gives 404, because no codes are stored for that panel.
  expect((await details('xY-5002-3')).status).toBe(404);
  const tess = await cloud.as('tech@example.com');
  expect((await tess('GET', 'apiUrl/v2/parts_catalog/xY-5001-3/details')).status).toBe(403);
});

// The code depends on both the system and the path: 5001 ends with 4 over N but with 6 over C, and
// 5006 ends with 8 over N.
test.each([
  [5001, 'N', 4],
  [5006, 'N', 8],
  [5001, 'C', 6],
])('the path test of %i over %s ends with code %i', async (id, path, code) => {
  await run(`${id}/communication_test/begin`, { path_no_tt: path });
  // The outcome is read from the system's events by their subcategory, not from the job.
  const heard = 'Event::Subcategory::SystemMessage::CommTestFinalResult';
  const { data } = await ada('GET', `dealerApiUrl/api/v1/dealers/741/EventActions/${id}?subcategory=${heard}`);
  expect(data[0].panel_statistics[0]).toEqual({ connection_type: path, status: code });
});

test('a zone that was opened and closed between two calls has reported to the walk test', async () => {
  const heard = async () => {
    const kind = 'Event::Subcategory::SystemMessage::WalkTestZoneTrip';
    const { data } = await ada('GET', `dealerApiUrl/api/v1/dealers/741/EventActions/5001?subcategory=${kind}`);
    // Takes the zone number from the first detail of each event and converts it, so leading zeros
    // don't matter.
    return data.map(({ event_details: [{ number }] }: { event_details: { number: string }[] }) => Number(number));
  };
  await run('5001/walk_test/begin', { tipe: 'S' });
  expect(await heard()).not.toContain(7);
  // Nothing is read between opening and closing. A walk test that only looked at the zone's
  // present state would miss it.
  for (const open of [true, false]) await cloud.turn('zone', { id: 5001, number: 7, open });
  expect(await heard()).toContain(7);
  // A new walk test starts from nothing, so zone 7 has to trip again before it is listed.
  await run('5001/walk_test/begin', { tipe: 'S' });
  expect(await heard()).not.toContain(7);
});

test('a panel whose firmware has no tests is not asked for one', async () => {
  // The order itself is refused and gives no job, which is why this doesn't use `run`.
  expect((await ada('POST', 'apiUrl/v2/panels/6018/walk_test/begin', { tipe: 'S' })).status).toBe(422);
});
