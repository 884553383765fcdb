/*
 * Checks how a panel's arming mode decides whether it is armed by areas, and which areas a zone
 * can be in. `panelOf` builds a panel with only the two concepts that matter here, and the tables
 * vary its options, areas and model.
 */
import { expect, test, afterEach } from 'vitest';
import { areaChoices, armsByAreas } from './arming';
import { toDefinition } from './definitions';
import { providePanelServices } from './panel-services';
import { Panel } from './panel';
import type { Item } from './types';

// The services are shared by the whole module, so one test's system would otherwise leak into the
// next.
afterEach(() => providePanelServices({ systemOf: () => undefined }));

function panelOf(model: string, system_options?: Item, area_informations?: Item[]): Panel {
  const definition = toDefinition({ panel_def: { CONCEPTS: { area_informations: { DISPLAY: { isArray: true } } } } });
  const panel = new Panel(7, model, 212, undefined, definition);
  panel.setConcept('system_options', system_options);
  panel.setConcept('area_informations', area_informations);
  return panel;
}

// A known `arm_mode` wins: "A" gives false although the record says AREA. Only without a mode does
// the record decide.
test.each([
  ['a panel that has never connected', { arm_mode: 'N' }, null, true],
  ['one whose way of arming was just changed', { arm_mode: 'A' }, 'AREA', false],
  ['one whose options were not read', undefined, 'AREA', true],
  ['one whose options the cloud does not know', { arm_mode: null }, 'HSA', false],
])('%s is asked for areas by what is known of it', (_, options, arming_system, expected) => {
  providePanelServices({ systemOf: () => ({ panels: [{ arming_system }] }) as never });
  expect(armsByAreas(panelOf('ZN40', options))).toBe(expected);
});

// Names are compared after trimming, so "SHOP" and "SHOP " both get their number.
test.each([
  ['ZN40', { arm_mode: 'H' }, [], 'PERIMETER,INTERIOR,BEDROOMS'],
  ['ZN40', { arm_mode: 'N' }, [], 'AREA 1'],
  ['ZN40', {}, undefined, 'PERIMETER,INTERIOR'],
  ['ZQ580', {}, undefined, 'AREA 1'],
  ['ZQ580', { arm_mode: 'N' }, ['SHOP', 'STORE', 'SHOP ', ''], 'SHOP (1),STORE,SHOP (3),Area (4)'],
])('a zone of a %s with %o and areas %o can be in %s', (model, options, own, names) => {
  const areas = own?.map((name, place) => ({ number: `0${place + 1}`, name }));
  expect(
    areaChoices(panelOf(model, options, areas))
      .map(({ label }) => label)
      .join(),
  ).toBe(names);
});
