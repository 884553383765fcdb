/*
 * Runs single kinds of panel rules against a small made-up definition and checks what they do to
 * values, field descriptions and session flags. panelWith builds a panel whose rules all act on
 * the area of a zone, and run applies one kind of them, for one zone or for the open ones. Rules
 * are not run by a change of data here, so a test that alters the mode has to call run again
 * before it looks.
 */
import { expect, test } from 'vitest';
import { PanelDefRuleService } from './apply-rules';
import { toDefinition } from './definitions';
import { Panel } from './panel';
import type { Item, RuleRecord } from './types';

/** Zones with a type and an area, beside a record of options; the rules stand at the area. */
function panelWith(rules: RuleRecord[], zones: Item[], options: Item = {}, pattern?: string): Panel {
  const definition = toDefinition({
    panel_def: {
      CONCEPTS: {
        zone_informations: {
          DISPLAY: { NAME: 'Zones', isArray: true },
          number: { DISPLAY: {} },
          tipe: { DISPLAY: {} },
          area: { DISPLAY: { NAME: 'Area', PATTERN: pattern }, RULES: rules },
        },
        system_options: { DISPLAY: { NAME: 'Options', isArray: false }, mode: { DISPLAY: {} } },
      },
    },
  });
  const panel = new Panel(null, 'ZN20', 212, undefined, definition);
  panel.setConcept('zone_informations', zones);
  panel.setConcept('system_options', options);
  return panel;
}

type Kind = 'defaultRules' | 'overrideFieldRules' | 'hideRules' | 'disableRules';
function run(panel: Panel, kind: Kind, number?: number | string): Panel {
  // The rules are grouped by the field that they change, not by the one that they read, so they
  // are found at area even if they depend on the type or the mode.
  const group = panel.session.panelDefRules!.targetGroups.zone_informations!.area;
  PanelDefRuleService.processRules(group[kind], panel, number);
  return panel;
}
/**
 * A path with ITEM reads from the same zone that is changed, while one with CONCEPTS reads from
 * another part of the panel, such as the mode in the system options.
 */
const rule = (TYPE: string, OPERATOR: string, more: object, path = 'ITEM.tipe'): RuleRecord => ({
  TYPE,
  OPERATOR,
  REFERENCE_FIELD: path,
  ...more,
});
const map = (REFERENCE_VALUES_MAP: object) => ({ REFERENCE_VALUES_MAP });
const list = (...REFERENCE_VALUES_ARRAY: unknown[]) => ({ REFERENCE_VALUES_ARRAY });

// Rows that expect 'as it was' show that the rule did not act. The bounds of a range may come in
// either order and leading zeros don't matter: '005' is 5, which lies within '8-1'. With != and
// two entries, 'C' differs from both, so there is no single value to take. A pattern has to cover
// the whole text, hence 'B|AB' accepts 'AB' but not 'ABC', and one that can't be compiled changes
// nothing instead of throwing.
test.each([
  ['one of several alternatives', '==', map({ 'A|H': '3' }), 'H', '3'],
  ['none of them', '==', map({ 'A|H': '3' }), 'X', 'as it was'],
  ['a text within a range', '==', map({ '8-1': 'inside' }), '005', 'inside'],
  ['outside the range', '!=', map({ '1-8': 'outside' }), '9', 'outside'],
  ['nothing counts as 0', '==', map({ '1-8': 'inside' }), '', 'as it was'],
  ['a number is not its text', '==', map({ '5': 'five' }), 5, 'as it was'],
  ['a range of letters', '==', map({ 'A-B': 'inside' }), 'A', 'as it was'],
  ['no map', '!=', map({}), 'A', 'as it was'],
  ['two entries for all others', '!=', map({ A: '1', B: '2' }), 'C', 'as it was'],
  [
    'the whole text',
    'IN_PATTERN',
    { REFERENCE_PATTERN_TARGET_VALUE: { pattern: 'B|AB', value: 'P' } },
    'ABC',
    'as it was',
  ],
  ['a pattern', 'IN_PATTERN', { REFERENCE_PATTERN_TARGET_VALUE: { pattern: 'B|AB', value: 'P' } }, 'AB', 'P'],
  [
    'no pattern at all',
    'IN_PATTERN',
    { REFERENCE_PATTERN_TARGET_VALUE: { pattern: '(', value: 'P' } },
    'AB',
    'as it was',
  ],
])('a default for %s', (_, operator, more, tipe, expected) => {
  // The zone is stored as '007' and asked for as '7', so numbers must be compared by their numeric
  // value.
  const panel = panelWith([rule('DEFAULT', operator, more)], [{ number: '007', tipe, area: 'as it was' }]);
  expect(run(panel, 'defaultRules', '7').zone_informations![0].area).toBe(expected);
});

test('a default leaves a value that is right already, and asks its conditions', () => {
  const zones = () => [{ number: '1', tipe: 'A', area: '01' }];
  // The type A would give '02', but '01' already fits the pattern of two digits and therefore
  // stays.
  const skips = rule('DEFAULT', '==', { ...map({ A: '02' }), SKIP_IF_VALID: true });
  expect(run(panelWith([skips], zones(), {}, String.raw`\d\d`), 'defaultRules', 1).zone_informations![0].area).toBe(
    '01',
  );
  const CONDITIONAL_REFERENCES = [{ OPERATOR: '==', REFERENCE_FIELD: 'CONCEPTS.system_options.mode', ...list('H') }];
  const asks = rule('DEFAULT', '==', { ...map({ A: '02' }), CONDITIONAL_REFERENCES });
  expect(run(panelWith([asks], zones(), { mode: 'N' }), 'defaultRules', 1).zone_informations![0].area).toBe('01');
  expect(run(panelWith([asks], zones(), { mode: 'H' }), 'defaultRules', 1).zone_informations![0].area).toBe('02');
});

test('without a number the open items are meant', () => {
  // Zone 6 has the same type as the others and stays empty only because it isn't open.
  const zones = [2, 5, 6].map((number) => ({ number, tipe: 'A', area: '', isOpen: number !== 6 }));
  const panel = run(panelWith([rule('DEFAULT', '==', map({ A: 'x' }))], zones), 'defaultRules');
  expect(panel.zone_informations!.map(({ area }) => area)).toEqual(['x', 'x', '']);
});

test('an override replaces what is shown of a field, and back', () => {
  const choice = { DISPLAY: { NAME: 'Place' }, VALUES: { Cellar: 'C' } };
  const text = { DISPLAY: { NAME: 'Area' } };
  const panel = panelWith(
    [rule('OVERRIDE_FIELD', '==', map({ A: choice, N: text }), 'CONCEPTS.system_options.mode')],
    [],
    { mode: 'A' },
  );
  expect(run(panel, 'overrideFieldRules').getFieldMeta('zone_informations', 'area')).toMatchObject(choice);
  panel.system_options!.mode = 'N';
  const meta = run(panel, 'overrideFieldRules').getFieldMeta('zone_informations', 'area')!;
  // The description for N has no VALUES, so those of the first override must be gone and not be
  // merged with it.
  expect([meta.DISPLAY.NAME, meta.VALUES]).toEqual(['Area', undefined]);
});

test('a field is hidden as long as any of its rules says so, for each item by itself', () => {
  // With mode Y only the first rule can hide, which concerns zone 1 with its type A. With mode N
  // the second one hides both zones, although the first still doesn't apply to zone 2.
  const rules = [rule('HIDE', '==', list('A')), rule('HIDE', '!=', list('Y'), 'CONCEPTS.system_options.mode')];
  const zones = [
    { number: '1', tipe: 'A' },
    { number: '2', tipe: 'B' },
  ];
  const panel = panelWith(rules, zones, { mode: 'Y' });
  const hidden = (number: number) => {
    run(panel, 'hideRules', number);
    return panel.getFieldSessionProperty('zone_informations', 'area', 'hiddenByRule', number);
  };
  expect([hidden(1), hidden(2)]).toEqual([true, false]);
  panel.system_options!.mode = 'N';
  expect([hidden(1), hidden(2)]).toEqual([true, true]);
});

// With != a value has to lie outside every range: 7 is in neither, while 3 is in the first and 15
// in the second. '1-X' is no range of numbers, so it doesn't contain 3 and the field is disabled.
test.each([
  ['7', '1-5,10-20', true],
  ['3', '1-5,10-20', false],
  ['15', '1-5,10-20', false],
  ['3', '1-X', true],
])('outside all ranges: %s of %s', (tipe, REFERENCE_VALUES_RANGE, isDisabled) => {
  const panel = panelWith([rule('DISABLE', '!=', { REFERENCE_VALUES_RANGE })], [{ number: '1', tipe }]);
  run(panel, 'disableRules', 1);
  expect(panel.getFieldSessionProperty('zone_informations', 'area', 'disabledByRule')).toBe(isDisabled);
});

test('a rule that leads nowhere is dropped; one with several references is watched at each', () => {
  const parts = [
    { OPERATOR: '==', REFERENCE_FIELD: 'ITEM.tipe', ...list('A') },
    { OPERATOR: '==', REFERENCE_FIELD: 'CONCEPTS.system_options.mode', ...list('H') },
  ];
  const several = { TYPE: 'HIDE', MULTI_REFERENCE: parts, MULTI_REFERENCE_OPERATOR: 'AND' };
  // The path 'ITEM' names no field, so of these two rules only the second is kept.
  const panel = panelWith([rule('HIDE', '==', list('A'), 'ITEM'), several], [{ number: '1', tipe: 'A' }], {
    mode: 'N',
  });
  const { referenceGroups, targetGroups } = panel.session.panelDefRules!;
  expect(targetGroups.zone_informations!.area.hideRules).toHaveLength(1);
  expect([referenceGroups.zone_informations!.tipe, referenceGroups.system_options!.mode]).toMatchObject([
    { hideRules: [{ TYPE: 'HIDE' }] },
    { hideRules: [{ TYPE: 'HIDE' }] },
  ]);
  // The type A fulfils the first part, but the mode is N and not H. As the parts are joined by
  // AND, the area stays visible.
  run(panel, 'hideRules', 1);
  expect(panel.getFieldSessionProperty('zone_informations', 'area', 'hiddenByRule', 1)).toBe(false);
});
