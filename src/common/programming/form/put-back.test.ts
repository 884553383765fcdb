/*
 * Tests that putting a choice back also restores the values that it had replaced in other fields.
 * Panels come from a test cloud, and the entity is mounted without any fields, as its rules alone
 * make other fields follow. The tests write to the item directly while the page is mounted,
 * because the watchers end with it.
 */
import { mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { expect, test } from 'vitest';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { applyEdits, editsOfItem } from '../item-edits';
import type { Panel } from '../panel';
import { programmingCloud } from '../testing';
import type { Item } from '../types';
import PanelEntity from './panel-entity.vue';

const MAIN_LODGE = 5001;
const O_NEIL_HOME = 5013;

/** Opens the form of the first item that fits, or of the record. */
async function open(panelId: number, concept: ConceptKey, fits: Item = {}) {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(panelId, [concept, 'system_options']);
  const value = panel[concept as 'zone_informations'] as Item | Item[];
  const isFitting = (item: Item) => Object.entries(fits).every(([field, wanted]) => item[field] === wanted);
  const item = Array.isArray(value) ? value.find(isFitting)! : value;
  return { panel, item, page: draw(panel, concept, item) };
}
const draw = (panel: Panel, concept: ConceptKey, entity: Item) =>
  mount(PanelEntity, { props: { panel, concept, entity }, global: { plugins: [Quasar as never] } });

/**
 * Each row names the panel, the concept, the item to find, the field to change, and the values it
 * passes through before its first one returns.
 */
const CHOICES: [number, ConceptKey, Item, string, unknown[]][] = [
  [MAIN_LODGE, 'zone_informations', { tipe: 'NT' }, 'tipe', ['DY', 'FI', 'IN']],
  [O_NEIL_HOME, 'zone_informations', { wireless: 'Y' }, 'wireless', ['N']],
  [MAIN_LODGE, 'device_informations', { comm_type: 'W' }, 'comm_type', ['K', 'N']],
  [MAIN_LODGE, 'device_informations', { comm_type: 'W' }, 'tipe', ['4', '2']],
  [O_NEIL_HOME, 'communication', {}, 'com_type', ['6', '1', '8']],
];

test.each(CHOICES)('on panel %i, %s %o is as it was when %s was put back', async (id, concept, fits, field, others) => {
  const { panel, item, page } = await open(id, concept, fits);
  const first = item[field];
  // A record has no number, so its whole concept is asked; for an item, the edits in its list are
  // counted.
  const isEdited = () => (item.number === undefined ? panel.isDirty(concept) : panel.changesOf(concept) > 0);
  for (const other of others) {
    item[field] = other;
    expect(isEdited()).toBe(true);
  }
  // After several detours, the values to restore are those from the first choice, not those that
  // the last detour replaced.
  item[field] = first;
  expect(editsOfItem(panel, concept, item).fields).toEqual({});
  page.unmount();
});

const ZONE = { tipe: 'NT' }; // only a Day zone sets the chime, both types set the message
test.each<[string, (zone: Item, panel: Panel) => void, Item]>([
  ['an edit made with the other choice stays', (zone) => (zone.chime_snd = '3'), { chime_snd: '3' }],
  ['what a colleague changed meanwhile is no edit', changeByColleague, {}],
])('%s', async (_, meanwhile, expected) => {
  const { panel, item, page } = await open(MAIN_LODGE, 'zone_informations', ZONE);
  item.tipe = 'DY';
  meanwhile(item, panel);
  // A chime of 3 differs from what the choice wrote, so it counts as typed and stays. The
  // colleague's message is taken from the panel, as the value remembered from before was no edit.
  item.tipe = 'NT';
  expect(editsOfItem(panel, 'zone_informations', item).fields).toEqual(expected);
  page.unmount();
});
function changeByColleague(zone: Item, panel: Panel): void {
  // The type sets this field too, so bringing back the remembered value would look like an edit
  // that undoes the colleague's.
  const now = panel.pristine.zone_informations!.map((one) =>
    one.number === zone.number ? { ...one, do_act_msg: 'T' } : one,
  );
  panel.mergeConcept('zone_informations', structuredClone(now));
}

test('a new zone also gets its values back', async () => {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(MAIN_LODGE, ['zone_informations', 'system_options']);
  const zone = await panel.newItem('zone_informations');
  const page = draw(panel, 'zone_informations', zone);
  // The type goes first, as its defaults are written at once and could replace the values typed
  // next.
  Object.assign(zone, { tipe: 'NT' });
  Object.assign(zone, { do_act_msg: 'T', chime_snd: '2' });
  const first = { ...zone };
  // The panel has no stored version of a new zone, so what comes back must have been remembered
  // during these changes.
  for (const tipe of ['DY', 'FI', 'NT']) zone.tipe = tipe;
  expect(zone).toEqual(first);
  page.unmount();
});

test('a zone has an area as long as its type is armed with one', async () => {
  const { item, page } = await open(O_NEIL_HOME, 'zone_informations', { tipe: 'FI' });
  const areas = ['NT', 'FI', 'EX', 'EM'].map((tipe) => {
    item.tipe = tipe;
    return item.area_list;
  });
  expect(areas).toEqual(['01', '--', '01', '--']);
  Object.assign(item, { tipe: 'NT', area_list: '02' });
  // Night and Day both take an area, so the typed 02 must not fall back to 01.
  item.tipe = 'DY';
  expect(item.area_list).toBe('02');
  page.unmount();
});

test('after another sign-in, the stored choice brings the stored values back', async () => {
  const before = await open(MAIN_LODGE, 'zone_informations', ZONE);
  before.item.tipe = 'DY';
  const edits = editsOfItem(before.panel, 'zone_informations', before.item);
  before.page.unmount();
  const { panel, item, page } = await open(MAIN_LODGE, 'zone_informations', ZONE);
  applyEdits(panel, edits);
  // Night is what the panel stores, so the stored zone can supply the other values even if this
  // page remembers no earlier choice.
  item.tipe = 'NT';
  expect(panel.changesOf('zone_informations')).toBe(0);
  page.unmount();
});
