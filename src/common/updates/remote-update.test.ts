/*
 * Runs the state of the update page without a component, against a test cloud whose clock the
 * tests move by hand. A test opens a system, orders an update or lets a call fail, then moves the
 * clock and polls until the page or the alerts show the outcome. One page is open at a time: open
 * and beforeEach stop the scope of the one before, which also ends its update watcher.
 */
import { PROPS } from '@/common/config/props';
import { programmingCloud } from '@/common/programming/testing';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { openSystem } from '@/common/systems/testing';
import { alerts } from '@/common/ui/alerts';
import { beforeEach, expect, test } from 'vitest';
import { type EffectScope, effectScope } from 'vue';
import { updateFor } from './firmware';
import { orderUpdate } from './order-update';
import { useRemoteUpdate } from './remote-update';
import { RemoteUpdateService } from './remote-update-service';

const [MAIN_LODGE, STAFF_HOUSE, CABIN] = [5001, 5003, 5006];

let cloud: Awaited<ReturnType<typeof programmingCloud>>;
let screen: EffectScope | undefined;
let passed = 0;
beforeEach(async () => {
  screen?.stop();
  cloud = await programmingCloud();
  await cloud.turn('speed', { factor: 1 });
  Object.assign(PROPS, { updateWatcherInterval: 20 });
  passed = 0;
});

/**
 * The cloud is given an absolute time, so the seconds add up in passed: wait(20) and then wait(60)
 * put its clock 80 seconds ahead of the real one.
 */
const wait = (seconds: number) => cloud.turn('clock', { now: String(Date.now() + (passed += seconds * 1000)) });

/** Leaves the screen for that of another system. */
async function open(id: number) {
  // The new system must be current before useRemoteUpdate runs, as that takes the current system
  // once, at its start. The old page is still alive here and has to keep to its own system.
  await openSystem(id, 2001, 'showControlSystem');
  screen?.stop();
  screen = effectScope();
  const page = screen.run(useRemoteUpdate)!;
  await expect.poll(() => page.view).not.toBe('busy');
  return page;
}

test('an update goes on while another system is looked at, and its end is read once', async () => {
  const page = await open(MAIN_LODGE);
  expect(page).toMatchObject({ view: 'available', offered: 'ZQ580 214 (06-13-22)', mayUpdate: true });
  await page.update();
  const [group] = RemoteUpdateService.updateJobGroups;
  expect(JSON.parse(group.GroupData!)).toEqual({
    customer_name: 'Pine Lake Resort',
    control_system_name: 'Main Lodge',
    from_version: '212 (10/04/21)',
    to_version: '214 (06/13/22)',
  });
  expect(await open(STAFF_HOUSE)).toMatchObject({ view: 'available', percent: 0 });

  await wait(20);
  const again = await open(MAIN_LODGE);
  expect(again).toMatchObject({ view: 'updating', mayUpdate: false });
  expect(again.percent).toBeGreaterThan(30);
  // Only the calls around the end of the update count from here on. That end starts one read of
  // the system and one of the offers; noticing it twice would lengthen the list below.
  cloud.calls.length = 0;
  await wait(60);
  await expect.poll(() => again.view).toBe('current');
  expect(again.installed).toBe('214 (06-13-22)');
  const reads = cloud.calls.filter((call) => /control_systems|available/.test(call));
  expect(reads).toEqual(['GET customers/2001/control_systems/5001/edit', 'GET panels/5001/available_firmwares']);
  expect(alerts).toEqual([]);
});

test('an update that fails says why, and can begin again', async () => {
  const page = await open(CABIN);
  await page.update();
  await wait(60);
  await expect.poll(() => alerts).toMatchObject([{ type: 'error', text: 'Battery too low' }]);
  await expect.poll(() => page.view).toBe('available');
  await page.update();
  expect(page.view).toBe('updating');
});

const DONE = { type: 'success', title: 'Main Lodge', endsLongWork: true };
test.each([
  [MAIN_LODGE, 'after', DONE],
  [MAIN_LODGE, 'before', DONE],
  [CABIN, 'after', { type: 'error', title: 'Cabin 1', text: 'The firmware update has failed: Battery too low' }],
])('who leaves panel %i %s its update was accepted is told its end', async (id, moment, message) => {
  const page = await open(id);
  const ordering = page.update();
  // In the case "before", the scope ends while the order is still under way, so it is update
  // itself that arranges the message once the order is accepted.
  if (moment === 'after') await ordering;
  screen!.stop();
  await ordering;
  await wait(60);
  await expect.poll(() => alerts).toMatchObject([message]);
});

test.each(['stays', 'leaves'])('who %s after the first read has failed is told the end, too', async (does) => {
  const page = await open(MAIN_LODGE);
  await page.update();
  RemoteUpdateService.updateJobGroups = []; // a reload of the page loses them
  screen!.stop();
  await cloud.turn('calls', { path: 'SchedulerJobGroups', status: 503, times: 2 });
  expect((await open(MAIN_LODGE)).view).toBe('failed');
  // The list is emptied, so that the last check sees only the message about the end.
  expect(alerts.splice(0)).toMatchObject([{ type: 'error' }]);
  if (does === 'leaves') screen!.stop();
  // Without this the poll could match a call from before the failure. The clock moves on only
  // after the match, so the update is still at work when it is found.
  cloud.calls.length = 0;
  await expect.poll(() => cloud.calls.join()).toMatch(/SchedulerJobGroups\/\d/); // it was found
  await wait(60);
  await expect.poll(() => alerts).toMatchObject([{ type: 'success', title: 'Main Lodge' }]);
});

test('while an update is at work no other begins, whoever ordered it and whatever answer is missing', async () => {
  const page = await open(MAIN_LODGE);
  await page.update();
  RemoteUpdateService.stopUpdateWatcher();
  RemoteUpdateService.updateJobGroups = []; // as if it were somebody else's
  await page.update();
  expect(alerts).toEqual([]);
  expect(page.view).toBe('updating');

  await cloud.turn('calls', { path: 'SchedulerJobGroups', status: 503 });
  // isLost lasts only until the next answer replaces the job groups, so the poll looks every 2
  // milliseconds. The default interval could miss it.
  await expect.poll(() => page.isLost, { interval: 2 }).toBe(true);
  expect(page).toMatchObject({ view: 'updating', mayUpdate: false });
  await expect.poll(() => page.isLost).toBe(false);
});

test('who comes too late sees what somebody else has installed', async () => {
  const page = await open(MAIN_LODGE);
  const firmware = updateFor(ControlSystemsService.currentControlSystem.panel!, RemoteUpdateService.availableUpdates)!;
  // This goes past RemoteUpdateService, so the page doesn't learn of the update and still offers
  // 214.
  await orderUpdate(MAIN_LODGE, firmware, { GroupData: '{}' });
  await wait(60);
  await page.update();
  // After the failed order the page reads everything again. Its view is then "current" and not
  // "updating", so the failure is shown.
  expect(alerts.splice(0)).toMatchObject([{ text: 'Error starting the update of Main Lodge' }]);
  expect(page).toMatchObject({ view: 'current', installed: '214 (06-13-22)' });
});

test('what was asked for one panel has no say for the next', async () => {
  await open(MAIN_LODGE);
  // Neither call is awaited, so initialize switches to the next panel before they are answered.
  // Either may reject, which allSettled accepts, as only the state left behind matters.
  const late = [RemoteUpdateService.getAvailableUpdates(), RemoteUpdateService.updatePanel('', '')];
  RemoteUpdateService.initialize(STAFF_HOUSE);
  await Promise.allSettled(late);
  expect(RemoteUpdateService).toMatchObject({ availableUpdates: [], updateJobGroups: [], currentStatus: '' });
  expect(RemoteUpdateService.activeUpdateWatcher).toBeUndefined();
});
