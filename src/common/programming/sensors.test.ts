/*
 * Checks how zone serial numbers lead to contacts, which serial numbers are accepted, and which
 * report intervals are offered. The contact tests build a panel in memory, change one zone through
 * zoneSerialNumChange, then read both the zone and the shared alerts list, which has to be empty
 * before each case.
 */
import { validate } from '@/common/forms/rules';
import { alerts } from '@/common/ui/alerts';
import { beforeEach, expect, test } from 'vitest';
import { toDefinition } from './definitions';
import { Panel } from './panel';
import type { Item } from './types';
import { serialRulesOf, supervisionOf, zoneSerialNumChange } from './sensors';

/**
 * getZoneDefaults reads PLACEHOLDER as the range of zone numbers, in which type 07 looks for the
 * zones just before its own.
 */
const NUMBERS = { DISPLAY: { isArray: true }, number: { DISPLAY: { PLACEHOLDER: '1-100', ZEROPAD: 3 } } };
function panelOf(zone_informations: Item[]): Panel {
  const definition = toDefinition({ panel_def: { CONCEPTS: { zone_informations: NUMBERS } } });
  const panel = new Panel(null, 'ZQ580', 212, undefined, definition);
  panel.setConcept('zone_informations', zone_informations);
  return panel;
}
beforeEach(() => {
  alerts.length = 0;
});

const DIFFER = 'Contacts must be different.';
// The span counts from lowest to highest number: 21 to 24 is 3 and fits four contacts, 21 to 25 is
// 4 and doesn't. When all contacts are taken, that message wins even if the span is too wide as
// well, as for zone 20.
test.each([
  // others with the serial number, by their contacts; the zone that gets it too; its contact, or why it can't
  ['01', { 11: '0' }, 12, '1'],
  ['01', { 11: '0' }, 13, 'must be sequential.'],
  ['01', { 11: '0', 12: '1' }, 13, DIFFER],
  ['08', { 21: '0', 22: '1' }, 24, '2'],
  ['08', { 21: '0', 22: '1' }, 25, 'within 4 sequential zone numbers.'],
  ['08', { 21: '0', 22: '1', 23: '2', 24: '3' }, 20, DIFFER],
  ['07', {}, 5, '0'],
  ['07', { 4: '0' }, 5, '1'],
  ['03', {}, 5, '1'],
  ['02', {}, 5, '0'],
])('a sensor of type %s that is also zones %o becomes zone %i', (kind, others, number, outcome) => {
  const serial_no = `${kind}123456`;
  const zones = Object.entries(others).map(([one, contact_no]) => ({
    number: one.padStart(3, '0'),
    serial_no,
    contact_no,
  }));
  // "x" is no contact of any sensor, so a contact in the result must have been assigned.
  const panel = panelOf([...zones, { number: String(number), serial_no, contact_no: 'x', wireless: 'Y' }]);
  const zone = panel.zone_informations!.find((one) => Number(one.number) === number)!;
  zoneSerialNumChange(panel, zone);
  // One character is a contact, anything longer is part of the alert's text.
  const isTaken = outcome.length === 1;
  expect([zone.serial_no, zone.contact_no]).toEqual(isTaken ? [serial_no, outcome] : ['', 'x']);
  expect(alerts).toHaveLength(isTaken ? 0 : 1);
  expect(alerts.at(0)?.text ?? outcome).toContain(outcome);
});

// The largest number of twenty bits is 1048575, so A1048576 is the first one refused.
test.each([
  ['wireless', '01004711 09004711 13004711', '05004711 00000000 A0000810 0200471'],
  ['wired to a V-Plex bus', 'A0000000 00999999 A1048575 A1039999', 'A1048576 A1050000 A2000000 B0000001 A104857'],
])('a zone that is %s takes the serial numbers %s, and refuses %s', (how, taken, refused) => {
  const panel = panelOf([]);
  panel.setConcept('device_informations', [{ number: '801', tipe: '6', hy_number: 801 }]);
  const rules = serialRulesOf(panel, { number: '810', wireless: how === 'wireless' ? 'Y' : 'N' })!;
  // Keeps what fails, in order, so one comparison covers both lists.
  const wrong = `${taken} ${refused}`.split(' ').filter((serial) => Object.keys(validate(serial, rules)).length);
  expect(wrong.join(' ')).toBe(refused);
});

// 15200000 is the lowest serial number of the quick range.
test.each([
  ['a Night zone', { tipe: 'NT', serial_no: '01004711' }, false],
  ['a Fire zone', { tipe: 'FI', serial_no: '06004711' }, true],
  ['an output', { serial_num: '02004711' }, false],
  ['an output that was made for it', { serial_num: '15200000' }, true],
])('%s can be made to report every three minutes: %3$s', (_, item, isQuick) => {
  expect('3 min' in supervisionOf(item)).toBe(isQuick);
});
