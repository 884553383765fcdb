/*
 * Pins the mapping between device numbers and second-bus addresses at the edges of its runs, and
 * the device count for each add-on.
 */
import { expect, test } from 'vitest';
import { GYBusService } from './bus-addresses';

test.each([
  [16, 16],
  [17, 501],
  ['17', 501],
  [32, 561],
  [33, 601],
  [96, 961],
  [97, 97],
  ['5', '5'],
])('device %j is at bus address %j', (number, address) => {
  expect(GYBusService.getHyNum(number)).toBe(address);
});

test('80 addresses, none between the runs', () => {
  const { GYBusNumbers } = GYBusService;
  // Five runs of 16 make 80, and the last address is 901 + 4 × 15 = 961.
  expect([GYBusNumbers.length, GYBusNumbers.at(-1)]).toEqual([80, 961]);
  expect([565, 600].some((number) => GYBusNumbers.includes(number))).toBe(false);
});

test('only an add-on that is truly there adds devices', () => {
  const { getNumDevices } = GYBusService;
  expect([getNumDevices(), getNumDevices(true, false), getNumDevices(true, true), getNumDevices('Y', 1)]).toEqual([
    16, 48, 80, 16,
  ]);
});
