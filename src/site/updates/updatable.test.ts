/*
 * Checks which systems are offered newer firmware and which are meant for the special update. The
 * cases start from one panel and override only the fields that matter, so each row of a table
 * shows what tips the decision. `outdated` is judged by the text of the offered version, `special`
 * by whether it returns anything, and `specialFor` by the very build it picks.
 */
import type { CustomerListRow } from '@/common/api/report-rows';
import type { PanelFirmware } from '@/common/api/updates';
import { expect, test } from 'vitest';
import { outdated, special, specialFor } from './updatable';

/**
 * Outdated as it stands: 212 was built on 2021-10-04, and the catalogue has 214 from 2022-06-13.
 * The modifier is a single space, which has to count as none. The serial number is the lowest that
 * passes, as the case with 00044E59 shows.
 */
const system = {
  control_system_name: 'Barn',
  customer_name: 'Ann Irwin',
  panel_id: 7,
  panel_hardware_model: 'ZN40',
  panel_software_version: 212,
  panel_software_version_modifier: ' ',
  panel_software_date: '10-04-21',
  panel_comm_type: 'cell',
  panel_serial_number: '00044E5A',
} as CustomerListRow;

let id = 0;
/**
 * The day becomes midnight in UTC. Read in a time zone west of that, it would turn into the day
 * before.
 */
const build = (model: string, version: number, day: string, version_modifier = ''): PanelFirmware => ({
  id: ++id,
  model,
  version,
  version_modifier,
  code_date: `${day}T00:00:00Z`,
  release_notes_url: null,
});
/**
 * The order matters, because `outdated` takes the first build that fits. With 212 ahead of 214,
 * the panel above would be compared with its own build and get no offer.
 */
const builds = ['ZN40', 'ZQ580'].flatMap((model) => [
  build(model, 214, '2022-06-13'),
  build(model, 212, '2021-10-04'),
  build(model, 192, '2018-11-14', 'A'),
  build(model, 712, '2021-10-04'),
]);

const LARGE = { panel_hardware_model: 'ZQ580', panel_serial_number: '1' } as const;
// An undefined third value means that no update is offered. The day decides as much as the number:
// 212 built on 06-14-22 gets nothing, because 214 is a day older, while 214 built on 10-04-21 is
// offered the later build of 214.
test.each<[string, Partial<CustomerListRow>, string | undefined]>([
  ['an older version', {}, '214 (06/13/22)'],
  ['an earlier build of the newest version', { panel_software_version: 214 }, '214 (06/13/22)'],
  ['the newest build', { panel_software_version: 214, panel_software_date: '06-13-22' }, undefined],
  ['an older version that was built later', { panel_software_date: '06-14-22' }, undefined],
  ['a build without a day', { panel_software_date: '' }, undefined],
  ['the last version before the international ones', { panel_software_version: 599 }, undefined],
  [
    'the first international version',
    { panel_software_version: 600, panel_software_date: '03-02-17' },
    '712 (10/04/21)',
  ],
  [
    'a line of its own',
    { panel_software_version: 183, panel_software_version_modifier: 'A', panel_software_date: '01-01-18' },
    '192A (11/14/18)',
  ],
  ['hardware one number too old', { panel_serial_number: '00044E59' }, undefined],
  ['a small panel below 123', { panel_software_version: 122 }, undefined],
  ['a large panel with 111 on a cellular network', { ...LARGE, panel_software_version: 111 }, undefined],
  ['a large panel with 112 on a cellular network', { ...LARGE, panel_software_version: 112 }, '214 (06/13/22)'],
  [
    'a large panel with 111 on a network',
    { ...LARGE, panel_software_version: 111, panel_comm_type: 'network' },
    '214 (06/13/22)',
  ],
  ['a system without a panel', { panel_id: null, panel_hardware_model: null }, undefined],
])('the update for %s', (_, panel, update) => {
  expect(outdated(builds)({ ...system, ...panel })?.UpdateVersion).toBe(update);
});

/**
 * Built before 2018-11-14, so the day passes, and the rows can test the other limits one at a
 * time: 172 and 182 are still meant, 171 and 183 are not.
 */
const OLD = { panel_software_version: 182, panel_software_date: '05-08-18' };
test.each<[string, Partial<CustomerListRow>, boolean]>([
  ['the old build of 182', OLD, true],
  ['the new build of 182', { ...OLD, panel_software_date: '11-14-18' }, false],
  ['183', { ...OLD, panel_software_version: 183 }, false],
  ['172', { ...OLD, panel_software_version: 172 }, true],
  ['171', { ...OLD, panel_software_version: 171 }, false],
  ['another model', { ...OLD, panel_hardware_model: 'SkyvaneV' }, false],
  ['hardware that is too old', { ...OLD, panel_serial_number: '0003FFFF' }, false],
])('the special update is for %s: %o', (_, panel, isMeant) => {
  expect(special({ ...system, ...panel }) !== undefined).toBe(isMeant);
});

test('the special update installs its own build, or none', () => {
  const panel = special({ ...system, ...OLD })!;
  const wanted = build('ZN40', 182, '2018-11-14');
  // Neither may be picked: the first has another version, and the second has the right version and
  // day, but its modifier A puts it in another line.
  const others = [build('ZN40', 214, '2022-06-13'), build('ZN40', 182, '2018-11-14', 'A')];
  expect(specialFor(panel, [...others, wanted])).toBe(wanted);
  expect(specialFor(panel, others)).toBeUndefined();
});
