/*
 * Checks the track of a technician's day while the clock moves on, and who may see positions.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { testCloud } from '../core/testing';

afterEach(() => void vi.useRealTimers());
const PATH = 'dealerApiUrl/api/v1/TechLocations';

test('a stop is known once the technician has left it', async () => {
  // Only Date is faked, so real timers keep working. Month 4 is May.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 12, 15, 0) });
  const { as, turn } = testCloud();
  const ada = await as('admin@example.com');
  const track = async (Date: string) => (await ada('GET', `${PATH}/Dealer/741/User/41003?Date=${Date}`)).data;
  const before = await track('0');
  expect(before.Stops.map(({ CustomerList }: { CustomerList: [] }) => CustomerList.length)).toEqual([0, 1, 0]);

  // Removes dashes, colons and milliseconds, which gives the compact form that the route reads,
  // like 20260512T150000Z.
  const asked = `${new Date().toISOString().slice(0, 19).replace(/[-:]/g, '')}Z`;
  await turn('clock', { now: String(Date.now() + 59_000) });
  expect((await track(asked)).Stops).toEqual([]);
  await turn('clock', { now: String(Date.now() + 61_000) });
  const { Stops } = await track(asked);
  // The stop lasted three minutes although at most 61 seconds have passed since the moment asked
  // for, so it reaches back to before that moment.
  expect(Stops).toMatchObject([{ Duration: 180_000, CustomerList: [{ name: "O'Neil" }] }]);
  // Earlier stops and the new one together make up the whole day, with no gap or repetition.
  expect((await track('0')).Stops).toEqual([...before.Stops, ...Stops]);
});

test('only some users may see where people are, but everybody may ask who is nearest to a system', async () => {
  const { as } = testCloud();
  const omar = await as('operator@example.com');
  const ask = async (path: string) => (await omar('GET', `${PATH}/${path}`)).status;
  expect(await ask('Live/Dealer/741')).toBe(403);
  expect(await ask('Dealer/741/User/41003?Date=0')).toBe(403);
  expect(await ask('NearestTech/Dealer/741/Panel/5013')).toBe(200);
});
