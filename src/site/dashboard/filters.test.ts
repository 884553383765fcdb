/*
 * Checks the dashboard's filters on four made-up rows. Each case of the table runs a selection
 * through `select` and compares the ids of the rows that are left, in their order. `after` plays
 * the part of the page: it starts from `NOTHING` and merges what each choice returns into the
 * selection so far. The last test lists the active filters as pills and removes them one by one.
 */
import type { MapRow } from '@/common/api/report-rows';
import { expect, test } from 'vitest';
import { NOTHING, pillsOf, type Selection, select, without, withAllOthers, withTrouble, withValue } from './filters';

/**
 * A 0 means that the trouble is known to be absent. Null, as in the alarm of row 4, means that
 * nothing is known.
 */
const well = { arm_inactivity: 0, cell_signal: 0, trouble: 0, alarm: 0, low_battery: 0, ac_trouble: 0 };
const row = (fields: object) => ({ ...well, hardware_model: 'ZN20', comm_type: 'cell', ...fields }) as MapRow;
/**
 * Rows 2 and 3 share a model but not a connection. This shows that values of one field widen the
 * result while a second field narrows it.
 */
const rows = [
  row({ control_system_id: 1, carrier: 'Verizon', low_battery: 1, postal_code: '97214' }),
  row({ control_system_id: 2, carrier: null, hardware_model: 'ZQ580', control_system_city: 'Portland' }),
  row({ control_system_id: 3, carrier: 'AT&T', hardware_model: 'ZQ580', comm_type: 'network', trouble: 1 }),
  row({
    control_system_id: 4,
    carrier: 'AT&T',
    hardware_model: 'ZNL',
    alarm: null,
    comm_type: 'persistent',
    panel_account_prefix: 1,
    panel_account_number: 6258,
  }),
];
const ids = (selection: Selection) => select(rows, selection).map((one) => one.control_system_id);
/** The selection after several choices, made one after the other. */
const after = (...choices: ((selection: Selection) => Partial<Selection>)[]): Selection =>
  choices.reduce((selection, choice) => ({ ...selection, ...choice(selection) }), NOTHING);
const model = (value: string) => (selection: Selection) => withValue(selection, 'hardware_model', value, true);

test.each([
  ['nothing chosen', after(), [1, 2, 3, 4]],
  ['either model', after(model('ZN20'), model('ZQ580')), [1, 2, 3]],
  [
    'either model, and cellular',
    after(model('ZN20'), model('ZQ580'), (s) => withValue(s, 'comm_type', 'cell', true)),
    [1, 2],
  ],
  ['a carrier leaves out who has none', after((s) => withValue(s, 'carrier', 'AT&T', true)), [3, 4]],
  ['a trouble', after((s) => withTrouble(s, 'low_battery', true)), [1]],
  [
    'a trouble that was unticked',
    after(
      (s) => withTrouble(s, 'trouble', true),
      (s) => withTrouble(s, 'trouble', false),
    ),
    [1, 2, 3, 4],
  ],
  ['a box that was unticked elsewhere', { ...NOTHING, mapFilters: { trouble: '0' } }, [1, 2, 3, 4]],
  ['no trouble at all, as far as is known', after((s) => withAllOthers(s, true)), [2]],
  ['a field that no column shows', { ...NOTHING, searchFilter: '97214' }, [1]],
  ['an account as the table writes it', { ...NOTHING, searchFilter: '1-6258 ' }, [4]],
  ['a connection as the table names it', { ...NOTHING, searchFilter: 'snapwire' }, [4]],
  ['what does not hold the text', { ...NOTHING, searchFilter: '!PORT' }, [1, 3, 4]],
  ['a text too short to search for', { ...NOTHING, searchFilter: '!  ' }, [1, 2, 3, 4]],
] satisfies [string, Selection, number[]][])('%s', (_, selection, expected) => {
  // With all others ticked, rows 1 and 3 fail by their 1, and row 4 fails because its null becomes
  // NaN, which equals nothing. The search "!  " has the least length of 3, but is empty once
  // trimmed and so adds no test.
  expect(ids(selection)).toEqual(expected);
});

test('each active filter is listed, and can be removed', () => {
  // Ticking all others sets each trouble to "0", so the alarm chosen first is gone and has no pill
  // below.
  const selection = after(
    (s) => withTrouble(s, 'alarm', true),
    model('ZNL'),
    (s) => withAllOthers(s, true),
  );
  expect(pillsOf(selection)).toEqual([
    { key: 'hardware_model', value: 'ZNL' },
    { key: 'allOthers', value: 'all other systems' },
  ]);
  // The pills are listed once from the full selection. Each is then removed from what the removal
  // before it has left.
  const left = after(() => selection, ...pillsOf(selection).map((pill) => (s: Selection) => without(s, pill)));
  expect([pillsOf(left), ids(left)]).toEqual([[], [1, 2, 3, 4]]);
});
