/*
 * Types into zones as the form does and checks which other fields follow the serial number and the
 * zone number. `openZones` loads a panel and returns `open`, which has to be called with a zone
 * before `type` changes it, so that the defaults know where the zone started.
 */
import { followChange } from '@/common/programming/form/put-back';
import { programmingCloud } from '@/common/programming/testing';
import type { Item } from '@/common/programming/types';
import { followConnection } from '@/common/programming/wiring';
import { expect, test } from 'vitest';
import { effectScope } from 'vue';
import { sensorOf, useSensorDefaults } from './zones';

async function openZones(system: number) {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(system, ['zone_informations', 'device_informations', 'system_options']);
  // The scope stands for the component that would otherwise own whatever the composable sets up.
  const open = effectScope().run(() => useSensorDefaults(panel))!;
  /** Changes a field as the form does. */
  function type(zone: Item, field: string, value: string): void {
    // Both followers need the old value, so it has to be read before the field is overwritten.
    const before = zone[field];
    zone[field] = value;
    const choosing = { panel, concept: 'zone_informations', item: zone, field, fields: [] } as const;
    followChange(choosing, before, () => followConnection(panel, 'zone_informations', zone, field, before));
  }
  return { panel, open, type };
}

test('a new zone on a bus is not wireless, and keeps its serial number only on a V-Plex bus', async () => {
  const { panel, open, type } = await openZones(5001);
  const zone = await panel.newItem('zone_informations', true);
  open(zone);
  type(zone, 'serial_no', '03001234');
  const renumbered = (number: string) => {
    type(zone, 'number', number);
    return [zone.wireless, zone.serial_no, sensorOf(panel, zone)];
  };
  expect(renumbered('93')).toEqual(['Y', '03001234', 'Glassbreak']);
  // Moving from 93 to 510 takes away the serial number, and with it the sensor that was derived
  // from it.
  expect(renumbered('510')).toEqual(['N', '', undefined]);
  type(zone, 'number', '810');
  type(zone, 'serial_no', 'A0000810');
  // From 810 to 811 the zone stays on the same kind of bus, so the serial number is kept.
  expect(renumbered('811')).toEqual(['N', 'A0000810', undefined]);
  expect(zone.tipe).toBe('DY');
});

test('a second zone with the same sensor takes its other contact', async () => {
  const { panel, open, type } = await openZones(5013);
  const contacts: unknown[] = [];
  // Neither zone is saved. The second one gets contact 1 because the first, still new, already
  // holds contact 0.
  for (const _ of ['door', 'window']) {
    const zone = await panel.newItem('zone_informations', true);
    open(zone);
    type(zone, 'serial_no', '01009999');
    contacts.push([zone.tipe, zone.contact_no]);
  }
  expect(contacts).toEqual([
    ['EX', '0'],
    ['EX', '1'],
  ]);
});

test('a stored zone is as it was when its serial number was put back', async () => {
  const { panel, open, type } = await openZones(5013);
  const zone = panel.zone_informations!.find(({ wireless }) => wireless === 'Y')!;
  open(zone);
  const serial = String(zone.serial_no);
  // Passes through an unfinished number, two other sensors and an empty field. Each may change
  // further fields, and all of that has to be undone once the first number is back.
  for (const next of ['0300', '03001234', '08001234', '', serial]) type(zone, 'serial_no', next);
  expect(panel.isDirty('zone_informations', 'number', zone.number)).toBe(false);
});

test.each([[['']], [['03001234']], [['03001234', '']]])(
  'a stored zone stays what it is if its sensor is replaced by another one of its kind, also after %s was typed',
  async (typed) => {
    const { panel, open, type } = await openZones(5013);
    panel.system_options!.arm_mode = 'A';
    const zone = panel.zone_informations!.find(({ serial_no }) => String(serial_no).startsWith('02'))!;
    // Copied beforehand, as the zone itself is changed in place.
    const programmed = { tipe: zone.tipe, area_list: zone.area_list, contact_no: zone.contact_no };
    open(zone);
    // In the longest case the field goes from '03001234' to '' to '02000555'. The defaults of the
    // sensor in between must not stick, nor may the last one be treated like the sensor of a new
    // zone.
    for (const next of [...typed, '02000555']) type(zone, 'serial_no', next);
    expect(zone).toMatchObject({ ...programmed, serial_no: '02000555' });
  },
);

// The serial numbers differ only in their first two digits, so these alone decide: 03 gives type
// DY, the others NT, and 08 and 11 lead to area 01 instead of 02.
test.each([
  ['02004711', 'NT', '02'],
  ['03004711', 'DY', '02'],
  ['08004711', 'NT', '01'],
  ['11004711', 'NT', '01'],
])('a new zone with the sensor %s is of type %s and in area %s', async (serial, tipe, area_list) => {
  const { panel, open, type } = await openZones(5013);
  panel.system_options!.arm_mode = 'A';
  const zone = await panel.newItem('zone_informations', true);
  open(zone);
  type(zone, 'serial_no', serial);
  expect(zone).toMatchObject({ tipe, area_list });
});
