import type { ConceptKey } from '@/common/config/panel-concepts';
import { toDefinition } from '@/common/programming/definitions';
import { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { alerts } from '@/common/ui/alerts';
import { beforeEach, expect, test } from 'vitest';
import { inputFor, V_PLEX_SERIAL } from './special-inputs';
import { disableNetworkToggle, setZoneTypeDefaults, zoneIsECPZone, zoneSerialNumChange } from './zone-rules';

const LISTS = { DISPLAY: { isArray: true }, number: { DISPLAY: { PLACEHOLDER: '1-100', ZEROPAD: 3 } } };

function panelOf(model: string, version: number, concepts: Partial<Record<ConceptKey, Item | Item[]>> = {}): Panel {
  const CONCEPTS = { zone_informations: LISTS, device_informations: LISTS, area_informations: LISTS };
  const hardwareProperties = { Family: model.startsWith('ZQ') ? 'ZQ580' : 'ZN20' };
  const panel = new Panel(
    null,
    model,
    version,
    undefined,
    toDefinition({ hardwareProperties, panel_def: { CONCEPTS } }),
  );
  for (const [concept, value] of Object.entries(concepts)) panel.setConcept(concept as ConceptKey, value);
  return panel;
}
beforeEach(() => {
  alerts.length = 0;
});

const DIFFER = 'Contacts must be different.';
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
  ['02', { 11: '0' }, 50, 'x'],
])('a sensor of type %s that is also zones %o becomes zone %i', (kind, others, number, outcome) => {
  const serial_no = `${kind}123456`;
  const zones = Object.entries(others).map(([one, contact_no]) => ({
    number: one.padStart(3, '0'),
    serial_no,
    contact_no,
  }));
  const panel = panelOf('ZQ580', 212, {
    zone_informations: [...zones, { number: String(number), serial_no, contact_no: 'x' }],
  });
  const zone = panel.zone_informations!.find((one) => Number(one.number) === number)!;
  zoneSerialNumChange(panel, serial_no, zone);
  const isTaken = outcome.length === 1;
  expect([zone.serial_no, zone.contact_no]).toEqual(isTaken ? [serial_no, outcome] : ['', 'x']);
  expect(alerts).toHaveLength(isTaken ? 0 : 1);
  expect(alerts.at(0)?.text ?? outcome).toContain(outcome);
});

test('a zone type brings its messages; one that has none leaves the zone alone', () => {
  const panel = panelOf('ZN40', 212);
  const zone: Item = { tipe: 'DY', chime_snd: '2', do_act_msg: '-' };
  setZoneTypeDefaults(panel, zone);
  const day = { chime_snd: '0', do_act_msg: 'T', ds_act_msg: 'T', ao_act_msg: 'A', as_act_msg: 'A' };
  expect(zone).toEqual({ tipe: 'DY', ...day });
  zone.tipe = 'AR';
  setZoneTypeDefaults(panel, zone);
  expect(zone).toEqual({ tipe: 'AR', ...day });
});

test('by Wi-Fi only one device can be reached over the network; zones up to 200 belong to the host', () => {
  const devices = [
    { number: '03', network: 'Y' },
    { number: '05', network: 'N' },
  ];
  const panel = panelOf('ZN40', 212, {
    device_informations: devices,
    communication: { com_type: '1' },
    system_options: { kpad_input: 'E' },
  });
  expect(devices.map((device) => disableNetworkToggle(panel, device))).toEqual([false, true]);
  panel.communication!.com_type = '7';
  expect(disableNetworkToggle(panel, devices[1])).toBe(false);
  expect([150, 201].map((number) => zoneIsECPZone(panel, number))).toEqual([true, false]);
});

const labels = (choices: unknown) => Object.keys(choices as object).join();
test.each([
  ['ZQ580', 212, 'comm_type', { number: '02', tipe: '1' }, 'Keypad Bus,Network,Wireless'],
  ['ZQ580', 183, 'comm_type', { number: '02', tipe: '1' }, 'Keypad Bus,Network'],
  ['ZQ580', 212, 'comm_type', { number: '505', tipe: '1' }, 'GY Bus,Network'],
  ['ZQ580', 212, 'comm_type', { number: '505', tipe: '4' }, 'Network locked N'],
  ['ZQ580', 212, 'comm_type', { number: '01', tipe: '3' }, 'Keypad Bus'],
  ['ZQ580', 193, 'comm_type', { number: '02', tipe: '3' }, 'Keypad Bus,Wireless'],
  ['ZN40', 212, 'comm_type', { number: '02', tipe: '1' }, 'absent'],
  ['ZQ180', 212, 'tipe', { number: '501', tipe: '3' }, 'V-Plex locked 6'],
  ['ZQ580', 212, 'tipe', { number: '501', tipe: '3' }, 'Door,Zone Expander,V-Plex 1'],
  ['ZQ580', 212, 'tipe', { number: '505', tipe: '4' }, 'Door,Zone Expander'],
  ['ZQ580', 191, 'tipe', { number: '505', tipe: '1' }, 'absent'],
  ['ZQ580', 212, 'tipe', { number: '02', tipe: '1' }, ''],
])('on a %s with firmware %i %s of %o offers: %s', (model, version, field, device, offered) => {
  const input = inputFor(panelOf(model, version), 'device_informations', field, device);
  const told = [
    input.isAbsent && 'absent',
    input.choices && labels(input.choices),
    input.isLocked && 'locked',
    input.value,
  ];
  expect(told.filter(Boolean).join(' ')).toBe(offered);
});

test('a V-Plex serial number has up to twenty bits', () => {
  const isRight = (serial: string) => new RegExp(`^(?:${V_PLEX_SERIAL.pattern})$`).test(serial);
  expect(['A0000000', '00999999', 'A1048575', 'A1039999'].map(isRight)).toEqual([true, true, true, true]);
  expect(['A1048576', 'A1050000', 'A2000000', 'B0000001', 'A104857'].map(isRight)).toEqual(Array(5).fill(false));
});
