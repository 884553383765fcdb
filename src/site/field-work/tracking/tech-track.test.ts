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
let desk: ReturnType<typeof useTechTrack>;
beforeEach(async () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 24, 14), toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  cloud = testCloud();
  asked = [];
  transport.send = (call) => {
    asked.push(new URL(call.url).pathname);
    return cloud.fetch(call);
  };
  const { user } = await cloud.as('admin@example.com');
  UserService.login(user.email, user.authentication_token);
  alerts.length = 0;
  screen = effectScope();
  desk = screen.run(() => useTechTrack('741'))!;
  await vi.waitUntil(() => desk.systems.length);
});
afterEach(() => {
  screen.stop();
  vi.useRealTimers();
});

const isThere = () => expect.poll(() => desk.day.is).toBe('there');

test('somebody who was last seen on the same day of another month is in the list, but not on the map', async () => {
  expect(desk.filterTechs.map(({ name }) => name)).toEqual(['Tess Lindgren', 'Milo Park', 'Pia Sand']);
  expect(desk.movers.map(({ id }) => id)).toEqual([TESS, PIA]);
  desk.viewTechnician(MILO);
  await isThere();
  expect([desk.movers, desk.marks]).toEqual([[], []]);
});

test('“Next” and “Previous” lead through the marks of a past day, and from one end to the other', async () => {
  desk.viewTechnician(TESS);
  desk.showIndividualDay(1);
  await isThere();
  const step = (by: number) => {
    desk.updateStopIndex(by);
    return desk.marks.find(({ id }) => id === desk.selected)!.name;
  };
  const names = ['Stop #1', 'Stop #2', 'Stop #3', 'Finish', 'Start'];
  expect(names.map(() => step(1))).toEqual(names);
  expect([step(-1), step(-1)]).toEqual(['Finish', 'Stop #3']);
  expect(desk.movers.map(({ id }) => id)).not.toContain(TESS);
});

test('the map follows a technician who moves, and a stop appears after it has ended', async () => {
  desk.viewTechnician(TESS);
  await isThere();
  const stops = desk.marks.length;
  const [{ latitude }] = desk.filterTechs;
  await vi.advanceTimersByTimeAsync(90_000);
  await expect.poll(() => desk.marks.length).toBe(stops + 1);
  expect(desk.marks.at(-1)!.name).toBe(`Stop #${stops}`);
  expect(desk.filterTechs[0].latitude).not.toBe(latitude);
  expect(desk.look).toMatchObject({ to: desk.filterTechs[0] });
  desk.stopFollowing();
  expect(desk.hasLeft).toBe(true);
});

test("nothing is missed if the device's clock is some minutes ahead of the cloud's", async () => {
  await cloud.turn('clock', { now: String(Date.now() - 300_000) });
  desk.viewTechnician(TESS);
  await isThere();
  const [{ latitude }] = desk.filterTechs;
  const { marks } = desk;
  await vi.advanceTimersByTimeAsync(20_000);
  await expect.poll(() => desk.filterTechs[0].latitude).not.toBe(latitude);
  expect(desk.marks).toBe(marks);
});

test('a page that stays open overnight shows only the new day in the morning', async () => {
  desk.viewTechnician(TESS);
  await isThere();
  vi.setSystemTime(new Date(2026, 2, 25, 8));
  await vi.advanceTimersByTimeAsync(1000);
  await expect.poll(() => desk.marks.map(({ time }) => time.slice(0, 10))).toContain('2026-03-25');
  expect(desk.marks.filter(({ time }) => !time.startsWith('2026-03-25'))).toEqual([]);
});

test('late answers to an earlier choice are ignored', async () => {
  desk.viewTechnician(TESS);
  desk.showIndividualDay(1);
  await desk.runMasterLoop();
  await vi.advanceTimersByTimeAsync(4000);
  expect([desk.chosen, desk.marks]).toEqual([undefined, []]);
  expect(desk.movers).toHaveLength(2);
});

test('an outage is reported by a single alert, and the map is updated again after it, until the user leaves', async () => {
  await cloud.turn('calls', { path: 'TechLocations/Live', status: 503, times: 3 });
  const count = () => asked.filter((path) => path.includes('/Live/')).length;
  const before = count();
  for (let poll = 1; poll <= 4; poll++) {
    await vi.advanceTimersByTimeAsync(3000);
    await expect.poll(count).toBe(before + poll);
  }
  expect(alerts.map(({ text }) => text)).toEqual(['Unable to get Tech Locations.']);
  screen.stop();
  asked.length = 0;
  await vi.advanceTimersByTimeAsync(10_000);
  expect(asked).toEqual([]);
});

test("a day that can't be read is not shown as a day without stops", async () => {
  desk.viewTechnician(TESS);
  await cloud.turn('calls', { path: 'TechLocations/Date', status: 500 });
  desk.showIndividualDay(2);
  await expect.poll(() => desk.day.is).toBe('failed');
  desk.showIndividualDay(2);
  await isThere();
  expect(desk.marks).toHaveLength(5);
});
