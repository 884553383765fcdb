import { programmingCloud } from '@/common/programming/testing';
import type { Item } from '@/common/programming/types';
import { followConnection } from '@/common/programming/wiring';
import { expect, test } from 'vitest';
import { effectScope } from 'vue';
import { useZone } from './zones';

async function openZones(system: number) {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(system, ['zone_informations', 'device_informations', 'system_options']);
  const editor = effectScope().run(() => useZone(panel))!;
  /** Changes a field as the form does. */
  function type(zone: Item, field: string, value: string): void {
    const before = zone[field];
    zone[field] = value;
    followConnection(panel, 'zone_informations', zone, field, before);
  }
  return { panel, editor, type };
}

test('a new zone on a bus is not wireless, and keeps its serial number only on a V-Plex bus', async () => {
  const { panel, editor, type } = await openZones(5001);
  const zone = await panel.newItem('zone_informations', true);
  editor.open(zone);
  type(zone, 'serial_no', '02001234');
  const renumbered = (number: string) => {
    type(zone, 'number', number);
    return [zone.wireless, zone.serial_no];
  };
  expect(renumbered('93')).toEqual(['Y', '02001234']);
  expect(renumbered('510')).toEqual(['N', '']);
  type(zone, 'number', '810');
  type(zone, 'serial_no', 'A0000810');
  expect(renumbered('811')).toEqual(['N', 'A0000810']);
  expect(zone.tipe).toBe('NT');
});

test('a second zone with the same sensor takes its other contact', async () => {
  const { panel, editor, type } = await openZones(5013);
  const contacts: unknown[] = [];
  for (const _ of ['door', 'window']) {
    const zone = await panel.newItem('zone_informations', true);
    editor.open(zone);
    type(zone, 'serial_no', '01009999');
    contacts.push([zone.tipe, zone.contact_no]);
  }
  expect(contacts).toEqual([
    ['EX', '0'],
    ['EX', '1'],
  ]);
  expect(editor.description.value).toBe('Universal Transmitter');
});

test.each([
  ['02004711', 'NT', '02'],
  ['03004711', 'DY', '02'],
  ['08004711', 'NT', '01'],
  ['11004711', 'NT', '01'],
])('a new zone with the sensor %s is of type %s and in area %s', async (serial, tipe, area_list) => {
  const { panel, editor, type } = await openZones(5013);
  panel.system_options!.arm_mode = 'A';
  const zone = await panel.newItem('zone_informations', true);
  editor.open(zone);
  type(zone, 'serial_no', serial);
  expect(zone).toMatchObject({ tipe, area_list });
});
