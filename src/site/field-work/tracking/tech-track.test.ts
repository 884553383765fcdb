/*
 * Drives the technician map with the test cloud and a fake clock. Each test gets its own cloud,
 * sign-in and page, and `asked` collects the path of every request. The tests move the clock
 * forward to set off the next request and then poll for its effect, because the answer arrives
 * asynchronously.
 */
import { testCloud } from '../../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type EffectScope, effectScope } from 'vue';
import { useTechTrack } from './tech-track';

const [TESS, MILO, PIA] = [41003, 41004, 41005];

let cloud: ReturnType<typeof testCloud>;
let screen: EffectScope;
let asked: string[];
let page: ReturnType<typeof useTechTrack>;
beforeEach(async () => {
  // Months count from 0, so this is 24 March 2026, 14:00 local time.
  vi.useFakeTimers({ now: new Date(2026, 2, 24, 14), toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  cloud = testCloud();
  asked = [];
  transport.send = (call) => {
    asked.push(new URL(call.url).pathname);
    return cloud.fetch(call);
  };
  const { user } = await cloud.as('admin@example.com');
  UserService.login(user.email, user.authentication_token);
  // The alerts are shared by all tests, so they are emptied in place.
  alerts.length = 0;
  screen = effectScope();
  // The scope owns the page's watcher and timer, so `screen.stop()` ends them as leaving the page
  // would.
  page = screen.run(() => useTechTrack('741'))!;
  // `load` reads the systems last, after the names and the first positions, so the technicians are
  // there by then.
  await vi.waitUntil(() => page.systems.length);
});
afterEach(() => {
  screen.stop();
  vi.useRealTimers();
});

const isThere = () => expect.poll(() => page.day.is).toBe('there');

// `filterTechs` ignores the date, while `movers` takes only those for whom `isToday` holds, which
// compares the whole date. Milo therefore has no marker even when he is chosen.
test('somebody who was last seen on the same day of another month is in the list, but not on the map', async () => {
  expect(page.filterTechs.map(({ name }) => name)).toEqual(['Tess Lindgren', 'Milo Park', 'Pia Sand']);
  expect(page.movers.map(({ id }) => id)).toEqual([TESS, PIA]);
  page.viewTechnician(MILO);
  await isThere();
  expect([page.movers, page.marks]).toEqual([[], []]);
});

test('“Next” and “Previous” lead through the marks of a past day, and from one end to the other', async () => {
  page.viewTechnician(TESS);
  page.showIndividualDay(1);
  await isThere();
  const step = (by: number) => {
    page.updateStopIndex(by);
    return page.marks.find(({ id }) => id === page.selected)!.name;
  };
  // The five marks have the places 0 to 4, and the walk begins at "Start". From "Finish", (4 + 1)
  // % 5 gives 0, which is "Start" again. One step back from there gives -1, which `at` takes as
  // the last mark.
  const names = ['Stop #1', 'Stop #2', 'Stop #3', 'Finish', 'Start'];
  expect(names.map(() => step(1))).toEqual(names);
  expect([step(-1), step(-1)]).toEqual(['Finish', 'Stop #3']);
  expect(page.movers.map(({ id }) => id)).not.toContain(TESS);
});

test('the map follows a technician who moves, and a stop appears after it has ended', async () => {
  page.viewTechnician(TESS);
  await isThere();
  // Today has a "Start" but no "Finish", so the count of marks is also the number of the next
  // stop: with a start and two stops it is 3, and "Stop #3" follows.
  const stops = page.marks.length;
  const [{ latitude }] = page.filterTechs;
  await vi.advanceTimersByTimeAsync(90_000);
  await expect.poll(() => page.marks.length).toBe(stops + 1);
  expect(page.marks.at(-1)!.name).toBe(`Stop #${stops}`);
  expect(page.filterTechs[0].latitude).not.toBe(latitude);
  expect(page.look).toMatchObject({ to: page.filterTechs[0] });
  page.stopFollowing();
  expect(page.hasLeft).toBe(true);
});

test("nothing is missed if the device's clock is some minutes ahead of the cloud's", async () => {
  // The cloud is set back by 300,000 ms, which is 5 minutes and so within the 10 minutes by which
  // `SKEW` makes the requests overlap.
  await cloud.turn('clock', { now: String(Date.now() - 300_000) });
  page.viewTechnician(TESS);
  await isThere();
  const [{ latitude }] = page.filterTechs;
  const { marks } = page;
  await vi.advanceTimersByTimeAsync(20_000);
  await expect.poll(() => page.filterTechs[0].latitude).not.toBe(latitude);
  // The overlap delivers known stops again. Equal stops must not replace the day, so `marks` has
  // to remain the very same array.
  expect(page.marks).toBe(marks);
});

test('a page that stays open overnight shows only the new day in the morning', async () => {
  page.viewTechnician(TESS);
  await isThere();
  // Setting the time doesn't run any timer. The second that follows is the pause for a single
  // technician, and the request after it notices the new date.
  vi.setSystemTime(new Date(2026, 2, 25, 8));
  await vi.advanceTimersByTimeAsync(1000);
  await expect.poll(() => page.marks.map(({ time }) => time.slice(0, 10))).toContain('2026-03-25');
  expect(page.marks.filter(({ time }) => !time.startsWith('2026-03-25'))).toEqual([]);
});

test('late answers to an earlier choice are ignored', async () => {
  page.viewTechnician(TESS);
  page.showIndividualDay(1);
  await page.runMasterLoop();
  // This is longer than the pause of 3000 ms for all technicians, so at least one further request
  // is due while the old answers come in.
  await vi.advanceTimersByTimeAsync(4000);
  expect([page.chosen, page.marks]).toEqual([undefined, []]);
  expect(page.movers).toHaveLength(2);
});

test('an outage is reported by a single alert, and the map is updated again after it, until the user leaves', async () => {
  await cloud.turn('calls', { path: 'TechLocations/Live', status: 503, times: 3 });
  const count = () => asked.filter((path) => path.includes('/Live/')).length;
  const before = count();
  for (let poll = 1; poll <= 4; poll++) {
    // The next timer starts only after an answer, so each round waits for its request before the
    // clock moves on.
    await vi.advanceTimersByTimeAsync(3000);
    await expect.poll(count).toBe(before + poll);
  }
  expect(alerts.map(({ text }) => text)).toEqual(['Unable to get Tech Locations.']);
  screen.stop();
  asked.length = 0;
  // Long enough for three more requests if the timer were still running.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(asked).toEqual([]);
});

test("a day that can't be read is not shown as a day without stops", async () => {
  page.viewTechnician(TESS);
  await cloud.turn('calls', { path: 'TechLocations/Date', status: 500 });
  page.showIndividualDay(2);
  await expect.poll(() => page.day.is).toBe('failed');
  // A past day is read once and not repeated, so choosing it again is what starts another try.
  page.showIndividualDay(2);
  await isThere();
  expect(page.marks).toHaveLength(5);
});
