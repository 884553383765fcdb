import { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { expect, test } from 'vitest';
import { V_PLEX_SERIAL } from './special-inputs';
import { setZoneTypeDefaults } from './zone-rules';

test('a zone type brings its messages; one that has none leaves the zone alone', () => {
  const panel = new Panel(null, 'ZN40', 212);
  const zone: Item = { tipe: 'DY', chime_snd: '2', do_act_msg: '-' };
  setZoneTypeDefaults(panel, zone);
  const day = { chime_snd: '0', do_act_msg: 'T', ds_act_msg: 'T', ao_act_msg: 'A', as_act_msg: 'A' };
  expect(zone).toEqual({ tipe: 'DY', ...day });
  zone.tipe = 'AR';
  setZoneTypeDefaults(panel, zone);
  expect(zone).toEqual({ tipe: 'AR', ...day });
});

test('a V-Plex serial number has up to twenty bits', () => {
  const isRight = (serial: string) => new RegExp(`^(?:${V_PLEX_SERIAL.pattern})$`).test(serial);
  expect(['A0000000', '00999999', 'A1048575', 'A1039999'].map(isRight)).toEqual([true, true, true, true]);
  expect(['A1048576', 'A1050000', 'A2000000', 'B0000001', 'A104857'].map(isRight)).toEqual(Array(5).fill(false));
});
