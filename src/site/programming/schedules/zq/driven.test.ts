/*
 * Checks two rules about what a schedule can control: in how many schedules one thing may be, and
 * which things are offered. Both tests use small hand-made panels with only the fields that
 * `fullAt` and `partsOf` read.
 */
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { expect, test } from 'vitest';
import { fullAt, partsOf } from './driven';

const schedules = (count: number): Item[] =>
  Array.from({ length: count }, (_, place) => ({ number: `${place + 1}`, area_ids: [1], door_ids: [2] }));

// The limit is 8, except for doors from firmware 191 on, where it is 16. The rows stand on both
// sides of each limit: 7 and 8, 15 and 16.
test.each([
  ['area_ids', 1, 7, '212', undefined],
  ['area_ids', 1, 8, '212', 8],
  ['door_ids', 2, 8, '190', 8],
  ['door_ids', 2, 15, '191', undefined],
  ['door_ids', 2, 16, '191', 16],
] as const)('what %s has %i of is full in %i schedules of firmware %s: %s', (list, number, held, version, full) => {
  const others = schedules(held);
  const panel = { time_schedules: [...others, { number: '99' }] } as unknown as Panel;
  const entry = { hardware_family: 'ZQ580', software_version: version };
  expect(fullAt(panel, entry, panel.time_schedules!.at(-1)!, list, number)).toBe(full);
  expect(fullAt(panel, entry, others[0], list, number)).toBeUndefined(); // what is in a schedule can always be removed
});

test('what was deleted can be taken out of a schedule, and what was never sent is not offered', () => {
  const schedule = { number: '5', output_ids: [2, 6] };
  // Output 6 is held but no longer listed, and 7 is held only in the pristine copy, stored as
  // "005" for "5"; both must be offered. Output 480 is new and stays out. The device is not
  // `tracked`, so there is no part for doors.
  const panel = {
    time_schedules: [schedule],
    pristine: { time_schedules: [{ number: '005', output_ids: [2, 6, 7] }] },
    output_informations: [{ number: '001', name: 'SIREN' }, { number: '002' }, { number: '480', isNew: true }],
    device_informations: [{ number: '004', gy_number: '4', name: 'GATE', tipe: '1' }],
    rest: {},
  } as unknown as Panel;
  const [outputs, ...others] = partsOf(panel, schedule);
  expect(outputs.items.map(({ number }) => Number(number))).toEqual([1, 2, 6, 7]);
  expect(outputs.items[2].name).toBe('Output 6 (deleted)');
  expect(others).toEqual([]);
});
