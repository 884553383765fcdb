/*
 * Checks the texts that the column helpers produce, by passing their content and a plain row to
 * `textOf`, without rendering a cell. The last test looks at the link of a column instead: who may
 * follow it and which parameters it gets.
 */
import type { JobGroup } from '@/common/api/jobs';
import { filters } from '@/common/filters/registry';
import { resetServices } from '@/common/lib/service';
import { type SignedInUser, UserService } from '@/common/session/user-service';
import { beforeEach, expect, test } from 'vitest';
import { type Column, textOf } from '@/common/widgets/table/columns';
import * as cells from './table-cells';

// The link test signs a user in and first expects that nobody is, so no state may remain from one
// test to the next.
beforeEach(resetServices);

const text = <T>(content: Pick<Column<T>, 'value' | 'text'>, row: T) =>
  textOf({ key: 'x', label: 'X', ...content }, row);
/**
 * `GroupOutput` is a JSON text in the record, so the object is serialised here; without one it is
 * null.
 */
const group = (GroupStatus: string, GroupOutput?: object, PanelId = 5) =>
  ({ GroupStatus, PanelId, GroupOutput: GroupOutput ? JSON.stringify(GroupOutput) : null }) as JobGroup;

type Row = Record<string, unknown>;
// The first two cases mark the difference between a broken path, which gives a dash, and an empty
// last field, which gives an empty text. The flag cases show that the text "false" is a no and a
// missing flag a yes.
test.each<[string, Pick<Column<Row>, 'value' | 'text'>, Row, string]>([
  ['a missing record', cells.dashProperty('customer.name'), {}, '-'],
  ['a record without the last field', cells.dashProperty('customer.name'), { customer: { name: null } }, ''],
  ['an index', cells.dashProperty('panels[0].comm_type'), { panels: [{ comm_type: 'cell' }] }, 'cell'],
  ['a flag as text', cells.asBoolean('on'), { on: 'false' }, 'N'],
  ['no flag at all', cells.asBoolean('on'), {}, 'Y'],
  [
    'a system with video only',
    cells.commType('kind'),
    { kind: 'cell', panels: [{ hardware_model: 'Video Only' }] },
    '-',
  ],
  ['the same in a list of customers', cells.commType('kind'), { kind: '', panel_hardware_model: 'Video Only' }, '-'],
  ['a connection', cells.commType('kind'), { kind: 'persistent' }, 'Snapwire'],
  ['a firmware day', cells.asFirmwareDate<Row>('made'), { made: '05-01-19' }, '05/01/19'],
  ['a panel’s own clock', cells.asLiteralDateTime('at'), { at: '2020-01-05T15:07:00Z' }, '01/05/2020 3:07 PM'],
  ['no date', cells.asDateTime('at'), { at: null }, '-'],
  ['a firmware', cells.returnFirmware('v', 'd', 'm'), { v: 212, d: '10-04-21', m: 'B' }, '212B (10-04-21)'],
  [
    'the firmware planned for a panel that never connected',
    cells.returnFirmware('panels[0].v', 'panels[0].d', 'panels[0].m'),
    { panels: [{ v: 124, arming_system: null }] },
    '-',
  ],
  ['a filter by name', cells.appliedColumnFilters('n', 'telephone', filters), { n: '5035550199' }, '(503) 555-0199'],
])('%s', (_, content, row, expected) => {
  expect(text(content, row)).toBe(expected);
});

// One missing flag is enough for a dash, even if the other one is true.
test.each([
  [{ services_manager_full_app_enabled: true, services_manager_arming_app_enabled: true }, 'Standard'],
  [{ services_manager_full_app_enabled: false, services_manager_arming_app_enabled: false }, 'None'],
  [{ services_manager_full_app_enabled: true }, '-'],
])('the app of %o is %s', (row, expected) => {
  expect(text(cells.hasApp(), row)).toBe(expected);
});

// The two columns read different numbers of the same output: 37.5 is the reported percentage,
// while 29 of 200 is counted. That is 0.145, which times 100 falls just short of 14.5 in floating
// point and rounds to 14.
test.each([
  [group('fail'), 'Failed - Unknown Error', 'fail'],
  [group('running', { details: { completion_percentage: 37.5 }, complete: 29, total: 200 }), '37.5%', 'Running... 14%'],
  [group('running', undefined, 0), '', 'Running... 0 %'],
  [group('completed'), 'Complete', 'completed'],
  [group('new'), 'Pending', 'Pending'],
])('the progress of a group of jobs', (row, update, mass) => {
  expect([text(cells.asProgressBar(), row), text(cells.massProgrammingAsPercentage('GroupStatus'), row)]).toEqual([
    update,
    mass,
  ]);
});

test('a system is a link only for users who may open it, and only if its ids are known', () => {
  // The row's `id` is passed twice, as the system's id and in place of the account prefix, which
  // must not be empty.
  const { link } = cells.navToSystemView<Row>('customer.id', 'id', 'id', 'name');
  expect(link?.right()).toBe(false);
  UserService.setUser({ email: 'a', accessible_type: 'Dealer', accessible_id: 1, role: 'technician' } as SignedInUser);
  expect(link?.right()).toBe(true);
  expect(link?.params({ customer: { id: 7 }, id: 5, name: 'Home' })).toEqual({
    customer_id: '7',
    control_system_id: '5',
  });
  // Without a customer the path to its id ends in undefined, so there are no parameters.
  expect(link?.params({ id: 5, name: 'Home' })).toBeUndefined();
});
