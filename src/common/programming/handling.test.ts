/*
 * Checks what handlingOf answers for items of several panels, by turning each answer into a short
 * text and comparing that. The table is grouped by panel, so one loaded panel serves all its rows.
 * The system options are loaded with it because the rules for zones and areas fall back to them. A
 * second test passes other options or changes the panel's version, to reach answers that the table
 * doesn't.
 */
import type { ConceptKey } from '@/common/config/panel-concepts';
import { expect, test } from 'vitest';
import { type Handling, handlingOf } from './handling';
import { programmingCloud } from './testing';
import type { Item } from './types';

type Row = [what: string, concept: ConceptKey, item: Item, handling: string, hasCodes?: boolean];

/**
 * False parts are filtered out, so an item that can be neither deleted nor changed gives a text
 * that begins with the semicolon. isOfHost is left out, which is why a zone of the host panel
 * expects the same text as a feature key.
 */
const describe = ({ isDeletable, isEditable, addedBy }: Handling) =>
  `${[isDeletable && 'deleted', isEditable && 'changed'].filter(Boolean).join(', ')}; added by ${addedBy}`;
const USUAL = 'deleted, changed; added by us';
const AT_PANEL = 'deleted, changed; added by nobody';
const FIXED = '; added by nobody';

const CASES: Readonly<Record<number, readonly Row[]>> = {
  5001: [
    ['a zone', 'zone_informations', { number: '007' }, USUAL],
    ['a schedule', 'time_schedules', { number: '001' }, USUAL],
    ['a communication path', 'communication_paths', { number: '01' }, USUAL],
    ['a profile', 'profiles', { number: '001' }, USUAL],
    ['a profile managed elsewhere', 'profiles', { number: '006', linked_profile_id: 7 }, '; added by us'],
    ['a user whose code is stored', 'user_codes', { code: '****' }, 'deleted, changed; added by the cloud', true],
    ['a user whose code is not stored', 'user_codes', { code: '****' }, AT_PANEL],
    ['a user whose code was typed here', 'user_codes', { code: '4711' }, USUAL],
    ['a feature key', 'feature_keys', {}, FIXED],
    ['the capabilities', 'capabilities', {}, FIXED],
    ['an area', 'area_informations', { number: '01' }, USUAL],
    ['a card format', 'card_formats', { number: '8' }, USUAL],
  ],
  5006: [
    ['a Z-Wave device', 'zwave_setups', { number: '1' }, FIXED],
    ['a favorite', 'favorites', { number: '001' }, FIXED],
    ['a schedule of a favorite', 'favorite_schedules', { number: '4' }, USUAL],
  ],
  5009: [
    ['a zone of the host panel', 'zone_informations', { number: '008' }, FIXED],
    ['a zone of the communicator', 'zone_informations', { number: '201' }, USUAL],
    ['a zone that only some communicators have', 'zone_informations', { number: '204' }, AT_PANEL],
  ],
  5011: [
    ['a wired zone', 'zone_informations', { number: '004' }, USUAL],
    ['a Z-Wave sensor', 'zone_informations', { number: '005' }, AT_PANEL],
    ['a wireless zone', 'zone_informations', { number: '021' }, USUAL],
  ],
};

test.each(Object.entries(CASES))('panel %s: what can be deleted, changed and added again', async (id, rows) => {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(Number(id), ['system_options']);
  // The label stands on both sides so that a failure names its row. Rows without hasCodes pass
  // undefined, and a starred code then counts as added by nobody.
  for (const [what, concept, item, handling, hasCodes] of rows)
    expect([what, describe(handlingOf(panel, concept, item, { hasCodes }))]).toEqual([what, handling]);
});

test('the areas of a fixed arming mode, the eighth card format of old firmware, and zones before the bus was chosen', async () => {
  const { loadPanel } = await programmingCloud();
  const large = await loadPanel(5001, ['system_options']);
  const area = { number: '01' };
  const options = { arm_mode: 'A' };
  // The options given here win over the panel's own, under which the table expects the same area
  // to be deletable.
  expect(handlingOf(large, 'area_informations', area, { options }).isDeletable).toBe(false);
  // Must be set before the next call, as the table expects format 8 to be editable with the
  // version that was loaded.
  large.panel_version = '191';
  expect(describe(handlingOf(large, 'card_formats', { number: '8' }))).toBe(FIXED);
  const communicator = await loadPanel(5009, ['system_options']);
  const before = { options: { kpad_input: 'N' } };
  // Zone 4 on the host's bus would be added by nobody, since it is not among 201 to 203. The usual
  // handling therefore shows that these options put the panel off that bus.
  expect(describe(handlingOf(communicator, 'zone_informations', { number: '004' }, before))).toBe(USUAL);
});
