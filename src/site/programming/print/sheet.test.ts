/*
 * Checks the printed sheet against a panel of the programming test cloud, and the contact texts of
 * zones directly through `zoneLines`. The panel is loaded once and shared, so an edit made in one
 * test is still there in the next. That does not disturb the others, as printing reads the stored
 * values.
 */
import type { ConceptKey } from '@/common/config/panel-concepts';
import type { Panel } from '@/common/programming/panel';
import { programmingCloud } from '@/common/programming/testing';
import { beforeAll, expect, test } from 'vitest';
import { zoneLines } from './item-rows';
import { printedConcepts, sectionsOf } from './sheet';

const ALL = { mayReveal: true, maySeeRemoteKey: true, hasPrivateDoors: true };
let panel: Panel;
beforeAll(async () => {
  panel = await (await programmingCloud()).loadPanel(5001);
});

/**
 * Takes the first section with this title; without a title, the first section that has none. An
 * unknown title gives an empty object, which is how a test sees that something is not printed.
 */
const rowsOf = (concept: ConceptKey, title?: string, rights = ALL) =>
  Object.fromEntries(sectionsOf(panel, concept, rights).find((one) => one.title === title)?.rows ?? []);

test('a backup is printed completely, the current programming only with the concepts of full programming', () => {
  const keys = (isBackup: boolean) => printedConcepts(panel.conceptsWithDisplay, isBackup).map(({ key }) => key);
  expect(keys(false)).not.toContain('user_codes');
  expect(keys(true)).toContain('user_codes');
  expect(keys(true)).not.toContain('system_area_information');
  expect(sectionsOf(panel, 'area_informations', ALL)[0].rows).toContainEqual(['Area Schedules', 'N']);
});

// Compares the first output with the last: the same concept, but the rules hide the serial number
// for one item only.
test('values are printed in words, without the fields that a rule hides for this item', () => {
  expect(rowsOf('communication_paths', 'Communication Path 01')).toMatchObject({ 'Path Type': 'Primary' });
  const fields = sectionsOf(panel, 'output_informations', ALL).map(({ rows }) => rows.map(([name]) => name));
  expect(fields[0]).not.toContain('Serial Number');
  expect(fields.at(-1)).toContain('Serial Number');
});

// The section is titled with the stored name, so the new name finds nothing and the old one still
// finds the zone.
test('unsent edits are not printed', () => {
  const zone = panel.zone_informations![4];
  const before = zone.name;
  zone.name = 'NOT SENT';
  expect(rowsOf('zone_informations', 'NOT SENT')).toEqual({});
  expect(rowsOf('zone_informations', before as string)).toMatchObject({ 'Zone Number': '005' });
});

test('a key fob is printed with the buttons that it has', () => {
  const titles = sectionsOf(panel, 'keyfobs', ALL).map(({ title }) => title);
  expect(titles.join(' ')).toBe('Key Fob 001 TOP RIGHT LEFT BOTTOM Key Fob 002 TOP BOTTOM Key Fob 003 TOP');
});

// Each row withdraws one right from `ALL` and expects the mask in place of the key.
test.each([
  ['App Key', 'northstar', { mayReveal: false }],
  ['Remote Key', 'K5001', { maySeeRemoteKey: false }],
])("users who may not see the %s don't get it on paper", (name, key, rights) => {
  const printedFor = (more: object) => rowsOf('remote_options', undefined, { ...ALL, ...more })[name];
  expect([printedFor({}), printedFor(rights)]).toEqual([key, '••••••']);
});

// The first two digits choose the list of contacts. Kind 02 has no list, so only its contact 0
// prints something. The line about normally open depends on the contact alone, so it appears even
// where the contact has no text.
test.each([
  ['01000001', '1', 'External'],
  ['08000001', '1', 'Internal (Contact 2)'],
  ['08000001', '2', 'Contact 3'],
  ['02000001', '0', '0'],
  ['02000001', '1', ''],
])('sensor %s with contact %s prints "%s"', (serial_no, contact_no, words) => {
  const lines = zoneLines({ wireless: 'Y', serial_no, contact_no }, () => '');
  expect(lines).toContainEqual(['Contact Internal/External', words]);
  expect(lines.some(([name]) => name === 'Contact Normally Open')).toBe(contact_no !== '0');
});
