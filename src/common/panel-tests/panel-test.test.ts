import { COMM_TEST_TYPES, PANEL_TEST_TYPES, type PanelTestType, WALK_TEST_TYPE } from '@/common/config/panel-tests';
import { programmingCloud } from '@/common/programming/testing';
import { wire } from '@/common/api/http';
import { alerts } from '@/common/ui/alerts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { PanelTest } from './panel-test';
import { PanelTestService } from './panel-test-service';

let cloud: Awaited<ReturnType<typeof programmingCloud>>;
let bodies: string[];
beforeEach(async () => {
  cloud = await programmingCloud();
  bodies = [];
  const { send } = wire;
  wire.send = async (request) => {
    if (request.method === 'POST')
      bodies.push(`${request.url.split('/v2/panels/')[1]?.split('?')[0]} ${await request.clone().text()}`);
    return send(request);
  };
});
afterEach(() => PanelTestService.signedOut());

function testOf(panelId: number, kind: PanelTestType): PanelTest {
  const found = PanelTestService.getPanelTest(741, panelId, kind);
  found.updateTimerInterval = 5;
  return found;
}
const ended = (one: PanelTest) => expect.poll(() => one.status).toBe('STOPPED');

test('both paths are tested one after the other, and the test ends itself', async () => {
  const one = testOf(5001, PANEL_TEST_TYPES.COMM_TEST);
  for (const path of one.commPaths) path.testing = true;
  await one.startCommTest(COMM_TEST_TYPES.All, true);
  await ended(one);
  expect(bodies).toEqual([
    '5001/communication_test/begin {"path_no_tt":"N"}',
    '5001/communication_test/begin {"path_no_tt":"C"}',
    '5001/communication_test/end {}',
  ]);
  expect([one.testPassed, ...one.commPaths.map(({ status }) => status)]).toEqual([true, 4, 6]);
});

test('a path that fails ends the test, too', async () => {
  const one = testOf(5006, PANEL_TEST_TYPES.COMM_TEST);
  one.commPaths[0].testing = true;
  await one.startCommTest(COMM_TEST_TYPES.Network, true);
  await ended(one);
  expect([one.testPassed, one.commPaths[0].status]).toEqual([false, 8]);
});

test('a walk test of wireless zones ends when the last has reported', async () => {
  const one = testOf(5013, PANEL_TEST_TYPES.WIRELESS_TEST);
  const zones = (await cloud.me('GET', 'apiUrl/v2/panels/5013/zone_informations')).data as {
    zone_information: object;
  }[];
  one.zones = zones
    .map(({ zone_information }) => zone_information as { wireless: string })
    .filter(({ wireless }) => wireless === 'Y');
  expect(one.zones.length).toBeGreaterThan(0);
  await one.startWalkTest(WALK_TEST_TYPE.WIRELESS, true);
  await ended(one);
  expect(one.testPassed).toBe(true);
  expect(bodies.at(-1)).toBe('5013/walk_test/end {}');
});

test('a panel that wants to be left alone is left after its test', async () => {
  await cloud.loadPanel(5007, ['system_options']);
  const one = testOf(5007, PANEL_TEST_TYPES.SENSOR_TEST);
  await one.startWalkTest(WALK_TEST_TYPE.STANDARD);
  await one.endTest('S', 'S');
  expect(bodies.at(-1)).toContain('5007/disconnect');
  expect([one.status, one.statusCode, one.statusMessage]).toEqual(['STOPPED', '602', '']);
});

test('a begin that was given up changes nothing more', async () => {
  const one = testOf(5001, PANEL_TEST_TYPES.SENSOR_TEST);
  const begun = one.startWalkTest(WALK_TEST_TYPE.STANDARD, true);
  one.status = 'CANCELLED';
  await expect(begun).rejects.toBe('USER_CANCELLED');
  await one.endTest('S', 'S');
  expect([one.status, one.updateTimer]).toEqual(['CANCELLED', undefined]);
  expect(bodies.at(-1)).toBe('5001/walk_test/end {"path_no_tt":"S","tipe":"S"}');
});

test('after ten answers in a row that failed nobody asks any more', async () => {
  const one = testOf(5001, PANEL_TEST_TYPES.SENSOR_TEST);
  await one.startWalkTest(WALK_TEST_TYPE.STANDARD);
  await cloud.turn('calls', { path: 'EventActions', status: 500, times: 9 });
  for (let poll = 0; poll < 10; poll++) await one.getStatus();
  expect([one.refreshFailCount, alerts.length]).toEqual([0, 0]);
  await cloud.turn('calls', { path: 'EventActions', status: 500, times: 10 });
  one.startUpdateTimer();
  await expect.poll(() => one.updateTimer).toBeUndefined();
  expect([one.status, alerts.length]).toEqual(['RUNNING', 1]);
});

test('a test is found again by its panel and kind', () => {
  const one = testOf(5001, PANEL_TEST_TYPES.SENSOR_TEST);
  expect(PanelTestService.getPanelTest(741, '5001', PANEL_TEST_TYPES.SENSOR_TEST)).toBe(one);
  expect(PanelTestService.getPanelTest(741, '500', PANEL_TEST_TYPES.SENSOR_TEST)).not.toBe(one);
});
