import { toDefinition } from '@/common/programming/definitions';
import { conceptsFor, type Needs } from '@/common/programming/needs';
import { Panel } from '@/common/programming/panel';
import { panelEntryOf } from '@/common/programming/gate';
import { programmingCloud } from '@/common/programming/testing';
import type { LoadedPanel } from '@/common/systems/control-system-model';
import { expect, test } from 'vitest';
import { effectScope } from 'vue';
import { correctType, typesFor, waysFor } from './device-options';
import { areasOf, hasWiredZones, useZone } from './zones';

const panelOf = (model: string, version = 212) =>
  new Panel(null, model, version, undefined, toDefinition({ panel_def: { CONCEPTS: {} } }));

test.each<[Needs | undefined, string, string, string]>([
  ['zones', 'SkyvaneV', 'ZN20', 'zone_informations,area_informations,system_options'],
  ['zones', 'NetvaneQ', 'ZN20', 'zone_informations,area_informations,system_options,keyfobs,output_informations'],
  ['zone_tests', 'ZQ580', 'ZQ580', 'system_options,zone_informations'],
  ['path_tests', 'ZQ580', 'ZQ580', 'system_options,communication_paths'],
  [undefined, 'ZQ580', 'ZQ580', ''],
])('a screen of %s stands on concepts of its own for a %s', (needs, hardware_model, hardware_family, expected) => {
  expect(conceptsFor(needs, { hardware_model, hardware_family }).join()).toBe(expected);
});

test.each([
  ['ZQ580', '5', 'Door,Fire,Keypad,Zone Expander', '3'],
  ['ZQ580', '501', 'Door,Zone Expander,V-Plex', '1'],
  ['ZQ380', '501', 'V-Plex', '6'],
  ['ZQ580', '505', 'Door,Zone Expander', '4'],
])('on a %s the device %s can be %s; a keypad there becomes %s', (model, number, names, type) => {
  const entry = { hardware_family: 'ZQ580', hardware_model: model, software_version: '212' };
  const device = { number, tipe: '3' };
  expect(Object.keys(typesFor(panelOf(model), entry, number)).join()).toBe(names);
  correctType(panelOf(model), entry, device);
  expect(device.tipe).toBe(type);
});

test.each([
  ['1', '1', 'Keypad Bus'],
  ['1', '4', 'Keypad Bus,Wireless,Network'],
  ['1', '505', 'GY Bus,Network'],
  ['3', '1', 'Keypad Bus'],
  ['3', '4', 'Keypad Bus,Wireless,Network'],
])('a device of type %s at %s is reached by %s', (tipe, number, ways) => {
  const entry = { hardware_family: 'ZQ580', hardware_model: 'ZQ580', software_version: '212' };
  expect(Object.keys(waysFor(panelOf('ZQ580'), entry, { number, tipe })).join()).toBe(ways);
});

test('a panel without areas of its own has those of its way of arming', () => {
  const names = (model: string, options: object) => {
    const panel = panelOf(model);
    panel.setConcept('system_options', options);
    return Object.keys(areasOf(panel)).join();
  };
  expect(names('ZN40', { arm_mode: 'H' })).toBe('PERIMETER,INTERIOR,BEDROOMS');
  expect(names('ZN40', { arm_mode: null })).toBe('AREA 1');
  expect(names('ZN40', {})).toBe('PERIMETER,INTERIOR');
  expect(names('ZQ580', {})).toBe('AREA 1');
});

test('the small touch panels have wires from firmware 183 on', () => {
  expect([182, 183].map((version) => hasWiredZones(panelOf('ZNLP', version)))).toEqual([false, true]);
});

test('a new zone on a bus is no wireless one, and only a V-Plex bus asks for its serial number', async () => {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(5001, ['zone_informations', 'device_informations', 'system_options']);
  const zone = await panel.newItem('zone_informations', true);
  Object.assign(zone, { wireless: 'Y', serial_no: '02001234' });
  effectScope().run(() => useZone(panel, () => panelEntryOf(5001) as LoadedPanel).open(zone));
  const renumbered = (number: string) => {
    zone.number = number;
    return [zone.wireless, zone.serial_no];
  };
  expect(renumbered('93')).toEqual(['Y', '02001234']);
  expect(renumbered('510')).toEqual(['N', '']);
  zone.number = '810';
  zone.serial_no = 'A0000810';
  expect(renumbered('811')).toEqual(['N', 'A0000810']);
  expect(zone.tipe).toBe('NT');
  expect(renumbered('94')).toEqual(['Y', '']);
});
