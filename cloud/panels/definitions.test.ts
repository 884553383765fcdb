/*
 * Checks the definitions of each model against the rules that forms rely on, then the firmware in
 * which single fields appear, the choice of the newest definition and the number patterns.
 * faultsOf yields faults as text instead of stopping at the first, so one failed run names the
 * versions and fields concerned together.
 */
import { expect, test } from 'vitest';
import { numberRangeToCSV } from '@/common/lib/slots';
import { definitionOf, definitionOptions, highestDefinitionOf } from './definitions';
import type { Field, Override } from './fields';
import { MODELS } from './models';
import { patternOfRange } from './range-pattern';

type Concept = Record<string, Field> & { DISPLAY: { isArray: boolean; FULL: string } };
type Concepts = Record<string, Concept>;

/**
 * Throws if the model has no definition for the version, so a gap fails the test instead of
 * passing as empty.
 */
const conceptsOf = (model: string, version: number) =>
  definitionOf(model, version)!.panel_def.CONCEPTS as unknown as Concepts;

/** Lists for which full programming has no form. */
const WITHOUT_A_FORM = /^(favorites|.*schedules|user_codes|profiles|zwave_setups|holiday_dates)$/;

/**
 * A default is checked as text, and an empty or absent one is skipped. The pattern is wrapped in a
 * group between the anchors so that they hold for each alternative: '^a|b$' would also take 'ax'.
 */
function* faultsOf(concepts: Concepts, { DISPLAY, VALUES, RULES = [] }: Field): Generator<string> {
  const { PATTERN, Default_Value, MAXLENGTH = Infinity } = DISPLAY;
  const text = String(Default_Value ?? '');
  if (VALUES && text && !Object.values(VALUES).includes(Default_Value!)) yield 'default is no choice';
  if (PATTERN && text && !new RegExp(`^(?:${PATTERN})$`).test(text)) yield 'default does not fit the pattern';
  if (text.length > MAXLENGTH) yield 'default is too long';

  for (const rule of RULES) {
    for (const { REFERENCE_FIELD = '' } of rule.MULTI_REFERENCE ?? [rule]) {
      const [place, concept, field] = REFERENCE_FIELD.split('.');
      // A rule can read another concept only if that is a single record; in a list it would be
      // unclear which one is meant. References that do not begin with CONCEPTS are let through.
      const isThere = concepts[concept]?.DISPLAY.isArray === false && field in concepts[concept];
      if (place === 'CONCEPTS' && !isThere) yield `rule refers to ${REFERENCE_FIELD}, which is not in a single record`;
    }
    // Clients never undo an override, so each one must contain all properties.
    const overrides = rule.TYPE === 'OVERRIDE_FIELD' ? Object.values(rule.REFERENCE_VALUES_MAP!) : [];
    for (const override of overrides as Override[])
      if (Object.keys(DISPLAY).some((key) => !(key in override.DISPLAY))) yield 'override leaves something out';
  }
}

test.each(Object.keys(MODELS))('the definitions of %s have no faults', (model) => {
  // The versions listed for ZQ580 are tried on each model, so each model needs a definition for
  // all of them. A fault reads like '183 profiles.number: default is too long'.
  const faults = definitionOptions().large.MODELS.ZQ580.VERSIONS.flatMap((version) => {
    const concepts = conceptsOf(model, version);
    return Object.entries(concepts).flatMap(([name, { DISPLAY, ...fields }]) => [
      ...(DISPLAY.isArray && DISPLAY.FULL === 'Y' && WITHOUT_A_FORM.test(name) ? [`${name} has no form`] : []),
      ...Object.entries(fields).flatMap(([key, field]) =>
        [...faultsOf(concepts, field)].map((fault) => `${version} ${name}.${key}: ${fault}`),
      ),
    ]);
  });
  expect(faults).toEqual([]);
});

test.each([
  ['ZQ580', 'device_informations.private_door', [202, 599, 702], [201, 600, 701]],
  ['ZQ380', 'card_formats.number', [183, 683], [182, 682]],
  ['ZQ580', 'profiles.inactivuad', [172, 672], [171, 671]],
  ['ZNLP', 'output_schedules.number', [171, 671], [108, 600, 670]],
  ['ZNLP', 'zone_informations.wireless', [183, 600], [182]],
  ['ZN40', 'system_options.weather', [108, 599], [600]],
  ['ZN40', 'system_options.weather_in', [600], [599]],
  ['ZN40', 'system_reports.chk_in_prt', [182, 683], [181, 682]],
  ['SkyvaneV', 'system_options.kpad_input', [193, 693], [192, 692]],
])('%s has %s only with the firmware that brought it', (model, path, having, lacking) => {
  const [concept, field] = path.split('.');
  // A missing concept counts like a missing field, which the row for output_schedules needs. Most
  // rows sit on both sides of a boundary: 172 has inactivuad and 171 does not, 672 has it and 671
  // does not.
  const has = (version: number) => conceptsOf(model, version)[concept]?.[field] !== undefined;
  expect(having.filter((version) => !has(version))).toEqual([]);
  expect(lacking.filter(has)).toEqual([]);
});

test('the newest definition is for the requested model, domestic or international', () => {
  expect(highestDefinitionOf('Twinvane', false)).toMatchObject({
    firmwareVersion: 214,
    hardwareProperties: { Model: 'Twinvane', Family: 'ZN20' },
  });
  // The second argument asks for international firmware.
  expect(highestDefinitionOf('ZQ580', true)?.firmwareVersion).toBe(712);
  expect(definitionOf('Video Only', 212)).toBeUndefined();
});

test.each(['1-9', '1-64', '0-240', '1-6, 450-474, 480-999', '31-34, 41-44', '1-9999', '1, 10, 100'])(
  'the pattern of %s takes these numbers and no others',
  (range) => {
    const pattern = new RegExp(`^${patternOfRange(range)}$`);
    // Runs from 0 to 10099, past the end of '1-9999', so a pattern that wrongly took five digits
    // would show.
    const taken = Array.from({ length: 10_100 }, (_, number) => number).filter((number) =>
      pattern.test(String(number)),
    );
    expect(taken).toEqual(numberRangeToCSV(range));
    // Leading zeros must be accepted, because fields pad their numbers: for '1-64' this tries
    // '0064'.
    expect(pattern.test(`00${taken.at(-1)}`)).toBe(true);
  },
);
