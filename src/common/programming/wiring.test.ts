/*
 * Checks the rules in `wiring.ts` against panels built from the definitions of the cloud, by model
 * and firmware. The first tables ask a panel or `limitsOf` directly and compare the answers as
 * short texts. The last two tests mount the form on an item, assign fields as a user would, and
 * read what the other fields have become.
 */
import type { ConceptKey } from '@/common/config/panel-concepts';
import { copy } from '@/common/lib/model';
import { mount } from '@vue/test-utils';
import { expect, test } from 'vitest';
import { definitionOf } from '../../../cloud/panels/definitions';
import { toDefinition } from './definitions';
import PanelEntity from './form/panel-entity.vue';
import type { Wiring } from './numbering';
import { Panel } from './panel';
import type { Item } from './types';
import { limitsOf } from './wiring';

/**
 * Builds a panel without a cloud behind it. The concepts go in through `setConcept`, so a test can
 * give it a communication record or other devices that the rules look at.
 */
function panelOf(model: string, version: number, concepts: Partial<Record<ConceptKey, Item | Item[]>> = {}): Panel {
  const definition = toDefinition(copy(definitionOf(model, version)!));
  const panel = new Panel(null, model, version, undefined, definition);
  for (const [concept, value] of Object.entries(concepts)) panel.setConcept(concept as ConceptKey, value);
  return panel;
}

test.each<[string, ConceptKey, Record<number, Wiring>]>([
  ['ZQ580', 'zone_informations', { 1: 'either', 199: 'either', 500: 'bus' }],
  ['ZNL', 'zone_informations', { 1: 'wireless', 64: 'wireless' }],
  ['ZQ380', 'output_informations', { 6: 'wired', 450: 'wireless', 499: 'wireless', 500: 'bus' }],
  ['ZN40', 'output_informations', { 4: 'wired', 31: 'wireless', 44: 'wireless' }],
  ['SkyvaneV', 'output_informations', { 2: 'wired' }],
  ['ZQ580', 'device_informations', { 1: 'wired', 2: 'either', 16: 'either', 501: 'bus' }],
  ['ZNLP', 'device_informations', { 1: 'wired', 2: 'wireless' }],
])('the numbers of a %s in %s tell how they are connected: %o', (model, concept, expected) => {
  // `Object.keys` gives texts, so `wiringOf` is asked with '199' and not 199 here.
  const panel = panelOf(model, 214);
  const told = Object.keys(expected).map((number) => [number, panel.wiringOf(concept, number)]);
  expect(Object.fromEntries(told)).toEqual(expected);
});

const DEVICES = 'device_informations';
/**
 * Puts limits into one text: the labels, then "as" and the replacement if the stored value is not
 * possible. The labels keep the order of the definition, but the replacement is the first possible
 * code. So keypad 505 gives "Door,Zone Expander as 4", although Door is listed first.
 */
function offered(panel: Panel, field: string, device: Item): string {
  const { isAbsent, choices, value } = limitsOf(panel, DEVICES, field, device);
  return isAbsent ? 'nothing' : [Object.keys(choices ?? {}).join(), value].filter(Boolean).join(' as ');
}

test.each([
  ['ZQ580', 214, '09', 'Door,Fire,Keypad,Zone Expander'],
  ['ZQ580', 182, '09', 'Door,Fire,Keypad'],
  ['ZQ580', 214, '505', 'Door,Zone Expander as 4'],
  ['ZQ580', 192, '505', 'Door as 1'],
  ['ZQ580', 214, '501', 'Door,Zone Expander,V-Plex as 1'],
  ['ZQ380', 214, '501', 'V-Plex as 6'],
])('on a %s with firmware %i the keypad %s could be: %s', (model, version, number, types) => {
  expect(offered(panelOf(model, version), 'tipe', { number, tipe: '3' })).toBe(types);
});

// The stored way is always 'K', so "as" appears only where 'K' is impossible, as for an expander
// at 505 with firmware 214. Firmware 194 does not know 'N', which leaves no way at all, and
// `waysOf` falls back to 'K'.
test.each([
  [214, '09', 'a door', '1', 'Keypad Bus,Wireless,Network'],
  [194, '09', 'a door', '1', 'Keypad Bus,Wireless'],
  [182, '09', 'a door', '1', 'Keypad Bus'],
  [214, '01', 'the main keypad', '3', 'Keypad Bus'],
  [214, '505', 'a door', '1', 'GY Bus,Network'],
  [214, '505', 'an expander', '4', 'Network as N'],
  [194, '505', 'an expander', '4', 'GY Bus'],
  [214, '501', 'a V-Plex bus', '6', 'nothing'],
])('with firmware %i device %s, %s, is reached by: %4$s', (version, number, _, tipe, ways) => {
  expect(offered(panelOf('ZQ580', version), 'comm_type', { number, tipe, comm_type: 'K' })).toBe(ways);
});

test.each([
  ['ZN40', '7', '', ''],
  ['ZN40', '7', 'wireless', 'network'],
  ['ZN40', '7', 'door,wireless', 'network'],
  ['ZN40', '7', 'network', 'door,wireless'],
  // As older apps have left them: what is on can be turned off.
  ['ZN40', '7', 'wireless,network', 'door'],
  ['ZNL', '7', 'wireless', ''],
  ['ZNL', '1', 'wireless', 'network'],
])('on a %s that reports by %s a device with %s on can have no: %s', (model, com_type, on, locked) => {
  // Device 03 is already on the network. That locks the switch of device 05 only if `com_type` is
  // '1', as in the last row; with '7' it does not count.
  const others = [{ number: '03', network: 'Y' }];
  const panel = panelOf(model, 214, { communication: { com_type }, [DEVICES]: others });
  const fields = ['door', 'wireless', 'network'];
  const device = {
    number: '05',
    ...Object.fromEntries(fields.map((field) => [field, on.includes(field) ? 'Y' : 'N'])),
  };
  expect(fields.filter((field) => limitsOf(panel, DEVICES, field, device).isLocked).join()).toBe(locked);
});

/** An item whose form is open. */
function opened(model: string, concept: ConceptKey, item: Item): Item {
  // The entity is read back from the panel, and the form gets that same object. The tests must
  // change this one and not the literal they passed in.
  const panel = panelOf(model, 214, { [concept]: [item] });
  const [entity] = panel[concept as 'zone_informations']!;
  mount(PanelEntity, { props: { panel, concept, entity } });
  return entity;
}

test('what a corrected number does not allow goes back to what it does, and comes again on the way to another', () => {
  const bus = opened('ZQ580', DEVICES, { isNew: true, number: '501', tipe: '6', comm_type: 'K' });
  const becomes = (number: string) => {
    bus.number = number;
    return `${String(bus.tipe)}${String(bus.comm_type)}`;
  };
  // Each number is judged from the item as it was at 501, not from the previous result. So 601
  // brings back type 6 after 9 had made it 3. There is no await: the form has to adapt the item at
  // once.
  expect(['9', '60', '601', '505', '9'].map(becomes)).toEqual(['3K', '3K', '6K', '4N', '3K']);
  // A type chosen by hand ends that memory. The next number starts from the door, which 601
  // allows, so type 6 does not return.
  bus.tipe = '1';
  expect(becomes('601')).toBe('1K');
});

test('a serial number goes with the connection that it was for', () => {
  const output = opened('ZN40', 'output_informations', {
    isNew: true,
    number: '041',
    wireless: 'Y',
    serial_num: '02001234',
  });
  const renumbered = (number: string) => {
    output.number = number;
    return [output.wireless, output.serial_num];
  };
  // Number 4 is wired, so the switch goes off and the serial number is cleared. Number 42 is
  // wireless like 41, and both come back.
  expect(renumbered('4')).toEqual(['N', '']);
  expect(renumbered('42')).toEqual(['Y', '02001234']);

  const device = opened('ZN40', DEVICES, { number: '05', wireless: 'Y', network: 'N', serial_num: '02001234' });
  // A name says nothing about the connection, so it must leave the serial number alone.
  device.name = 'HALL';
  expect(device.serial_num).toBe('02001234');
  device.wireless = 'N';
  expect(device.serial_num).toBe('');
});
