/*
 * Runs panel tests from begin to end against a simulated cloud and checks both the state of the
 * PanelTest and the orders that reached the panel. A wrapper around transport.send notes every
 * POST in bodies and can hold back answers, which lets a test cancel, restart or sign out while a
 * request is still open. Test objects come from PanelTestService, which keeps them between calls,
 * so they are forgotten after each test. Most tests begin a run, let the timer or a direct
 * getStatus() read the reports, and then compare status, verdict and the last order.
 */
import { wait } from '@/common/lib/wait';
import { COMM_TEST_TYPES, PANEL_TEST_TYPES, type PanelTestType, WALK_TEST_TYPE } from '@/common/config/panel-tests';
import { programmingCloud } from '@/common/programming/testing';
import { transport } from '@/common/api/http';
import { appProperties } from '@/common/config/app-properties';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { mount } from '@vue/test-utils';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { nextTick } from 'vue';
import LostNote from './lost-note.vue';
import type { CommPath, PanelTest } from './panel-test';
import { PanelTestService } from './panel-test-service';

let cloud: Awaited<ReturnType<typeof programmingCloud>>;
let bodies: string[];
/** What is sent there waits for this. */
let held: { path: string; until: Promise<void> } | undefined;
// The original send is picked up after the cloud has been set up, so the wrapper passes requests
// to whatever is in place by then.
beforeEach(async () => {
  cloud = await programmingCloud();
  bodies = [];
  held = undefined;
  const { send } = transport;
  transport.send = async (request) => {
    // The text is read from a clone, because a body can be read only once and send still needs it.
    // Noting it before sending keeps bodies in the order of sending, even when answers are held.
    // An order to end on panel 5001 becomes "5001/walk_test/end {}".
    if (request.method === 'POST')
      bodies.push(`${request.url.split('/v2/panels/')[1]?.split('?')[0]} ${await request.clone().text()}`);
    const answer = await send(request);
    // Checked after sending: the cloud has already dealt with the request and only its answer is
    // late. A released hold stays set, but its promise is settled, so later answers pass.
    if (held && request.url.includes(held.path)) await held.until;
    return answer;
  };
});
afterEach(() => PanelTestService.forgetUser());

/**
 * The short interval must be set before the test starts, as startUpdateTimer() hands it to
 * setInterval once. With the usual 3000 ms the polling tests would take far longer.
 */
function testOf(panelId: number, kind: PanelTestType): PanelTest {
  const found = PanelTestService.getPanelTest(741, panelId, kind);
  found.updateTimerInterval = 5;
  return found;
}
/**
 * The promise runs its callback at once, so release is already the real resolver when it is
 * returned. There is one hold at a time: a second call replaces the first.
 */
function hold(path: string): () => void {
  let release = () => {};
  const until = new Promise<void>((passed) => (release = passed));
  held = { path, until };
  return release;
}
/**
 * Fills the devices directly, without takeDevices(), so requests and replies are not preset.
 * Devices that are not chosen get testing false, and the diagnostics neither wait for them nor
 * judge them.
 */
async function devicesOf(one: PanelTest, ...chosen: string[]): Promise<void> {
  const { data } = await cloud.me('GET', `apiUrl/v2/panels/${one.panelId}/zwave_setups`);
  one.devices = (data as { zwave_setup: { number: string } }[]).map(({ zwave_setup }) => ({
    ...zwave_setup,
    isNew: true,
    testing: chosen.includes(zwave_setup.number),
  }));
}
/**
 * Polls because goOn() calls endTest() without awaiting it, so nothing is returned that a test
 * could wait for.
 */
const ended = (one: PanelTest) => expect.poll(() => one.status).toBe('STOPPED');

test('both paths are tested one after the other, and the test ends itself', async () => {
  const one = testOf(5001, PANEL_TEST_TYPES.COMM_TEST);
  // Paths start unmarked, and the verdict looks at marked ones only. With none marked it would
  // stay undefined.
  for (const tested of one.commPaths) tested.testing = true;
  await one.startCommTest(COMM_TEST_TYPES.All, true);
  await ended(one);
  expect(bodies).toEqual([
    '5001/communication_test/begin {"path_no_tt":"N"}',
    '5001/communication_test/begin {"path_no_tt":"C"}',
    '5001/communication_test/end {}',
  ]);
  // 4 and 6 are the codes in GOOD for N and C. The cellular begin is sent once the network path
  // has reached 4, and the end only after both parts are through.
  expect([one.testPassed, ...one.commPaths.map(({ status }) => status)]).toEqual([true, 4, 6]);
});

test('a path that fails ends the test, too', async () => {
  const one = testOf(5006, PANEL_TEST_TYPES.COMM_TEST);
  one.commPaths[0].testing = true;
  await one.startCommTest(COMM_TEST_TYPES.Network, true);
  await ended(one);
  // 8 is above the good code 4, so the path counts as ended and as failed at the same time.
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
  // An empty list would pass without any report, as no zone would be left that has not checked in.
  expect(one.zones.length).toBeGreaterThan(0);
  await one.startWalkTest(WALK_TEST_TYPE.WIRELESS, true);
  await ended(one);
  expect(one.testPassed).toBe(true);
  expect(bodies.at(-1)).toBe('5013/walk_test/end {}');
});

const path = (connectionType: CommPath, status: number, testing = true) => ({ connectionType, status, testing });
/**
 * By default a device has answered every request. Giving requests separately makes it miss some,
 * such as 6 replies to 7 requests.
 */
const device = (status: string, replies = 0, testing = true, requests = replies) => ({
  status,
  replies,
  requests,
  testing,
});
// Undefined means neither passed nor failed. C at 3 is still below 6, so the verdict is open,
// while C at 8 is above it and fails. A device with 6 of 6 replies has missed nothing but lacks
// the full 10, so it stays open; 6 of 7 fails if the device is marked and is ignored if not.
test.each([
  ['communication_test', { commPaths: [path('N', 4), path('C', 3)] }, undefined],
  ['communication_test', { commPaths: [path('N', 4, false), path('C', 3)] }, undefined],
  ['communication_test', { commPaths: [path('N', 4), path('C', 0, false)] }, true],
  ['communication_test', { commPaths: [path('N', 2), path('C', 8)] }, false],
  ['zwave_test', { devices: [device('', 10), device('')] }, undefined],
  ['zwave_test', { devices: [device('', 10), device('', 0, false)] }, true],
  ['zwave_test', { devices: [device('', 10), device('', 6)] }, undefined],
  ['zwave_test', { devices: [device('', 10), device('', 6, false, 7)] }, true], // of an earlier test
  ['zwave_test', { devices: [device('', 10), device('', 6, true, 7)] }, false],
  ['zwave_optimize', { devices: [device('S'), device('')] }, undefined],
  ['zwave_optimize', { devices: [device('S'), device('S')] }, true],
] as const)('a %s that was ended early at %j has passed: %s', async (kind, found, verdict) => {
  // The test was never started, so its turn is 0 and endTest() skips the last reading of reports.
  // The verdict therefore rests on the assigned items alone.
  const one = Object.assign(testOf(5001, kind), found);
  await one.endTest();
  expect(one.testPassed).toBe(verdict);
});

test('a panel that wants to be left alone is left after its test', async () => {
  await cloud.loadPanel(5007, ['system_options']);
  const one = testOf(5007, PANEL_TEST_TYPES.SENSOR_TEST);
  await one.startWalkTest(WALK_TEST_TYPE.STANDARD);
  await one.endTest('S', 'S');
  await expect.poll(() => bodies.at(-1)).toContain('5007/disconnect');
  // The message is empty while the code is kept: takeDetails() blanks the text about remaining
  // connected, and a missing text becomes empty too.
  expect([one.status, one.statusCode, one.statusMessage]).toEqual(['STOPPED', '602', '']);
});

test('a begin that was given up changes nothing more', async () => {
  const one = testOf(5001, PANEL_TEST_TYPES.SENSOR_TEST);
  const begun = one.startWalkTest(WALK_TEST_TYPE.STANDARD, true);
  // Must come after the call, since startTest() sets the status to NEW before it first waits and
  // would overwrite an earlier cancellation.
  one.status = 'CANCELLED';
  await expect(begun).rejects.toBe('USER_CANCELLED');
  await one.endTest('S', 'S');
  expect([one.status, one.updateTimer]).toEqual(['CANCELLED', undefined]);
  expect(bodies.at(-1)).toBe('5001/walk_test/end {"path_no_tt":"S","tipe":"S"}');
});

test('a test that was cancelled stays so, and the panel is told again if it began late', async () => {
  const one = testOf(5001, PANEL_TEST_TYPES.SENSOR_TEST);
  const release = hold('walk_test/begin');
  const begun = one.startWalkTest(WALK_TEST_TYPE.STANDARD, true);
  one.cancelTest('S', 'S');
  // Two bodies mean that the begin and the order to end are both out while the begin is still
  // unanswered.
  await expect.poll(() => bodies.length).toBe(2);
  release();
  await expect(begun).rejects.toBe('USER_CANCELLED');
  expect([one.status, one.updateTimer]).toEqual(['CANCELLED', undefined]);
  // The empty body shows that this is the second order, sent by startTest() when the late answer
  // arrived. The one from cancelTest() carried the arguments.
  expect(bodies.at(-1)).toBe('5001/walk_test/end {}');
});

test('a panel that may have begun a test without an answer is told to end it', async () => {
  const one = testOf(5013, PANEL_TEST_TYPES.WIRELESS_TEST);
  await cloud.turn('calls', { path: 'walk_test/begin', status: 0, done: true });
  await expect(one.startWalkTest(WALK_TEST_TYPE.WIRELESS)).rejects.toMatchObject({ status: -1 });
  await expect.poll(() => bodies.at(-1)).toBe('5013/walk_test/end {}');
  // The begin was rejected before takePanel() could mark the test as running.
  expect(one.status).toBe('NEW');
});

test('a panel runs one test: the next ends what ran before, and only what runs asks', async () => {
  const walk = testOf(5001, PANEL_TEST_TYPES.SENSOR_TEST);
  // Has no effect before the test runs, as a timer is only set while the status is RUNNING.
  walk.startUpdateTimer();
  expect(walk.updateTimer).toBeUndefined();
  await walk.startWalkTest(WALK_TEST_TYPE.STANDARD, true);
  expect(PanelTestService.runningTest('5001')).toBe(walk);
  const comm = testOf(5001, PANEL_TEST_TYPES.COMM_TEST);
  // Once this begin is answered, takePanel() stops the walk test locally; no separate order to end
  // it is sent.
  await comm.startCommTest(COMM_TEST_TYPES.Network);
  expect([walk.status, walk.updateTimer]).toEqual(['STOPPED', undefined]);
  expect(PanelTestService.runningTest(5001)).toBe(comm);
});

test('zones keep what their sensor has reported, and those that are gone or wired by now are not waited for', () => {
  const one = testOf(5001, PANEL_TEST_TYPES.WIRELESS_TEST);
  const zone = (number: string, name: string, serial_no = '', wireless = 'Y') => ({
    number,
    name,
    serial_no,
    wireless,
  });
  one.takeZones([zone('001', 'DOOR'), zone('002', 'HALL'), zone('003', 'ROOM'), zone('005', 'LOFT', '01234567')]);
  one.parseEventDetails({ event_details: [{ number: 1 }, { number: 5 }] });
  // Zone 001 only has a new name and keeps its report. 002 is missing, and 003 is no longer
  // wireless, so both are dropped. 005 had reported, but its serial number differs, so it has to
  // report again.
  const now = [zone('001', 'FRONT DOOR'), zone('003', 'ROOM', '', 'N'), zone('004', 'ATTIC')];
  one.takeZones([...now, zone('005', 'LOFT', '07654321')]);
  expect(one.zones).toMatchObject([
    { number: '001', name: 'FRONT DOOR', checkedIn: true },
    { number: '004', checkedIn: false },
    { number: '005', checkedIn: false },
  ]);
});

test('a mark that was set on a Z-Wave device is not on the next one with its number', async () => {
  const one = testOf(5013, PANEL_TEST_TYPES.ZWAVE_DIAGNOSTICS_TEST);
  await devicesOf(one, '001', '002');
  // The copies still say testing true, but takeDevices() writes its own marks last. The renamed
  // second device is taken for another one and starts with a fresh record.
  one.takeDevices(one.devices.map((known, place) => ({ ...known, ...(place === 1 && { name: 'HEATER' }) })));
  expect(one.devices.slice(0, 2)).toMatchObject([{ testing: true }, { name: 'HEATER', testing: false }]);
});

test('a test begun anew is not touched by the end of the one that was given up', async () => {
  const one = testOf(5001, PANEL_TEST_TYPES.SENSOR_TEST);
  const release = hold('walk_test/end');
  const first = one.startWalkTest(WALK_TEST_TYPE.STANDARD, true);
  one.status = 'CANCELLED';
  const end = one.endTest('S', 'S');
  // Takes a new turn and resets the status while the first begin and the end are open. The first
  // begin then finds another turn and rejects without ordering an end, and endTest() finds a turn
  // above 0 and leaves the state alone.
  const second = one.startWalkTest(WALK_TEST_TYPE.STANDARD, true);
  await expect(first).rejects.toBe('USER_CANCELLED');
  await second;
  release();
  await end;
  expect(one.status).toBe('RUNNING');
  expect(one.updateTimer).toBeDefined();
});

test('a test of both paths that is ended between them stays ended', async () => {
  const one = testOf(5001, PANEL_TEST_TYPES.COMM_TEST);
  for (const tested of one.commPaths) tested.testing = true;
  await one.startCommTest(COMM_TEST_TYPES.All);
  // Set after the network begin was answered, so it is the cellular begin that is held.
  const release = hold('communication_test/begin');
  await one.getStatus();
  expect(one.commTestMultiState).toBe('cellular');
  await one.endTest('0');
  release();
  // The cellular part is started without being awaited, so this gives its released answer time to
  // be handled. It is rejected as cancelled, which startCellularPart() swallows without an alert.
  await wait(20);
  expect([one.status, one.updateTimer, alerts.length]).toEqual(['STOPPED', undefined, 0]);
  expect(bodies.at(-1)).toBe('5001/communication_test/end {}');
});

test('who signs out leaves no test behind that goes on asking', async () => {
  const one = testOf(5001, PANEL_TEST_TYPES.SENSOR_TEST);
  const begun = one.startWalkTest(WALK_TEST_TYPE.STANDARD, true);
  PanelTestService.signedOut();
  await expect(begun).rejects.toBe('USER_CANCELLED');
  // Unlike a running test, one whose begin is still open is not kept for a later sign-in.
  expect([one.updateTimer, PanelTestService.tests]).toEqual([undefined, []]);
});

test('a running test is followed again by the same user after a new sign-in, and by nobody else', async () => {
  const one = testOf(5001, PANEL_TEST_TYPES.SENSOR_TEST);
  await one.startWalkTest(WALK_TEST_TYPE.STANDARD, true);
  PanelTestService.signedOut();
  expect(one.updateTimer).toBeUndefined();
  PanelTestService.getPanelTest(741, 5001, PANEL_TEST_TYPES.SENSOR_TEST, true);
  expect([one.status, one.updateTimer !== undefined]).toEqual(['RUNNING', true]);
  PanelTestService.forgetUser();
  expect([one.status, one.updateTimer, PanelTestService.tests]).toEqual(['CANCELLED', undefined, []]);
});

// A path that is false or empty is left out. For fieldkit the tipe is sent only together with a
// path, so false with W gives an empty body; tradewell sends it alone.
test.each([
  ['fieldkit', [], {}],
  ['fieldkit', ['S', 'S'], { path_no_tt: 'S', tipe: 'S' }],
  ['fieldkit', [false, 'W'], {}],
  ['tradewell', ['N'], { path_no_tt: 'N' }],
  ['tradewell', [false, 'W'], { tipe: 'W' }],
  ['tradewell', ['', 'S'], { tipe: 'S' }],
] as const)('%s ends a test with %j by sending %j', async (type, given, body) => {
  appProperties.type = type;
  await testOf(5001, PANEL_TEST_TYPES.SENSOR_TEST).endTest(...given);
  expect(bodies).toEqual([`5001/walk_test/end ${JSON.stringify(body)}`]);
});

test('the motion test is followed until the panel has begun it, and then left to itself', async () => {
  const one = testOf(5001, PANEL_TEST_TYPES.PIR_WALK_TEST);
  await one.startWalkTest(WALK_TEST_TYPE.PIR);
  expect(bodies).toEqual([expect.stringContaining('5001/walk_test/begin {"tipe":"P"')]);
  // takePanel() returns early for this kind, so the status never becomes RUNNING.
  expect([one.status, one.updateTimer]).toEqual(['NEW', undefined]);
  const failing = testOf(5017, PANEL_TEST_TYPES.PIR_WALK_TEST);
  await expect(failing.startWalkTest(WALK_TEST_TYPE.PIR)).rejects.toHaveProperty('job.status', 'error');
});

test('a device that misses requests fails its test, which goes on', async () => {
  const one = testOf(5013, PANEL_TEST_TYPES.ZWAVE_DIAGNOSTICS_TEST);
  await devicesOf(one, '001', '004');
  await one.startZWaveTest();
  await one.getStatus();
  expect(bodies).toEqual(['5013/zwave_test/begin {"device_list":["001","004"]}']);
  // Counters are reset for the chosen devices only, so the others stay undefined. The 7 replies
  // are fewer than the requests, which fails the test, and fewer than 10, which keeps it from
  // being complete.
  expect(one.devices.map(({ replies }) => replies)).toEqual([10, undefined, undefined, 7, undefined]);
  expect([one.testPassed, one.status]).toEqual([false, 'RUNNING']);
});

test('devices that are read anew while their test begins are still those that it tests', async () => {
  const one = testOf(5013, PANEL_TEST_TYPES.ZWAVE_DIAGNOSTICS_TEST);
  await devicesOf(one, '001');
  const release = hold('zwave_test/begin');
  const begun = one.startZWaveTest();
  // startZWaveTest() picked its records before the begin and writes to them after it.
  // takeDevices() must therefore keep those objects, or the results would land in records that the
  // list no longer holds.
  one.takeDevices(one.devices.map((known) => ({ ...known })));
  release();
  await begun;
  expect(one.devices[0]).toMatchObject({ number: '001', testing: true, isNew: false });
});

test('an optimisation ends when every device has told how it went', async () => {
  const one = testOf(5013, PANEL_TEST_TYPES.ZWAVE_OPTIMIZATION);
  await devicesOf(one);
  // Before the start no device has a status, so there is neither a failure nor a full set of
  // successes.
  one.updateTestState();
  expect(one.testPassed).toBeUndefined();
  await one.startZWaveOptimize(true);
  await ended(one);
  // The start sets each status to an empty string, and the test is complete once none is empty. A
  // single F is enough to fail it.
  expect(one.devices.map(({ status }) => status)).toEqual(['S', 'S', 'S', 'S', 'F']);
  expect(one.testPassed).toBe(false);
});

test('reports count whichever way numbers are written, and what they lack changes nothing', () => {
  const comm = testOf(5001, PANEL_TEST_TYPES.COMM_TEST);
  // W is read as the network path N, and the text "4" as a number. The next report has no status,
  // which parses to NaN and is skipped.
  comm.parseEventDetails({ panel_statistics: [{ connection_type: 'W', status: '4' }] });
  comm.parseEventDetails({ panel_statistics: [{ connection_type: 'N' }] });
  expect(comm.commPaths.map(({ status }) => status)).toEqual([4, 0]);

  const walk = testOf(5001, PANEL_TEST_TYPES.SENSOR_TEST);
  // Numbers are padded to three digits before they are compared, so 7 matches "007".
  walk.zones = [{ number: '007', checkedIn: false }];
  walk.parseEventDetails({});
  walk.parseEventDetails({ event_details: [{ number: 1 }, { number: 7 }] });
  expect(walk.zones[0].checkedIn).toBe(true);

  const zwave = testOf(5001, PANEL_TEST_TYPES.ZWAVE_DIAGNOSTICS_TEST);
  zwave.devices = [{ number: '4', requests: 10, replies: 10 }];
  zwave.parseEventDetails({ event_details: [{ number: '004' }] });
  expect(zwave.devices[0]).toMatchObject({ requests: 10, replies: 10 });
});

test('ten answers in a row that failed are told once, and the test is followed again when the network is back', async () => {
  const one = testOf(5001, PANEL_TEST_TYPES.SENSOR_TEST);
  await one.startWalkTest(WALK_TEST_TYPE.STANDARD);
  // Nine failures stay below the threshold of 10, and the tenth call succeeds and sets the count
  // back to 0.
  await cloud.turn('calls', { path: 'EventActions', status: 500, times: 9 });
  for (let poll = 0; poll < 10; poll++) await one.getStatus();
  expect([one.refreshFailCount, alerts.length]).toEqual([0, 0]);
  // The alert is shown when the count is exactly 10, so failures 11 to 15 add no further one.
  await cloud.turn('calls', { path: 'EventActions', status: 500, times: 15 });
  for (let poll = 0; poll < 15; poll++) await one.getStatus();
  expect([one.refreshFailCount, alerts.length]).toEqual([15, 1]);
  await one.getStatus();
  expect([one.status, one.refreshFailCount]).toEqual(['RUNNING', 0]);
});

test('while reports of a running test can not be read the screen says so, until the next answer', async () => {
  const one = testOf(5001, PANEL_TEST_TYPES.SENSOR_TEST);
  await one.startWalkTest(WALK_TEST_TYPE.STANDARD);
  const note = mount(LostNote, { props: { test: one } });
  await cloud.turn('calls', { path: 'EventActions', status: 500, times: 2 });
  const seen: string[] = [];
  for (let poll = 0; poll < 3; poll++) {
    await one.getStatus();
    // Vue updates the page asynchronously, so the text is read only after the next tick.
    await nextTick();
    seen.push(note.text());
  }
  const lost = 'No answer from the cloud. Trying again...';
  expect(seen).toEqual([lost, lost, '']);
});

test('a sensor that is tripped just before the end has reported', async () => {
  const one = testOf(5001, PANEL_TEST_TYPES.SENSOR_TEST);
  one.takeZones([{ number: '002' }]);
  await one.startWalkTest(WALK_TEST_TYPE.STANDARD);
  await cloud.turn('zone', { id: 5001, number: 2, open: true });
  // Nothing has read the reports so far. Only the last reading in endTest(), made before the order
  // to end is sent, can find zone 2.
  await one.endTest();
  expect([one.zones[0].checkedIn, one.testPassed, one.status]).toEqual([true, true, 'STOPPED']);
});

test('who signs out ends the test that the panel is running', async () => {
  await testOf(5001, PANEL_TEST_TYPES.SENSOR_TEST).startWalkTest(WALK_TEST_TYPE.STANDARD, true);
  const { send } = transport;
  const ends: boolean[] = [];
  // Wraps the recording send from beforeEach, so bodies is still filled while the outcome of the
  // end is noted as well.
  transport.send = async (request) => {
    const answer = await send(request);
    if (request.url.includes('walk_test/end')) ends.push(answer.ok);
    return answer;
  };
  UserService.signOut();
  await expect.poll(() => bodies.at(-1)).toBe('5001/walk_test/end {}');
  await expect.poll(() => ends).toEqual([true]); // it was still sent with the user's session
  expect(PanelTestService.tests).toEqual([]);
});

test('a test is found again by its panel and kind', () => {
  const one = testOf(5001, PANEL_TEST_TYPES.SENSOR_TEST);
  expect(PanelTestService.getPanelTest(741, '5001', PANEL_TEST_TYPES.SENSOR_TEST)).toBe(one);
  // The id must match as a whole: 500 is merely the start of 5001.
  expect(PanelTestService.getPanelTest(741, '500', PANEL_TEST_TYPES.SENSOR_TEST)).not.toBe(one);
});
